#include "Game/Common/SpokenText.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Captions.h"
#include "Game/Common/HelpOverlay.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Texts.h"
#include "Game/Common/VoiceManager.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Overlays/StringOverlay.h"

// Lines whose text is shown even when the player has turned subtitles off.
static bool IsAlwaysShown(int line) {
    static constexpr int Lines[] = {382, 383, 384, 385, 386, 405, 407, 410, 435, 737, 754, 755, 756, 771, 791,
                                    792, 794, 795, 796, 841, 842, 843, 844, 845, 846, 847, 848, 922, 1079};
    return std::ranges::binary_search(Lines, line);
}

CSpokenText::CSpokenText(CVoiceManager& voices) : m_xVoices(voices), m_xBubble(voices) {}

// In a talk the picture shows at once who speaks next.
void CSpokenText::End() {
    m_fReadingTime = 0;
    CVWorldNode* subtitle = CIsConversationRunning() ? m_xVoices.GetWorld().FindNode("Subtitle") : nullptr;
    if (subtitle) CNodeSetVisibleRecursive(subtitle, false);
}

// In a talk A goes on at once, so that it can wait for whoever reads slowly.
bool CSpokenText::IsRead() const {
    constexpr float Slowly = 1.8f;
    return m_fTime >= m_fReadingTime * (CIsConversationRunning() ? Slowly : 1);
}

static bool IsInRace() {
    return CLock::IsLocked(CLocked::People);
}

// What was said by the way goes when she has walked on. In a race they call after her.
bool CSpokenText::IsLeftBehind() const {
    constexpr float Earshot = 600, Shortest = 2.5f;
    const CVWorldNode *passer = m_xPasser.Get(), *girl = CHub::FindPlayedGirl();
    return !IsInRace() && m_fTime > Shortest && passer && girl && &passer->GetWorld() == &girl->GetWorld() &&
           qmDistance(passer->m_pxWorldTransform->m_xPosition, girl->m_pxWorldTransform->m_xPosition) > Earshot;
}

// Where the player wants to see her and what is around her.
static bool IsCitySeen() {
    const bool isGoingOn = CHub::Find() && CHub::Get().GetWorld().GetServices() & CVServiceUpdate;
    return isGoingOn && CHub::Get().IsReady() && !CIsPhoneUp() && !CIsSceneRunning();
}

// Where she walks, and nothing else is going on.
static bool IsFreeInCity() {
    return IsCitySeen() && !CLock::IsLocked(CLocked::Steering) && !CLock::IsLocked(CLocked::TaskName);
}

// Passers have none.
static std::u16string FindName(const CVWorldNode& speaker) {
    const std::u16string& name = CFindOptionalText(Name("CHARACTER_" + speaker.GetName()));
    return name.empty() && IsInRace() ? qkWideFromNarrow(speaker.GetName()) : name;
}

void CSpokenText::Begin(const CSpeechOptions& said, bool hasBubble) {
    const bool isInPassing = said.IsRemark() || IsInRace() || said.m_bInBubble;
    m_xPasser = isInPassing && IsFreeInCity() ? said.m_xSpeaker : ECNodeRef();
    m_xBubbleOwner = said.m_bInBubble ? said.m_xSpeaker : m_xPasser;
    m_bInBubble = hasBubble && m_xBubbleOwner;
    const CVWorldNode* speaker = said.m_xSpeaker.Get();
    const bool isCall = !m_bInBubble && speaker && IsCitySeen() && speaker != CHub::Get().GetPlayedGirl();
    m_sCaller = isCall ? FindName(*speaker) : std::u16string();
    m_asCaptions.clear();
    m_iCaption = 0;
    m_bLow = true;
    m_bAbove = said.m_bTextAbove;
    m_bMatters = !said.IsRemark();
    m_pxTexts = m_xVoices.FindTexts(m_pxRow->m_xSubtitle);
    m_fTime = 0;
}

// True: from now on the text stands there, with his name. Who has read it by now doesn't want it once more.
bool CSpokenText::MovesToEdge() {
    constexpr float Mostly = 0.4f;  // the time is for slow readers
    const CVWorldNode* speaker = m_xPasser.Get();
    const bool isKnown = m_fTime > Mostly * m_fReadingTime;
    if (!m_bInBubble || isKnown || !speaker || !IsFreeInCity() || !m_xBubble.GivesWay(*speaker)) return false;
    m_sCaller = FindName(*speaker);
    m_bInBubble = m_sCaller.empty();
    return !m_bInBubble;
}

std::u16string CSpokenText::FillIn(std::u16string words) {
    constexpr size_t FromEdgeToEdge = 58, InTwoLines = 84;  // letters, with his name
    // Half of what somebody said by the way would seem to be all of it.
    const bool hasTwoLines = m_bInBubble || (m_xPasser && !IsInRace());
    const size_t longest = hasTwoLines ? InTwoLines : FromEdgeToEdge - m_sCaller.size();
    if (m_bInCaptions) m_asCaptions = CSplitIntoCaptions(words, longest);
    if (m_bInCaptions && !m_asCaptions.empty()) words = m_asCaptions[std::min(m_iCaption, m_asCaptions.size() - 1)];
    return m_sCaller.empty() ? words : qkSprintfWide(CFindText("SOMEBODY_SAYS"), m_sCaller, words);
}

