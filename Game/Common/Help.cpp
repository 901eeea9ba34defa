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

// A text that has a place for a name is another message for each.
static Message FillIn(Name text, const std::u16string& name, int priority) {
    const bool isNamed = !name.empty() && CFindText(text).find(u'%') != std::u16string::npos;
    if (!isNamed) return {text, text, {}, priority};
    return {Name::FromHash(text.GetHash() ^ Name(qkNarrowFromWide(name)).GetHash()), text, name, priority};
}

Name CShowNamedHelp(Name text, const std::u16string& name, float seconds, int priority) {
    Message message = FillIn(text, name, priority);
    message.m_fTimeLeft = seconds;
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->Show(message);
    return message.m_xId;
}

void CHideHelp(Name text, bool atOnce) {
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->Hide(text, atOnce);
}

void CHelpLine::Show(Name text, const std::u16string& name) {
    const Message message = FillIn(text, name, m_iPriority);
    if (message.m_xId == m_xShown) return;
    CHideHelp(std::exchange(m_xShown, message.m_xId));
    auto* overlay = CContextHelpOverlay::Find();
    if (overlay && text) overlay->Show(message);
}

bool CIsHelpInFront(Name text) {
    const auto* overlay = CContextHelpOverlay::Find();
    return !overlay || overlay->GetFront() == text;
}

bool CIsHelpCovered(Name text) {
    const auto* overlay = CContextHelpOverlay::Find();
    return overlay && overlay->Has(text) && overlay->IsFrontPassing();
}

void CSetStandingHelp(Name text) {
    if (CProgress::Find()) CProgress::Get().m_xStandingHelp = text;
}

void CShowHeadline(std::u16string_view text) {
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->ShowHeadline(text);
}
