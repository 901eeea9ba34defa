/*
 * Keeps track of the latest new thing about a girl, lets her show it and picks her words of
 * praise. Begin replaces the look and refills the remarks that others may take. Update waits until
 * she is in the city and no scene runs, then starts a pose and the praise, and in the frames after
 * that keeps her turned to the camera. Finished tasks come in through an event and count as looks
 * already seen, so they bring no pose.
 */
#include "Game/Characters/NewLook.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Events.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"
#include "Veltra/View/Camera.h"

constexpr int MostRemarks = 4;
constexpr Name LooksAtHerself = "seg_clothescustom1", TurnsRound = "seg_clothescustom3",
               TouchesHerCheeks = "seg_clothescustom4";

CNewLook::Kind CNewLook::GetKind(size_t wearSlot) {
    switch (wearSlot) {
        case CWearHair:
            return Hair;
        case CWearFeet:
            return Shoes;
        case CWearSkates:
            return Skates;
        case CWearJacket:
        case CWearTorso:
        case CWearLegs:
            return Clothes;
        default:
            return Finery;
    }
}

CNewLook::CNewLook(CHubPlayer& girl)
    : m_xGirl(girl), m_xTaskChanged("taskchanged", [this](const qkEvent& event) {
          const auto* changed = event.Data<CTaskChanged>();
          // Each girl's object hears the event, but only that of the played girl may act on it.
          if (changed && CGetPlayedGirl() == &m_xGirl) OnTaskChanged(*changed);
      }) {}

// Praise for the last task would seem to be for one that she has just begun. The phone's lessons begin by themselves.
void CNewLook::OnTaskChanged(const CTaskChanged& changed) {
    const bool othersTalk = m_iRemarks == MostRemarks;  // still, of what she has
    if (changed.m_eChange == CTaskChange::Completed && !othersTalk) Begin(Deed, true);
    const bool takesNext = changed.m_eChange == CTaskChange::Started && changed.m_iTask != CTaskPhoneTutorial;
    if (takesNext && m_eKind == Deed) m_iRemarks = 0;
}

void CNewLook::Begin(Kind kind, bool isSeen) {
    static int s_iCount = 0;
    m_eKind = kind;
    // The count is shared by all girls, so no two looks have the same number, and it starts at 1
    // because 0 means none.
    m_iNumber = ++s_iCount;
    m_iRemarks = MostRemarks;
    m_bShown = isSeen;
}

void CNewLook::Update() {
    if (m_bPoses) KeepPosing();
    if (m_bShown || !CIsInCity() || CIsSceneRunning()) return;
    // Set before the speed is looked at: if she is moving at this moment, pose and praise are
    // skipped for this look. From here on GetNumber gives its number.
    m_bShown = true;
    if (m_xGirl.GetSpeed() > 0) return;
    const bool isOnHerHead = m_eKind == Face || m_eKind == Hair || m_eKind == Finery;
    m_bPoses = m_xGirl.PlayAction(isOnHerHead ? TouchesHerCheeks : m_eKind == Skates ? TurnsRound : LooksAtHerself);
    if (m_bPoses && m_xGirl.m_xFace) m_xGirl.m_xFace->SetExpression(CFacialExpression::Happy);
    if (!CIsSpeaking()) Praise(m_eKind, m_xGirl.GetRef());
}

// Towards the lens, until she has done or walks on.
void CNewLook::KeepPosing() {
    const CVCamera* lens = CVCamera::GetCurrent();
    m_bPoses = lens && m_xGirl.GetSpeed() == 0 && m_xGirl.IsActing();
    if (m_bPoses) m_xGirl.TurnToward(lens->GetView().m_xPosition - m_xGirl.m_pxWorldTransform->m_xPosition);
    // Reached once, as the pose ends, because Update calls this only while m_bPoses is set.
    if (!m_bPoses && m_xGirl.m_xFace) m_xGirl.m_xFace->SetExpression(CFacialExpression::Neutral);
}

void CNewLook::Praise(Kind kind, const ECNodeRef& speaker, std::function<void()> whenOver) {
    // The kind is added as a number, so the order of Kind must match that of the remarks: Shoes is
    // 2 and gives the second after CRemarkGladOfClothes.
    Say(CRemarkGladOfClothes + int(kind), speaker, std::move(whenOver), kind == Shirt);
}

void CNewLook::PraiseOldClothes(const ECNodeRef& speaker) {
    Say(CRemarkOldClothes, speaker, {}, false);
}

void CNewLook::Say(int about, const ECNodeRef& speaker, std::function<void()> whenOver, bool isTextAbove) {
    const auto* settings = m_xGirl.GetEntityClass<CECHubPlayer>();
    if (!settings || !settings->m_pxVoiceList) return;
    const std::vector<int> lines = CListLines(*settings->m_pxVoiceList.Get(), about);
    // Without a line whenOver isn't called either.
    if (lines.empty()) return;
    const bool isTryingOn = speaker.Get() != &m_xGirl;
    // Each subject has its own counter, which starts at 0: three lines come as 0, 1, 2 and 0
    // again.
    CSay(lines[m_aiPraised[about]++ % lines.size()], {.m_iPriority = 2,
                                                      .m_xSpeaker = speaker,
                                                      .m_bAwaitsReader = true,
                                                      .m_fnWhenOver = std::move(whenOver),
                                                      .m_bTextAbove = isTextAbove,
                                                      .m_bInBubble = isTryingOn});
}
