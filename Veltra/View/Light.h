// A light that several may hold: the lighting context that shines it, a light node, a material.
#pragma once

#include "Quessa/Actor/Drawing/Light.h"
#include "Veltra/Core/Ref.h"

struct CVLight : CVCounted {
    qaLight m_xLight;
};
