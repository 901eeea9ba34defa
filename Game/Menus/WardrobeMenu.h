// A list of any length from which one thing is chosen, such as a line of clothes: it scrolls.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "Game/Menus/InGameMenu.h"
#include "Veltra/Records/NodeRef.h"

struct CWardrobeMenuEntry {
    std::u16string m_sText;
    int m_iValue;
};

class CWardrobeMenu : public CInGameMenu {
public:
    using Done = std::function<void(std::optional<int> value)>;

    CWardrobeMenu(CGameMode_PauseMenu& owner, std::vector<CWardrobeMenuEntry> entries, Done done);
    ~CWardrobeMenu() override;

    Next Update() override;

private:
    void Layout();
    float GetSpacing() const;
    void PlaceRow(size_t i, float y) const;

    std::vector<CWardrobeMenuEntry> m_axEntries;
    Done m_fnDone;
    std::vector<ECNodeRef> m_axRows;
    float m_fTop = 0, m_fBottom = 0;  // of the first and the last row, as the world has them
    size_t m_iSelection = 0;
};
