// A texture from a package.
#pragma once

#include "Quessa/Display/Textures/Texture.h"
#include "Veltra/Resources/GenericResource.h"

class CVTextureResource : public CVGenericResource<qdTexture> {
public:
    CVTextureResource(Name package, Name name) : CVGenericResource(CVResourceType::Texture, package, name) {}
    Ref<CVTextureResource> Clone() const { return new CVTextureResource(GetPackage(), GetId()); }

    // Which picture of an animated texture is shown from now on: that of a number, or that of a time in seconds.
    // Answers its number; -1: the texture isn't loaded.
    int SetFrame(int frame) { return Get() ? qdSetTextureFrame(*Get(), frame) : -1; }
    int SetFrameTime(float time) { return Get() ? SetFrame(qdGetTextureFrameForTime(*Get(), int(time * 1000))) : -1; }
};
