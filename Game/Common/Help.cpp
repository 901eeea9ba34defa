#include "Game/Common/Help.h"

#include <string>
#include <utility>

#include "Game/Common/HelpOverlay.h"
#include "Game/Progress/Progress.h"

using Message = CContextHelpOverlay::Message;

// Two equal texts are one message.
static Name GetId(std::u16string_view text) {
    return Name::FromHash(qkCRC({reinterpret_cast<const uint8_t*>(text.data()), text.size() * sizeof(char16_t)}));
}

void CShowHelp(Name text, int priority, float seconds) {
    auto* overlay = CContextHelpOverlay::Find();
    if (overlay && text) overlay->Show({.m_xId = text, .m_iPriority = priority, .m_fTimeLeft = seconds});
}

void CShowHelpText(std::u16string_view text, int priority, float seconds) {
    auto* overlay = CContextHelpOverlay::Find();
    if (overlay) overlay->Show({GetId(text), std::u16string(text), priority, seconds});
}

void CHideHelp(Name text, bool atOnce) {
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->Hide(text, atOnce);
}

void CHideHelpText(std::u16string_view text) {
    CHideHelp(GetId(text));
}

void CHelpLine::Show(Name text, const std::u16string& name) {
    if (text == m_xText) return;
    CHideHelp(std::exchange(m_xText, text));
    auto* overlay = CContextHelpOverlay::Find();
    if (overlay && text) overlay->Show({.m_xId = text, .m_iPriority = m_iPriority, .m_sName = name});
}

bool CIsHelpInFront(Name text) {
    const auto* overlay = CContextHelpOverlay::Find();
    return !overlay || overlay->GetFront() == text;
}

void CSetStandingHelp(Name text) {
    if (CProgress::Find()) CProgress::Get().m_xStandingHelp = text;
}

void CShowHeadline(std::u16string_view text) {
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->ShowHeadline(text);
}
