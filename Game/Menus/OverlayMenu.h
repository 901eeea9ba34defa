// A list of texts of which one is chosen: it grows and breathes. Its items are the members of a group, from the top.
#pragma once

#include <functional>
#include <optional>

#include "Game/Menus/MenuPad.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/World/Nodes/Group.h"

class CVWorldNodeOverlay;

class COverlayMenu : public CVWorldNodeGroup {
public:
    COverlayMenu() { m_bWantsUpdate = true; }

    void Resolve() override;
    void Update() override;
    void Release() override;

    void SetSelection(size_t index);  // at once; the last one when there are fewer
    size_t GetSelection() const { return m_iSelection; }

    // Only one item at a time can be disabled: the list passes it over.
    void SetItemEnabled(size_t index, bool enabled);
    bool IsItemEnabled(size_t index) const { return m_xDisabled != index; }

    // The first ones alone, around the middle of all.
    void ShowItems(size_t count);
    size_t GetItemCount() const { return m_iItems; }
    CVWorldNodeOverlay* GetItem(size_t index) const;
    float GetCentre() const { return m_fCentre; }
    float GetSpacing() const { return m_fSpacing; }

    void SetController(int port);  // else it listens to the first player

    std::function<void(size_t)> m_fnWhenMoved, m_fnWhenTaken;
    CMenuPad::Button m_eButton = CMenuPad::Accept;  // that takes an item
    Name m_xSound = "ge_menu_ok.wav";

private:
    void HighlightSelection(float seconds);
    void Move(int step);

    std::optional<CMenuPad> m_xPad;
    size_t m_iItems = 0, m_iSelection = 0;
    std::optional<size_t> m_xDisabled;
    CVWorldNodeOverlay* m_pxHighlighted = nullptr;
    float m_fTime = 0;  // of the breath, seconds
    float m_fCentre = 240, m_fSpacing = 24;
};

// The alpha of what is chosen, at that moment of its breath: from 64 up to 96, down to 32, and back. In seconds.
float CGetPulse(float time, float period = 1);
