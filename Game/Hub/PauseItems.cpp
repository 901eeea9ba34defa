/*
 * Answers the events of the pause menu: it fills in the items, acts on the one taken, and keeps
 * voices and music locked while the menu is open. The locks are taken at Fill and released at
 * Leave or Cancel. The way out needs two events, since Take only asks the question and Answer acts
 * on it.
 */
#include "Game/Hub/PauseItems.h"

#include "Game/Common/Flow.h"
#include "Game/Hub/HeadUpDisplay.h"
#include "Game/Menus/VariableMenu.h"

enum Item { Exit = -1, Continue = -2, Options = -3, Save = -4 };  // worlds and tasks may add the last one

CPauseItems::CPauseItems(CHeadUpDisplay& display)
    : m_xDisplay(display), m_xListener("pausemenu", [this](const qkEvent& event) {
          if (const auto* data = event.Data<CPauseMenuEvent>()) OnPauseMenuEvent(*data);
      }) {}

void CPauseItems::OnPauseMenuEvent(const CPauseMenuEvent& event) {
    if (event.m_iPage != 0 && event.m_iPage != 1) return;  // other pages get their items elsewhere
    // The wide range leaves room between Continue and the last two for items added by others.
    // Options has 999999 and Exit 1000000, so they stay in this order at the end.
    constexpr int First = -1000000, Last = 1000000;
    switch (event.m_eKind) {
        case CPauseMenuEvent::Fill:
            m_xVoiceLock = CLock(CLocked::Voices);
            m_xMusicLock = CLock(CLocked::Music);
            event.m_xMenu.ShowPaused();
            event.m_xMenu.AddItem({"INGAMEOPTION_CONTINUE", {}, Continue, First, true});
            event.m_xMenu.AddItem({"INGAMEOPTION_OPTIONS", {}, Options, Last - 1});
            event.m_xMenu.AddItem({"INGAMEOPTION_EXIT", {}, Exit, Last});
            break;
        case CPauseMenuEvent::Leave:
        case CPauseMenuEvent::Cancel:
            // Leaving a submenu returns to the pause menu, so the locks must be kept.
            if (event.m_bSubMenu) break;
            m_xDisplay.ShowHud(false, 0);
            m_xVoiceLock.Release();
            m_xMusicLock.Release();
            break;
        case CPauseMenuEvent::Take:
            if (event.m_iValue == Continue) event.m_xMenu.Close();
            if (event.m_iValue == Options) event.m_xMenu.OpenOptionsMenu();
            if (event.m_iValue == Save) event.m_xMenu.OpenSaveMenu();
            // Exit is passed on as the value of the question, and comes back with the answer. That
            // is how the answer is told from those to other questions.
            if (event.m_iValue == Exit) event.m_xMenu.Ask("INGAMEOPTION_CONFIRMEXIT", Exit);
            break;
        case CPauseMenuEvent::Answer:
            if (event.m_iValue != Exit || !event.m_bYes) break;
            if (CFlow::Find()) CFlow::Get().ExitToFrontEnd();
            event.m_xMenu.Close();
            break;
    }
}
