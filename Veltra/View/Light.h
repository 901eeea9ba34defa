// A light that several may hold: the lighting context that shines it, a light node, a material.
#pragma once

#include "Quessa/Actor/Light.h"
#include "Veltra/Core/Ref.h"

class CVLight : public CVCounted {
public:
    // In each frame in which it shines.
    virtual void Update(float) {}

    qaLight m_xLight;
};
