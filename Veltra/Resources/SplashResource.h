// A picture from a package that fills the screen.
#pragma once

#include "Quessa/Display/Textures/Texture.h"
#include "Veltra/Resources/GenericResource.h"

class CVSplashResource : public CVGenericResource<qdTexture> {
public:
    CVSplashResource(Name package, Name name) : CVGenericResource(CVResourceType::Splash, package, name) {}
    Ref<CVSplashResource> Clone() const { return new CVSplashResource(GetPackage(), GetId()); }
};