void CSpokenText::Update(const CECVoiceDTHeader* heard, const CSpeechOptions* said, bool isPaused) {
    auto* subtitle = dynamic_cast<CVWorldNodeStringOverlay*>(m_xVoices.GetWorld().FindNode("Subtitle"));
    if (!subtitle) return;
    const bool stays = (CIsPhoneUp() && CPhone::Get().Teaches()) || !(IsRead() || IsLeftBehind());
    const CECVoiceDTHeader* row = heard ? heard : stays ? m_pxRow : nullptr;
    if (!isPaused) m_fTime += g_fFrameTime;
    CVWorldNodeStringOverlay* bubble = m_xBubble.FindText();
    const bool isNew = row != std::exchange(m_pxRow, row) && row;
    if (isNew) Begin(*said, bubble != nullptr);
    const bool isMoved = MovesToEdge();
    m_bInCaptions = m_bInBubble ? IsInPassing() : IsCitySeen() || (m_bInCaptions && !isNew);
    const size_t captionBefore = std::exchange(m_iCaption, CFindCaption(m_asCaptions, m_fTime));
    const bool isNext = isNew || isMoved || m_iCaption != captionBefore;
    CVWorldNodeStringOverlay& text = m_bInBubble ? *bubble : *subtitle;
    if (isNew || (isMoved && row)) {
        text.m_fnText = [this](const std::u16string* entry) { return entry ? FillIn(*entry) : std::u16string(); };
        text.SetStringTable(m_pxTexts, row->m_xSubtitle.m_iKey);
    }
    PlaceAtEdge(*subtitle);
    const bool isWanted = UpdateReadingTime(text.GetText());
    const bool isShown = isWanted && !CLock::IsLocked(CLocked::Subtitles) && (!IsInPassing() || IsFreeInCity());
    const bool hasBubble = isShown && m_bInBubble && !CIsPhoneUp();  // it would lie over the phone's pages
    m_xBubble.Update(hasBubble ? m_xBubbleOwner.Get() : nullptr, isNext, IsInPassing());
    CNodeSetVisibleRecursive(subtitle, isShown && !m_bInBubble);
    ShowBand(*subtitle, isNext);
}

// False: there is nothing that the player wants to read.
bool CSpokenText::UpdateReadingTime(const std::u16string& text) {
    const CProgress* progress = CProgress::Find();
    const bool isWanted = m_pxRow && m_pxRow->m_xSubtitle.m_iKey &&
                          (!progress || progress->m_xSettings.m_bSubtitles || IsAlwaysShown(m_pxRow->m_iLine));
    float wholeTime = m_asCaptions.empty() ? CGetReadingTime(text) : 0;
    for (const std::u16string& caption : m_asCaptions) wholeTime += CGetReadingTime(caption);
    m_fReadingTime = isWanted ? wholeTime : 0;
    return isWanted;
}

// Behind the text, with the button that skips it.
void CSpokenText::ShowBand(CVWorldNodeStringOverlay& subtitle, bool isNext) const {
    constexpr float SkippedAfter = 1;
    const bool canSkip = CIsConversationRunning() && m_fTime > SkippedAfter;
    CVWorldNode* button = m_xVoices.GetWorld().FindNode("Subtitle Button");
    if (button && !canSkip) button->SetVisible(false);
    constexpr float Line = 26, Whole = 800, Fades = 1.45f;  // a part of it, at its ends
    const bool isSlim = m_bInCaptions && !m_bInBubble;
    const float margins = isSlim ? 6 : 10;
    auto* band = dynamic_cast<CVWorldNodeOverlay*>(m_xVoices.GetWorld().FindNode("Subtitle Band"));
    if (!band) return;
    band->m_fWidth = isSlim ? subtitle.GetLayout().m_fWidth * Fades : Whole;
    band->m_fHeight = std::max(subtitle.GetLayout().m_fHeight, Line) + margins;
    // How large the new text is turns out when it is drawn.
    constexpr float Unseen = 1, Opaque = 127;
    subtitle.FadeAlpha(isNext ? Unseen : Opaque);
    if (isNext) band->SetVisible(false);
}

// Where she walks, races or talks, a text at the very bottom covers neither her nor the way. It rises when a prompt
// comes, or the phone with its own.
void CSpokenText::PlaceAtEdge(CVWorldNodeOverlay& subtitle) {
    const auto* help = CContextHelpOverlay::Find();
    bool hasPrompt = help && !help->IsEmpty() && !CLock::IsLocked(CLocked::Help);
    m_bAbove |= CIsPhoneUp();
    m_bLow &= CIsConversationRunning() || (IsFreeInCity() && !hasPrompt);
    constexpr float AtTop = 185, AtEdge = -207, AboveHelp = -177, Usual = 540, FromEdgeToEdge = 680;
    // Two lines end where the tools of an editor begin, and one goes below her feet.
    const bool isAbove = m_bAbove && !IsCitySeen();  // there the name of her task is above
    const float size = isAbove || m_bInCaptions ? 0.85f : 1;
    subtitle.m_fWidth = m_bInCaptions ? FromEdgeToEdge : Usual;
    subtitle.FadeScale(size, size);
    subtitle.FadePosition(0, isAbove ? AtTop : m_bLow ? AtEdge : AboveHelp);
}
