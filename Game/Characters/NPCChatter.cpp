/*
 * Lets a speaker remark by itself. Once a frame Update checks that talk is possible, tries to take
 * the word that all speakers share, and moves on from a greeting to a judgement of clothes and
 * then to silence. Lines are picked from the speaker's voice list, and Say notes the time of each
 * remark, which holds the other speakers back. Reactions and chat lines are asked for from outside
 * and don't need the word.
 */
#include "Game/Characters/NPCChatter.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Tasks.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

namespace {

struct {
    const CVWorldNode* m_pxSpeaker = nullptr;  // who had it last
    float m_fLastRemark = 0;                   // on the game's clock
} s_xWord;

constexpr float Near = 300;

}  // namespace

CNPCChatter::CNPCChatter(CVWorldNode& speaker, const ECNodeRef& voices, ECBitSet likedLines)
    : m_xSpeaker(speaker), m_xVoices(voices), m_xLikedLines(likedLines), m_fReset(g_fTotalTime) {}

CNPCChatter::~CNPCChatter() {
    // The shared pointer must not outlive its speaker, since TakeWord hands it on to CIsGirlNear.
    if (s_xWord.m_pxSpeaker == &m_xSpeaker) s_xWord.m_pxSpeaker = nullptr;
}

bool CNPCChatter::MayTalk() const {
    const CHubPlayer* girl = CGetPlayedGirl();
    return girl && !girl->m_xCamera.IsUp() && !CLock::IsLocked(CLocked::People) && !CIsPhoneUp() &&
           CGetPlayingLine() == CNoVoiceLine && CIsGirlNear(&m_xSpeaker, Near);
}

// Whoever had the word keeps it for a while, and as long as the girl is near.
bool CNPCChatter::TakeWord() const {
    constexpr float Silence = 10;  // seconds
    const CVWorldNode* last = s_xWord.m_pxSpeaker;
    if (last && last != &m_xSpeaker) {
        // After a remark at 50 seconds nobody else gets the word before 60.
        if (g_fTotalTime < s_xWord.m_fLastRemark + Silence) return false;
        // The played girl may have had the word while she was idle. She is left out here because
        // she would count as near for good and silence everybody.
        if (last != CGetPlayedGirl() && CIsGirlNear(last, Near)) return false;
    }
    s_xWord.m_pxSpeaker = &m_xSpeaker;
    return true;
}

void CNPCChatter::Update() {
    constexpr float Memory = 120;  // seconds in which she was away
    if (!MayTalk()) return;
    if (CIsSceneRunning()) {
        // A scene in her presence uses up the greeting and the remark; m_fReset stays as it was,
        // so both return when it is reached.
        m_eState = State::Done;
        return;
    }
    if (!TakeWord()) return;
    // True on the first turn, as m_fReset starts at the time of construction. Later it takes 120
    // seconds without a turn, because each turn pushes it on.
    if (g_fTotalTime >= m_fReset) {
        m_eState = State::Greets;
        m_fPause = 0;
    }
    m_fPause -= g_fFrameTime;
    m_fReset = g_fTotalTime + Memory;
    if (m_fPause >= 0) return;
    if (m_eState == State::Greets) {
        Greet();
    } else if (m_eState == State::JudgesClothes) {
        JudgeClothes();
    }
}

int CNPCChatter::PickAnyLine(CRemark about) const {
    const std::vector<int> lines = CListVoiceLines(m_xVoices.Get(), about);
    return lines.empty() ? CNoVoiceLine : lines[size_t(qkRandom()) % lines.size()];
}

// Four greetings are one for each girl.
void CNPCChatter::Greet() {
    // The state moves on before the line is tried, so a greeting that can't be played isn't tried
    // again in each frame.
    m_eState = State::JudgesClothes;
    const bool isOneForEach = CCountVoiceLines(m_xVoices.Get(), CRemarkGreeting) == CGirlCount;
    const auto girl = size_t(CGetPlayedGirl()->GetCharacterIndex());
    Say(isOneForEach ? CPickVoiceLine(m_xVoices.Get(), CRemarkGreeting, girl) : PickAnyLine(CRemarkGreeting));
}

// Three remarks are one for each judgement.
void CNPCChatter::JudgeClothes() {
    constexpr size_t Judgements = 3;
    m_eState = State::Done;
    const bool isOneForEach = CCountVoiceLines(m_xVoices.Get(), CRemarkClothes) == Judgements;
    Say(isOneForEach ? CPickVoiceLine(m_xVoices.Get(), CRemarkClothes, GetOutfitReaction())
                     : PickAnyLine(CRemarkClothes));
    m_fPause = 20 + 10 * qkRandomPart();
}

bool CNPCChatter::PickReactionLine(CRemark about) {
    // It leaves the holder of the word as it is, but Say still renews the silence that others must
    // wait out.
    return CGetPlayingLine() == CNoVoiceLine && Say(PickAnyLine(about));
}

void CNPCChatter::SayChatLine() {
    constexpr int Wanted = 104;  // a task about which people know something
    const CSpeechOptions options{.m_iPriority = CSpeechOptions::Remark, .m_xSpeaker = m_xSpeaker.GetRef()};
    const int remark = CPickVoiceLine(m_xVoices.Get(), CRemarkWanted, 0);
    // This remark takes precedence while the task is active and doesn't advance m_iChatLine, so
    // the usual talk later goes on where it stopped.
    if (remark != CNoVoiceLine && CTasks::Find() && CTasks::Get().IsTaskActive(Wanted)) {
        CPlayVoiceLine(remark, options);
        return;
    }
    const std::vector<int> lines = CListVoiceLines(m_xVoices.Get(), CRemarkTalk);
    if (!lines.empty()) CPlayVoiceLine(lines[m_iChatLine++ % lines.size()], options);
}

bool CNPCChatter::Say(int line) {
    if (!CPlayVoiceLine(line, {.m_iPriority = CSpeechOptions::Remark, .m_xSpeaker = m_xSpeaker.GetRef()})) return false;
    s_xWord.m_fLastRemark = g_fTotalTime;
    return true;
}

// 0: she dresses badly, 1: well, 2: and to the last detail.
size_t CNPCChatter::GetOutfitReaction() const {
    const CHubPlayer* girl = CGetPlayedGirl();
    const auto* parts = CCharacterPartManager::Find();
    if (!girl || !parts) return 0;
    auto linesOf = [&](CWearSlot slot) {
        const CPart* part = parts->FindPart(girl->GetOutfitPart(slot));
        return part ? part->m_xLines.m_iBits : 0;
    };
    // Only liked lines that the torso belongs to count from here on. With 6 liked and a torso of 3
    // that leaves 2: shoes of 2 give 1, a hat of 2 raises it to 2, and a jacket of 4 drops it to
    // 0.
    uint32_t liked = linesOf(CWearTorso) & m_xLikedLines.m_iBits;
    if (!(linesOf(CWearFeet) & liked)) return 0;
    size_t result = 1;
    for (CWearSlot slot : {CWearHat, CWearJacket}) {
        uint32_t lines = linesOf(slot);
        // An empty slot, or a part without lines, neither helps nor harms.
        if (!lines) continue;
        if (!(lines & liked)) return 0;
        result = 2;
    }
    return result;
}
