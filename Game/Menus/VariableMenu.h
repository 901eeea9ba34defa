// The pause menu. What it offers comes from all who listen to "pausemenu": they add their items whenever a page is
// filled, and hear which one was taken.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "Game/Menus/InGameMenu.h"

class COverlayMenu;
class CVariableMenu;

// Comes with "pausemenu".
struct CPauseMenuEvent {
    enum Kind {
        Fill,    // add the items of this page
        Leave,   // for another page, or for good
        Cancel,  // closed by START or B
        Take,    // an item
        Answer   // to the question that was asked
    };
    CVariableMenu& m_xMenu;
    Kind m_eKind;
    int m_iPage;
    int m_iValue;             // of the item; when the page goes, of the one that was taken last, or 0
    bool m_bSubMenu = false;  // options or saving take the menu's place, or give it back
    bool m_bYes = false;      // the answer

    // The menu has closed, and the player leaves the game: also from the short one, which lies over other menus.
    bool IsGameLeft() const { return m_eKind == Leave && m_iPage < 2 && m_iValue == -1; }
    bool IsShortMenuLeft() const { return IsGameLeft() && m_iPage == 1; }
};
using CPauseMenuListener = std::function<void(const CPauseMenuEvent&)>;

class CVariableMenu : public CInGameMenu {
public:
    // A listener of its own hears everything in place of "pausemenu".
    CVariableMenu(CGameMode_PauseMenu& owner, int page, CPauseMenuListener listener, bool isBack = false);
    ~CVariableMenu() override;

    Next Update() override;

    // ---- While a page is filled

    struct Item {
        Name m_xText;                 // by its key
        std::u16string m_sText = {};  // or as it is
        int m_iValue = 0;
        int m_iOrder = 0;        // lower ones stand above
        bool m_bChosen = false;  // at first
    };
    void AddItem(const Item& item);           // as long as there is room
    void ShowPaused() { m_bPaused = true; }   // the word "Pause"
    void KeepOpen() { m_bKeepsOpen = true; }  // START and B don't close this page

    // ---- When something was taken or answered

    void GoToPage(int page) { m_iNextPage = page; }
    void Close() { m_eNext = Next::Close; }
    void OpenOptionsMenu() { m_eNext = Next::Options; }
    void OpenSaveMenu() { m_eNext = Next::Save; }
    void Ask(Name text, int value);  // which comes back with the answer

    // ---- For whoever puts it back after the options

    int GetPage() const { return m_iPage; }
    const CPauseMenuListener& GetListener() const { return m_fnListener; }
    COverlayMenu* GetList() const { return m_pxList; }  // or null

private:
    void OnSelect(size_t index);  // an item was taken
    void Tell(CPauseMenuEvent::Kind kind, int value, bool subMenu = false, bool yes = false);
    void FillPage(bool isBack);
    void ShowPage();
    void ShowQuestion(bool show);
    void UpdateQuestion();

    CPauseMenuListener m_fnListener;
    COverlayMenu* m_pxList;
    std::vector<Item> m_axItems;
    int m_iPage, m_iNextPage;
    int m_iLastValue = 0;
    std::optional<int> m_xQuestion;  // its value, while it is asked
    bool m_bPaused = false, m_bKeepsOpen = false, m_bCancelled = false;
    Next m_eNext = Next::Stay;
};
