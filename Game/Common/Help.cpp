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
    const Name id = Name::FromHash(qkCRC({bytes, text.size() * sizeof(char16_t)}));
    if (auto* message = overlay->SetMessage(id, show, priority, seconds)) message->m_sText = text;
}

void CRemoveContextHelp(Name text) {
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->Remove(text);
}

Name CGetSoleContextHelp() {
    const auto* overlay = CContextHelpOverlay::Find();
    return overlay ? overlay->GetFront() : Name();
}

bool CIsContextHelpInFront(Name text) {
    return !CContextHelpOverlay::Find() || CGetSoleContextHelp() == text;
}

void CSetPersistentHelp(Name text) {
    if (CProgress::Find()) CProgress::Get().m_xStandingHelp = text;
}

void CShowLocationLabel(std::u16string_view name) {
    if (auto* overlay = CContextHelpOverlay::Find()) overlay->ShowLocation(name);
}
