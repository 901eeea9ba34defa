// The credits: a title, then lines that rise through the screen.
#pragma once

#include <vector>

#include "Game/FrontEnd/FrontEndRecords.h"
#include "Game/Menus/MenuPad.h"
#include "Game/World/GameWorld.h"

// Declares the credits mode: a small pool of text nodes, the next text they will need, and the
// state that decides what a frame does.
class CVWorldNodeOverlay;
class CVWorldNodeStringOverlay;

class CGameMode_BackEnd : public CGameMode_World {
public:
    CGameMode_BackEnd();
    void Update() override;

private:
    struct Line {
        CVWorldNodeStringOverlay* m_pxNode;
        float m_fY;
        // Counted from the first credit text, not from the table's start. It equals the number of
        // texts once the line has gone for good.
        size_t m_iText;
        bool m_bShown = false;
    };

    void OnPackagesLoaded() override;
    void AddLines();
    void Rise();
    void Show(Line& line, bool show) const;
    size_t CountTexts() const;

    CMenuPad m_xPad;
    const CECBackEndWorldSector* m_pxSettings = nullptr;
    CVWorldNodeOverlay* m_pxTitle = nullptr;
    std::vector<Line> m_axLines;
    size_t m_iNextText = 0;
    enum class State { Covered, Title, Lines, Over } m_eState = State::Covered;
    float m_fTime = 0;  // of the title
};
