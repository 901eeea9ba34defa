#include "Game/Common/HelpOverlay.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Help.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Locks.h"
#include "Game/Common/OverPicture.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Texts.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

constexpr float FadeTime = 0.15f;

// ---- Messages

void CContextHelpOverlay::Show(Message message) {
    auto same = std::ranges::find(m_axMessages, message.m_xId, &Message::m_xId);
    if (same != m_axMessages.end()) {
        if (same->m_bRemoved) *same = std::move(message);
        return;
    }
    constexpr size_t Most = 5;
    if (m_axMessages.size() == Most) return;
    auto isLower = [&](const Message& other) { return other.m_iPriority < message.m_iPriority; };
    m_axMessages.insert(std::ranges::find_if(m_axMessages, isLower), std::move(message));
}

void CContextHelpOverlay::Hide(Name id, bool atOnce) {
    auto message = std::ranges::find(m_axMessages, id, &Message::m_xId);
    if (message == m_axMessages.end()) return;
    const bool isGoing = std::exchange(message->m_bRemoved, true);
    if (!isGoing && !HandOver(*message, FindSideHelp(*message)) && message->m_eState != Message::Waiting)
        FadeOut(*message);
    if (!atOnce) return;
    if (message->m_eState != Message::Waiting) FadeAlpha(0);
    m_axMessages.erase(message);
}

Name CContextHelpOverlay::GetFront() const {
    if (m_axMessages.empty()) return {};
    const Message& front = m_axMessages.front();
    return front.m_eState == Message::Coming || front.m_eState == Message::Shown ? front.m_xId : Name();
}

void CContextHelpOverlay::UpdateStanding() {
    Name standing = CProgress::Find() ? CProgress::Get().m_xStandingHelp : Name();
    if (standing == m_xStanding) return;
    if (m_xStanding) Hide(m_xStanding);
    m_xStanding = standing;
    constexpr int BeforeAllOthers = 10000;
    if (standing) Show({.m_xId = standing, .m_xText = standing, .m_iPriority = BeforeAllOthers});
}

// ---- The screen

void CContextHelpOverlay::FadeOut(Message& message) {
    message.m_eState = Message::Going;
    FadeAlpha(0, {}, FadeTime);
}

void CNodeSetVisibleRecursive(CVWorldNode* node, bool visible) {
    if (!node) return;
    node->SetVisible(visible);
    for (const auto& child : node->GetChildren()) CNodeSetVisibleRecursive(child.get(), visible);
}

void CContextHelpOverlay::Update() {
    CVWorldNodeStringOverlay::Update();
    CPrompt::Update();
    for (Message& message : m_axMessages) {
        if (message.m_fTimeLeft <= 0 || message.m_bRemoved) continue;
        message.m_fTimeLeft -= g_fFrameTime;
        if (message.m_fTimeLeft <= 0) Hide(message.m_xId);
    }
    UpdateStanding();
    UpdateScreen();
    UpdateHeadline();

    bool visible = !CLock::IsLocked(CLocked::Help);
    CNodeSetVisibleRecursive(this, visible);
    constexpr float Ends = 130;  // where it fades
    if (auto* band = dynamic_cast<CVWorldNodeOverlay*>(GetWorld().FindNode("Context Help Band")))
        band->m_fWidth = GetLayout().m_fWidth + Ends;
    const auto* settings = CVWorldNode::GetEntityClass<CECContextHelpOverlay>();
    if (!settings) return;
    const auto* place = settings->m_pxLocation.As<CVWorldNodeOverlay>();
    const bool isSeen = m_fHeadlineTime > 0 || (place && place->m_axChannels[CVOverlayAlpha].Get() > 0);
    visible &= !isSeen || CLieOver(COver::PlaceName, CBanner);
    CNodeSetVisibleRecursive(settings->m_pxLocation.Get(), visible);
    CNodeSetVisibleRecursive(settings->m_pxLocationFrame.Get(), visible);
}

static std::u16string GetWords(const CContextHelpOverlay::Message& message) {
    const std::u16string text = CFindText(message.m_xText);
    return message.m_sName.empty() ? text : qkSprintfWide(text, message.m_sName);
}

constexpr std::u16string_view Gap = u" · ";

// Whoever reads a hint can read on when a prompt comes or goes, as long as one line has room for both.
const CContextHelpOverlay::Message* CContextHelpOverlay::FindSideHelp(const Message& front) const {
    constexpr size_t Letters = 48;  // of one line
    const size_t own = GetWords(front).size();
    if (front.m_iPriority != CPromptHelp || own >= Letters) return nullptr;
    auto fits = [&](const Message& message) {
        const bool isSide = message.m_iPriority < CPromptHelp && !message.m_bRemoved;
        return isSide && own + Gap.size() + GetWords(message).size() <= Letters;
    };
    const auto found = std::ranges::find_if(m_axMessages, fits);
    return found == m_axMessages.end() ? nullptr : &*found;
}

