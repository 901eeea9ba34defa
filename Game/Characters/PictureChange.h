// As long as it lives a texture is bound in another way than as it is.
#pragma once

#include <functional>
#include <utility>

#include "Quessa/Display/Textures/TextureStage.h"

class CPictureChange {
public:
    // Null: nothing changes.
    CPictureChange(qdTexture* texture, std::function<void(qdTexture&, int stage)> bind) : m_pxTexture(texture) {
        if (!texture) return;
        qdSetTextureCallback(*texture, qdTextureEvent::Bind, [bind](qdTexture& bound, int stage) {
            auto own = std::exchange(bound.m_fnBind, nullptr);
            bind(bound, stage);
            bound.m_fnBind = own;
            return false;
        });
    }
    ~CPictureChange() {
        if (m_pxTexture) qdSetTextureCallback(*m_pxTexture, qdTextureEvent::Bind, nullptr);
    }
    CPictureChange(const CPictureChange&) = delete;
    CPictureChange& operator=(const CPictureChange&) = delete;

private:
    qdTexture* m_pxTexture;
};
