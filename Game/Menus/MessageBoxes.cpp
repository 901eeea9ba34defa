/*
 * Two boxes that put their text into an overlay, wait for a button and close. In the frame of the
 * press each plays a sound, runs its callback and returns Close.
 */
#include "Game/Menus/MessageBoxes.h"

#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"

CMessageBox::CMessageBox(CGameMode_PauseMenu& owner, Name text, std::function<void()> whenRead)
    : CInGameMenu(owner, "Message"), m_fnWhenRead(std::move(whenRead)) {
    if (auto* node = CFindTextOverlay(owner, "Message String Overlay")) node->SetStringId(text);
}

CMessageBox::CMessageBox(CGameMode_PauseMenu& owner, std::u16string_view text, std::function<void()> whenRead)
    : CInGameMenu(owner, "Message"), m_fnWhenRead(std::move(whenRead)) {
    if (auto* node = CFindTextOverlay(owner, "Message String Overlay")) node->SetText(text);
}

CInGameMenu::Next CMessageBox::Update() {
    if (!IsPressed(CMenuPad::Accept)) return Next::Stay;
    PlaySound("ge_menu_ok.wav");
    // Runs while the box still exists, before the caller learns that it closes.
    if (m_fnWhenRead) m_fnWhenRead();
    return Next::Close;
}

CSimpleOptionBox::CSimpleOptionBox(CGameMode_PauseMenu& owner, Name text, std::function<void(bool yes)> whenAnswered,
                                   CTextFiller fill)
    : CInGameMenu(owner, "Simple Option"), m_fnWhenAnswered(std::move(whenAnswered)) {
    auto* node = CFindTextOverlay(owner, "Simple Option Message");
    if (!node) return;
    node->SetStringId(text);
    node->m_fnText = std::move(fill);
}

// Other questions use the same overlay.
CSimpleOptionBox::~CSimpleOptionBox() {
    if (auto* node = CFindTextOverlay(m_xOwner, "Simple Option Message")) node->m_fnText = {};
}

CInGameMenu::Next CSimpleOptionBox::Update() {
    // When both buttons are pressed in the same frame, A wins and the answer is yes.
    const bool yes = IsPressed(CMenuPad::Accept);
    if (!yes && !IsPressed(CMenuPad::Back)) return Next::Stay;
    PlaySound(yes ? "ge_menu_ok.wav" : "ge_menu_cancel.wav");
    // Needs a function: unlike the message's callback it is called without a test, and an empty
    // std::function throws.
    m_fnWhenAnswered(yes);
    return Next::Close;
}
