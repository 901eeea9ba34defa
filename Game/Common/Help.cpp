#include "Game/Common/Help.h"

#include <string>
#include <utility>

#include "Game/Common/HelpOverlay.h"
#include "Game/Common/Texts.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/WideText.h"

using Message = CContextHelpOverlay::Message;

void CShowHelp(Name text, int priority, float seconds) {
    auto* overlay = CContextHelpOverlay::Find();
    if (overlay && text)
        overlay->Show({.m_xId = text, .m_xText = text, .m_iPriority = priority, .m_fTimeLeft = seconds});
}

Name CShowNamedHelp(Name text, std::string_view name) {
    const bool isNamed = CFindText(text).find(u'%') != std::u16string::npos;
    const Name id = isNamed ? Name::FromHash(text.GetHash() ^ Name(name).GetHash()) : text;
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->Show({id, text, isNamed ? qkWideFromNarrow(name) : u""});
    return id;
}

void CHideHelp(Name text, bool atOnce) {
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->Hide(text, atOnce);
}

void CHelpLine::Show(Name text, const std::u16string& name) {
    if (text == m_xText) return;
    CHideHelp(std::exchange(m_xText, text));
    auto* overlay = CContextHelpOverlay::Find();
    if (overlay && text) overlay->Show({text, text, name, m_iPriority});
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
