/*
 * Keeps a short list of help messages by priority and fades the first one in and out. SetMessage
 * only changes the list and states; Update does the rest in a fixed order: it takes over the
 * standing help, lets a displaced message fade, counts down times, moves the front message on and
 * at last erases what is marked. There is one text and one alpha for all messages, so one must be
 * gone before the next comes. The name of a place has its own nodes and timer.
 */
#include "Game/Common/HelpOverlay.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Locks.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Texts.h"
#include "Game/Progress/Progress.h"
#include "Game/World/NodeWalks.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

constexpr float FadeTime = 0.15f, Opaque = 128;

// ---- Messages

// Behind all of its own priority.
CContextHelpOverlay::Message* CContextHelpOverlay::PushMessage(Name id, int priority) {
    // A message that is on its way out may be shown again, and keeps its place in the list. One
    // that is there already, or a sixth, is refused.
    constexpr size_t Most = 5;
    const auto same = std::ranges::find(m_axMessages, id, &Message::m_xId);
    if (same != m_axMessages.end()) return same->m_bHidden ? &*same : nullptr;
    if (m_axMessages.size() == Most) return nullptr;
    const auto isLower = [&](const Message& other) { return other.m_iPriority < priority; };
    // Before the first lower one: with priorities 10, 5, 5, 1 a new 5 goes in before the 1. The
    // pointer holds only until the list changes again.
    return &*m_axMessages.insert(std::ranges::find_if(m_axMessages, isLower), Message());
}

CContextHelpOverlay::Message* CContextHelpOverlay::SetMessage(Name id, bool show, int priority, float seconds) {
    if (show) {
        Message* message = PushMessage(id, priority);
        // The state becomes Waiting again and the marks are cleared, so a message that was fading
        // out comes in anew.
        if (message) *message = {.m_xId = id, .m_iPriority = priority, .m_fTimeLeft = seconds};
        return message;
    }
    const auto message = std::ranges::find(m_axMessages, id, &Message::m_xId);
    if (message == m_axMessages.begin() && message != m_axMessages.end()) {
        message->m_eState = Message::Going;
        message->m_bHidden = true;
        FadeAlpha(0, {}, FadeTime);
    } else if (message != m_axMessages.end()) {
        // Only marked, not erased: Update calls this while it walks through the list, and erasing
        // would shift the messages under it.
        message->m_bRemoved = true;
    }
    return nullptr;
}

void CContextHelpOverlay::Remove(Name id) {
    std::erase_if(m_axMessages, [&](const Message& message) { return message.m_xId == id || message.m_bRemoved; });
    if (m_axMessages.empty()) FadeAlpha(0);
}

void CContextHelpOverlay::UpdatePersistent() {
    const Name persistent = CProgress::Find() ? CProgress::Get().m_xStandingHelp : Name();
    if (persistent == m_xPersistent) return;
    if (m_xPersistent) SetMessage(m_xPersistent, false, 0, 0);
    // Remembered before it is shown, so that the next frames see no change and don't ask again.
    m_xPersistent = persistent;
    constexpr int BeforeAllOthers = 10000;
    if (persistent) SetMessage(persistent, true, BeforeAllOthers, 0);
}

// ---- The screen

void CContextHelpOverlay::Update() {
    CVWorldNodeStringOverlay::Update();
    CTalkPrompt::Update();
    UpdatePersistent();
    // After the standing help, which may have put a new message in front, and before the front
    // moves on.
    const bool isClear = ClearScreen();
    for (size_t i = 0; i < m_axMessages.size(); ++i) {
        Message& message = m_axMessages[i];
        // Zero means no limit. For the others time also runs while they wait, so one may end
        // without having been seen.
        if (message.m_fTimeLeft <= 0) continue;
        message.m_fTimeLeft -= g_fFrameTime;
        if (message.m_fTimeLeft <= 0) SetMessage(message.m_xId, false, 0, 0);
    }
    if (isClear && !m_axMessages.empty()) UpdateFront();
    std::erase_if(m_axMessages, &Message::m_bRemoved);

    if (m_fLocationTime > 0 && (m_fLocationTime -= g_fFrameTime) <= 0) FadeLocation(0, FadeTime);
    // The lock only hides the nodes; times and fades go on behind it. The label and frame of the
    // place are set on their own.
    const bool isVisible = !CLock::IsLocked(CLocked::Help);
    CNodeSetVisibleRecursive(this, isVisible);
    if (const auto* settings = CVWorldNode::GetEntityClass<CECContextHelpOverlay>()) {
        CNodeSetVisibleRecursive(settings->m_pxLocation.Get(), isVisible);
        CNodeSetVisibleRecursive(settings->m_pxLocationFrame.Get(), isVisible);
    }
}

