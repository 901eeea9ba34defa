#include "Game/Characters/NPCChatter.h"

#include <functional>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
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
    : m_xSpeaker(speaker), m_xVoices(voices), m_xLikedLines(likedLines) {}

CNPCChatter::~CNPCChatter() {
    if (s_xWord.m_pxSpeaker == &m_xSpeaker) s_xWord.m_pxSpeaker = nullptr;
}

bool CNPCChatter::MayTalk() const {
    return m_xVoices && !CLock::IsLocked(CLocked::People) && !CLock::IsLocked(CLocked::Prompts) && !CIsPhoneUp() &&
           !CIsSpeaking() && !CIsSpeechShown() && CIsGirlNear(&m_xSpeaker, Near);
}

// Whoever had the word keeps it while the girl is near, and for a while.
bool CNPCChatter::TakeWord() const {
    constexpr float Silence = 20;  // seconds
    const CVWorldNode* last = s_xWord.m_pxSpeaker;
    if (last && last != &m_xSpeaker) {
        if (g_fTotalTime < s_xWord.m_fLastRemark + Silence) return false;
        if (CIsGirlNear(last, Near)) return false;
    }
    s_xWord.m_pxSpeaker = &m_xSpeaker;
    return true;
}

void CNPCChatter::Update() {
    constexpr float Memory = 120;  // seconds after she has left
    if (CIsSceneRunning() && CIsGirlNear(&m_xSpeaker, Near)) {
        m_eState = State::Done;  // nobody says hello after a talk
        m_fFreshAt = g_fTotalTime + Memory;
    }
    if (CIsSceneRunning() || !MayTalk() || !TakeWord()) return;
    if (g_fTotalTime >= m_fFreshAt) m_eState = State::Greets;
    m_fFreshAt = g_fTotalTime + Memory;
    if (m_eState == State::Greets) {
        m_eState = State::JudgesClothes;
        const auto* girl = dynamic_cast<const CCharacter*>(CHub::Get().GetPlayedGirl());
        Remark(CRemarkGreeting, CGirlCount, girl ? size_t(girl->GetGirl()) : 0);
    } else if (NoticeNewLook()) {
        m_eState = State::Done;
    } else if (m_eState == State::JudgesClothes && CGetPlayedGirl() && CGetPlayedGirl()->GetSpeed() == 0) {
        m_eState = State::Done;
        Remark(CRemarkClothes, 3, JudgeClothes());
    }
}

void CNPCChatter::EraseOldJokes(std::vector<int>& lines, float memory) const {
    std::erase_if(lines, [&](int line) {
        const auto said = m_afSaid.find(line);
        return said != m_afSaid.end() && g_fTotalTime < said->second + memory;
    });
}

static_assert(CRemarkNewClothes + int(CNewLook::WonShow) == CRemarkBeaten);

// Each speaker has a word about something new only once. Who has none for shoes or the like praises all of her clothes.
bool CNPCChatter::NoticeNewLook() {
    CHubPlayer* girl = CGetPlayedGirl();
    if (!girl || !girl->m_xNewLook.GetNumber() || girl->m_xNewLook.GetNumber() == m_iNoticed) return false;
    m_iNoticed = girl->m_xNewLook.GetNumber();
    const CNewLook::Kind kind = girl->m_xNewLook.GetKind();
    std::vector<int> lines = CListLines(*m_xVoices.Get(), CRemarkNewClothes + int(kind));
    if (lines.empty() && kind <= CNewLook::Shirt && kind != CNewLook::Hair) {
        lines = CListLines(*m_xVoices.Get(), CRemarkNewClothes);
    }
    EraseOldJokes(lines);
    return !lines.empty() && girl->m_xNewLook.TakeRemark() && Say(lines[size_t(qkRandom()) % lines.size()]);
}

// Says any fresh line about this. When the list has equally many lines for each case, in turn, it is one for the given
// case.
void CNPCChatter::Remark(CRemark about, size_t caseCount, size_t theCase) {
    const std::vector<int> all = CListLines(*m_xVoices.Get(), about);
    const bool hasCases = all.size() % caseCount == 0 && theCase < caseCount;
    std::vector<int> lines;
    for (size_t i = hasCases ? theCase : 0; i < all.size(); i += hasCases ? caseCount : 1) lines.push_back(all[i]);
    EraseOldJokes(lines);
    if (!lines.empty()) Say(lines[size_t(qkRandom()) % lines.size()]);
}

bool CNPCChatter::React(CRemark about, Name subject) {
    constexpr float Pause = 20;  // seconds in which she hears other things
    std::vector<int> lines = m_xVoices ? CListLines(*m_xVoices.Get(), about) : std::vector<int>();
    const auto isMeant = [&](int line) { return CGetSubtitle(line) == subject; };
    if (std::ranges::any_of(lines, isMeant)) std::erase_if(lines, std::not_fn(isMeant));
    EraseOldJokes(lines, Pause);
    return !lines.empty() && !CIsSpeakingInEarnest() && Say(lines[size_t(qkRandom()) % lines.size()]);
}

void CNPCChatter::Answer() {
    if (m_xVoices && NoticeNewLook()) return;
    const std::vector<int> lines = m_xVoices ? CListLines(*m_xVoices.Get(), CRemarkTalk) : std::vector<int>();
    if (!lines.empty()) CSay(lines[m_iAnswer++ % lines.size()], {.m_iPriority = 2, .m_xSpeaker = m_xSpeaker.GetRef()});
}

bool CNPCChatter::Say(int line) {
    if (!CSay(line, {.m_iPriority = 2, .m_xSpeaker = m_xSpeaker.GetRef()})) return false;
    s_xWord.m_fLastRemark = m_afSaid[line] = g_fTotalTime;
    return true;
}

// 0: she dresses badly, 1: well, 2: and to the last detail.
size_t CNPCChatter::JudgeClothes() const {
    const auto* girl = dynamic_cast<const CCharacter*>(CHub::Get().GetPlayedGirl());
    const auto* parts = CCharacterPartManager::Find();
    if (!girl || !parts) return 0;
    auto linesOf = [&](CWearSlot slot) {
        const CPart* part = parts->FindPart(girl->GetOutfitPart(slot));
        return part ? part->m_xLines.m_iBits : 0;
    };
    uint32_t liked = linesOf(CWearTorso) & m_xLikedLines.m_iBits;
    if (!(linesOf(CWearFeet) & liked)) return 0;
    size_t result = 1;
    for (CWearSlot slot : {CWearHat, CWearJacket}) {
        uint32_t lines = linesOf(slot);
        if (!lines) continue;
        if (!(lines & liked)) return 0;
        result = 2;
    }
    return result;
}
