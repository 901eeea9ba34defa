// What people and idle girls remark by themselves as the played girl comes near: a greeting, then a word about her
// clothes. Only one of them has the word at a time.
#pragma once

#include "Game/Progress/Ids.h"
#include "Veltra/Records/NodeRef.h"

class CNPCChatter {
public:
    // Whose list of lines it is, and the lines of clothes that please the speaker: 0 is the uppermost bit.
    CNPCChatter(CVWorldNode& speaker, const ECNodeRef& voices, uint32_t likedLines);
    ~CNPCChatter();  // breaks off what it says
    CNPCChatter(const CNPCChatter&) = delete;
    CNPCChatter& operator=(const CNPCChatter&) = delete;

    void Update();  // once a frame

    // 2: asked to talk, 3: her task runs, 4. False: there is nothing to say, or somebody speaks.
    bool React(int kind);

private:
    enum class State { Greets, JudgesClothes, Done };

    bool MayTalk() const;
    bool TakeWord();
    bool Say(int category, int fixedCount, int fixedChoice);
    int JudgeClothes() const;

    CVWorldNode& m_xSpeaker;
    ECNodeRef m_xVoices;
    uint32_t m_iLikedLines;
    State m_eState = State::Greets;
    int m_iLine = CNoVoiceLine;  // that it says
    float m_fFreshAt = 0;        // on the game's clock: it begins anew
    float m_fPause = 0;          // seconds
};
