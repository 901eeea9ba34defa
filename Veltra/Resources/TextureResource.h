// A texture from a package.
#pragma once

#include "Quessa/Display/Textures/Texture.h"
#include "Veltra/Resources/GenericResource.h"

class CVTextureResource : public CVGenericResource<qdTexture> {
public:
    CVTextureResource(Name package, Name name) : CVGenericResource(CVResourceType::Texture, package, name) {}
};
