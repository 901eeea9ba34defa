// Finding and showing the overlays that menus and screens are made of.
#pragma once

#include "Game/World/NodeWalks.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/World/WorldMode.h"

// Null when the world has none, or one of another class.
template <class T = CVWorldNodeOverlay>
T* CFindOverlay(const CVMode_World& world, std::string_view name) {
    return dynamic_cast<T*>(world.FindNode(name));
}
inline CVWorldNodeStringOverlay* CFindTextOverlay(const CVMode_World& world, std::string_view name) {
    return CFindOverlay<CVWorldNodeStringOverlay>(world, name);
}

// A text with numbers in it. Pictures in it are seen too.
template <class... Numbers>
void CShowNumbers(CVWorldNodeStringOverlay& overlay, Name text, Numbers... numbers) {
    overlay.SetStringId(text);
    overlay.m_fnText = [numbers...](const std::u16string* entry) {
        return entry ? qkSprintfWide(*entry, numbers...) : std::u16string();
    };
}

inline float CGetOverlayY(const CVWorldNodeOverlay* overlay /*or none*/) {
    return overlay ? overlay->m_axChannels[CVOverlayY].Get() : 0;
}

// Its light is halved: overlays know more than full light.
inline void CTint(CVWorldNodeOverlay& overlay, const qColour& colour) {
    overlay.FadeRGB(float(colour.r) / 2, float(colour.g) / 2, float(colour.b) / 2);
}

// With all below it. What is hidden hears nothing of the pads either.
inline void CShowTree(CVWorldNode* node, bool show) {
    CNodeSetVisibleRecursive(node, show);
    CNodeSetEnabledRecursive(node, show);
}
