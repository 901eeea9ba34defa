// What people and idle girls remark by themselves as the played girl comes near: a greeting, then a word about her
// clothes. Only one of them has the word at a time.
#pragma once

#include <unordered_map>
#include <vector>

#include "Game/Progress/Ids.h"
#include "Veltra/Records/NodeRef.h"

// What a line of somebody's voice list is about.
enum CRemark {
    CRemarkGreeting = 17,
    CRemarkClothes,
    CRemarkTalk,
    CRemarkTaskRuns,
    CRemarkOther,
    CRemarkWanted = 24,
    CRemarkNewClothes = 30,     // and so on, for each kind of CNewLook: what others say
    CRemarkGladOfClothes = 40,  // likewise: what she says herself
    CRemarkTooDear = 50,
    CRemarkOldClothes,  // she says it before her wardrobe
    CRemarkMadeRoom,    // for what is new, something has gone to her wardrobe
    CRemarkBeaten,      // by her, in a show
    CRemarkHasWon,      // against her
};

class CNPCChatter {
public:
    // Whose list of lines it is, and the lines of clothes that please the speaker.
    CNPCChatter(CVWorldNode& speaker, const ECNodeRef& voices, ECBitSet likedLines);
    ~CNPCChatter();
    CNPCChatter(const CNPCChatter&) = delete;
    CNPCChatter& operator=(const CNPCChatter&) = delete;

    void Update();  // once a frame

    // False: there is nothing to say, or somebody speaks. Lines whose texts bear the name go before all others.
    bool React(CRemark about, Name subject = {});
    void Answer();  // she has asked: one line after the other

private:
    enum class State { Greets, JudgesClothes, Done };

    bool MayTalk() const;
    bool TakeWord() const;
    bool NoticeNewLook();
    void Remark(CRemark about, size_t caseCount, size_t theCase);
    void EraseOldJokes(std::vector<int>& lines, float memory = 600) const;  // seconds
    bool Say(int line);
    size_t JudgeClothes() const;

    CVWorldNode& m_xSpeaker;
    ECNodeRef m_xVoices;
    ECBitSet m_xLikedLines;
    State m_eState = State::Greets;
    size_t m_iAnswer = 0;                     // the next one
    int m_iNoticed = 0;                       // the number of the last new look that the speaker has seen
    std::unordered_map<int, float> m_afSaid;  // when each line was last said by the way, on the game's clock
    float m_fFreshAt = 0;                     // on the game's clock: from then on the speaker greets her again
};