bool CContextHelpOverlay::IsRead(Name id) const {
    const Name front = GetFront();
    const Message* beside = front ? FindSideHelp(m_axMessages.front()) : nullptr;
    return front == id || (beside && beside->m_xId == id);
}

// What both lines tell stays on the screen without a blink.
bool CContextHelpOverlay::HandOver(Message& from, const Message* to) {
    if (!to || to->m_bRemoved || (from.m_eState != Message::Coming && from.m_eState != Message::Shown)) return false;
    m_axMessages[to - m_axMessages.data()].m_eState = std::exchange(from.m_eState, Message::Waiting);
    Write(*to);
    return true;
}

void CContextHelpOverlay::Write(const Message& message) {
    m_fnText = [this, message](const std::u16string* text) {
        if (!text) return std::u16string();
        const Message* beside = FindSideHelp(message);
        return GetWords(message).append(beside ? Gap : u"").append(beside ? GetWords(*beside) : u"");
    };
    SetStringId(message.m_xText);
}

void CContextHelpOverlay::UpdateScreen() {
    auto isOnScreen = [](const Message& message) { return message.m_eState != Message::Waiting; };
    auto current = std::ranges::find_if(m_axMessages, isOnScreen);
    if (current != m_axMessages.end()) {
        float alpha = m_axChannels[CVOverlayAlpha].Get();
        Message& front = m_axMessages.front();
        const bool staysRead = FindSideHelp(front) == &*current && HandOver(*current, &front);
        if (!staysRead && &front != &*current && current->m_eState != Message::Going) FadeOut(*current);
        if (current->m_eState == Message::Coming && alpha > 126 / 127.0f) current->m_eState = Message::Shown;
        if (current->m_eState == Message::Going && alpha < 1 / 127.0f) current->m_eState = Message::Waiting;
    }
    std::erase_if(m_axMessages, [&](const Message& message) { return message.m_bRemoved && !isOnScreen(message); });
    if (m_axMessages.empty() || std::ranges::any_of(m_axMessages, isOnScreen)) return;

    Message& front = m_axMessages.front();
    front.m_eState = Message::Coming;
    constexpr float LongEnoughToRead = 3;  // a prompt may have stood there for most of its time
    const bool isPassingHint = front.m_iPriority < CPromptHelp && front.m_fTimeLeft > 0;
    if (isPassingHint) front.m_fTimeLeft = std::max(front.m_fTimeLeft, LongEnoughToRead);
    Write(front);
    FadeAlpha(127, {}, FadeTime);
}

// ---- The headline

void CContextHelpOverlay::ShowHeadline(std::u16string_view words) {
    const auto* settings = CVWorldNode::GetEntityClass<CECContextHelpOverlay>();
    if (!settings) return;
    m_fHeadlineTime = words.empty() ? 0 : 3.0f;
    float alpha = words.empty() ? 0 : 127.0f, time = words.empty() ? 0 : FadeTime;
    if (auto* text = settings->m_pxLocation.As<CVWorldNodeStringOverlay>()) {
        if (!words.empty()) text->SetText(words);
        text->FadeAlpha(alpha, {}, time);
    }
    if (auto* frame = settings->m_pxLocationFrame.As<CVWorldNodeOverlay>()) frame->FadeAlpha(alpha / 2, {}, time);
}

void CContextHelpOverlay::UpdateHeadline() {
    if (m_fHeadlineTime <= 0) return;
    m_fHeadlineTime -= g_fFrameTime;
    if (m_fHeadlineTime > 0) return;
    const auto& settings = *CVWorldNode::GetEntityClass<CECContextHelpOverlay>();
    for (const ECNodeRef& node : {settings.m_pxLocation, settings.m_pxLocationFrame}) {
        if (auto* overlay = node.As<CVWorldNodeOverlay>()) overlay->FadeAlpha(0, {}, FadeTime);
    }
}

// ---- Its life

void CContextHelpOverlay::Link() {
    CVWorldNodeStringOverlay::Link();
    FadeAlpha(0);
    ShowHeadline(u"");
}

// ---- Tips

void CLoadingTipOverlay::SetEnabled(bool enabled) {
    CVWorldNodeStringOverlay::SetEnabled(enabled);
    constexpr float ShortWait = 1;
    m_fWait = ShortWait;
    SetStringId("LOADING");
}

void CLoadingTipOverlay::Update() {
    CVWorldNodeStringOverlay::Update();
    if (m_fWait <= 0 || !CLoadingScreen::Find()) return;
    m_fWait -= g_fFrameTime;
    if (m_fWait <= 0) SetStringId(Name("TIP01"), CLoadingScreen::Get().TakeTip());
}
