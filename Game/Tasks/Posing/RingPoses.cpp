/*
 * Accompanies a turn of posing with lines of the host, from a welcome to a parting one, and
 * answers poses with a cheer and a drawn comment.
 */
#include "Game/Tasks/Posing/RingPoses.h"

#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Texts.h"
#include "Game/Tasks/Posing/PetShowRules.h"
#include "Quessa/Kernel/Random.h"

void CLetAudienceCheer(CVMode& mode) {
    static constexpr Name Cheers[] = {"s_fs_crowd_positive_01.wav", "s_fs_crowd_positive_02.wav",
                                      "s_fs_crowd_positive_03.wav"};
    // The remainder is 0, 1 or 2, so one of the three cheers is picked whatever number comes.
    CPlaySound(&mode, Cheers[size_t(qkRandom()) % std::size(Cheers)]);
}

static void LetHostSay(int line) {
    CSay(line, {.m_iPriority = 3});
}

void CRingPoses::OnTurnBegun() {
    constexpr int Welcome = 1365;
    LetHostSay(Welcome);
    auto stop = [this] { CPosingPointManager::Find(GetWorld())->GetRound()->Stop(); };
    m_xStop.emplace(CFindText("INGAMEOPTION_STOPPOSING"), Name(), stop);
}

void CRingPoses::OnPose(int, bool isWanted) {
    CLetAudienceCheer(GetWorld());
    LetHostSay(CDrawComment(isWanted));
}

void CRingPoses::OnTurnEnded(int) {
    constexpr int ComeWithPet = 2636;
    // The option's callback holds this node, so the option goes as soon as the turn is over.
    m_xStop.reset();
    LetHostSay(ComeWithPet);
}
