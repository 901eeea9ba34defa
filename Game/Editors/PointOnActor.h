// What of a figure lies below a point of the screen, as it stands and moves now.
#pragma once

#include <optional>

#include "Game/Menus/ScreenButton.h"
#include "Quessa/Actor/Actor.h"
#include "Veltra/View/Camera.h"

struct CPointOnActor {
    const qdTexture* m_pxTexture;
    float m_fU, m_fV;
};

// The nearest of its surfaces. None: the point lies beside it.
std::optional<CPointOnActor> CFindPointOnActor(const qaActorInstance& actor, const CVCamera& camera,
                                               const CScreenPoint& point);
