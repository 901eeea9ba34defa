/*
 * Plain functions through which the game reaches the help overlay without knowing its class.
 * Without an overlay requests do nothing and questions get an answer that lets the caller go on.
 */
#include "Game/Common/Help.h"

#include "Game/Common/HelpOverlay.h"
#include "Game/Progress/Progress.h"

void CShowContextHelp(Name text, bool show, int priority, float seconds) {
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->SetMessage(text, show, priority, seconds);
}

void CShowContextHelpText(std::u16string_view text, bool show, int priority, float seconds) {
    auto* overlay = CContextHelpOverlay::Find();
    if (!overlay) return;
    const auto* bytes = reinterpret_cast<const uint8_t*>(text.data());
    // The text's checksum is its name. The same text again is therefore the same message, and to
    // hide it one passes the very same words with show false.
    const Name id = Name::FromHash(qkCRC({bytes, text.size() * sizeof(char16_t)}));
    if (auto* message = overlay->SetMessage(id, show, priority, seconds)) message->m_sText = text;
}

void CRemoveContextHelp(Name text) {
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->Remove(text);
}

Name CGetContextHelp() {
    const auto* overlay = CContextHelpOverlay::Find();
    return overlay && overlay->GetFront() ? overlay->GetFront()->m_xId : Name();
}

// Unlike CGetContextHelp this gives no name while the front message waits, perhaps for another to
// fade, or is itself fading out.
Name CGetSoleContextHelp() {
    using Message = CContextHelpOverlay::Message;
    const Message* front = CContextHelpOverlay::Find() ? CContextHelpOverlay::Get().GetFront() : nullptr;
    return front && (front->m_eState == Message::Coming || front->m_eState == Message::Shown) ? front->m_xId : Name();
}

bool CIsContextHelpInFront(Name text) {
    return !CContextHelpOverlay::Find() || CGetSoleContextHelp() == text;
}

void CSetPersistentHelp(Name text) {
    // Only noted in the progress; the overlay compares it in its next Update and swaps the
    // messages.
    if (CProgress::Find()) CProgress::Get().m_xStandingHelp = text;
}

void CShowLocationLabel(std::u16string_view name) {
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->ShowLocation(name);
}