// A message that another one has come before must fade first. False: one does so.
bool CContextHelpOverlay::ClearScreen() {
    const auto isSeen = [](const Message& message) { return message.m_eState != Message::Waiting; };
    if (m_axMessages.empty()) return true;
    // Looks behind the front for a message that is still seen. If B comes before A, A goes, fades
    // for 0.15 seconds and waits again; only in the frame after that may B come. A returns once B
    // has left, unless it was hidden meanwhile.
    const auto old = std::find_if(m_axMessages.begin() + 1, m_axMessages.end(), isSeen);
    if (old == m_axMessages.end()) return true;
    if (old->m_eState != Message::Going) {
        old->m_eState = Message::Going;
        FadeAlpha(0, {}, FadeTime);
    } else if (m_axChannels[CVOverlayAlpha].Get() < 1 / 127.f) {
        FadeAlpha(0);
        old->m_eState = Message::Waiting;
        old->m_bRemoved |= old->m_bHidden;
    }
    return false;
}

void CContextHelpOverlay::UpdateFront() {
    Message& front = m_axMessages.front();
    const float alpha = m_axChannels[CVOverlayAlpha].Get();
    if (front.m_eState == Message::Waiting) {
        front.m_eState = Message::Coming;
        FadeAlpha(Opaque, {}, FadeTime);
        std::u16string text = front.m_sText.empty() ? CFindText(front.m_xId) : front.m_sText;
        // The text is set only now, when the one before has faded, or the old message would change
        // its words in full view.
        if (front.m_sText.empty())
            SetStringId(front.m_xId);
        else
            SetText(text);
        // Before the next line, which would otherwise drop the curved apostrophe, as it lies above
        // 0xff too.
        std::ranges::replace(text, u'’', u'\'');                             // the log knows no curved one
        std::erase_if(text, [](char16_t letter) { return letter > 0xff; });  // the buttons
        qkPrintf("Help:%s\n", qkNarrowFromWide(text).c_str());
    } else if (front.m_eState == Message::Coming && alpha > 126 / 127.f) {
        front.m_eState = Message::Shown;
        FadeAlpha(Opaque);
    } else if (front.m_eState == Message::Going && alpha < 1 / 127.f) {
        front.m_eState = Message::Waiting;
        // A message that was only displaced isn't hidden. If it is in front again before its fade
        // ends, it stays and comes back in the next frame.
        front.m_bRemoved = front.m_bHidden;
        FadeAlpha(0);
    }
}

// ---- The name of the place

void CContextHelpOverlay::FadeLocation(float alpha, float seconds) {
    const auto* settings = CVWorldNode::GetEntityClass<CECContextHelpOverlay>();
    if (!settings) return;
    if (auto* label = settings->m_pxLocation.As<CVWorldNodeOverlay>()) label->FadeAlpha(alpha, {}, seconds);
    // The frame gets half the alpha of the label, 64 at most.
    if (auto* frame = settings->m_pxLocationFrame.As<CVWorldNodeOverlay>()) frame->FadeAlpha(alpha / 2, {}, seconds);
}

void CContextHelpOverlay::ShowLocation(std::u16string_view name) {
    constexpr float Seconds = 3;
    const auto* settings = CVWorldNode::GetEntityClass<CECContextHelpOverlay>();
    auto* label = settings ? settings->m_pxLocation.As<CVWorldNodeStringOverlay>() : nullptr;
    if (label && !name.empty()) label->SetText(name);
    // An empty name hides the label at once. Otherwise Update counts down three seconds and fades
    // it out when the time passes zero, which happens once.
    m_fLocationTime = name.empty() ? 0 : Seconds;
    FadeLocation(name.empty() ? 0 : Opaque, name.empty() ? 0 : FadeTime);
}

// ---- Its life

void CContextHelpOverlay::Link() {
    CVWorldNodeStringOverlay::Link();
    FadeAlpha(0);
    ShowLocation({});
}

// ---- Tips

void CLoadingTipOverlay::SetEnabled(bool enabled) {
    CVWorldNodeStringOverlay::SetEnabled(enabled);
    if (!enabled) return;
    // Only enabling moves on to another tip; after number 5 comes 0. The first depends on the
    // clock, so runs don't all begin alike.
    SetStringId("TIP01", m_iTip);
    m_iTip = (m_iTip + 1) % TipCount;
}
