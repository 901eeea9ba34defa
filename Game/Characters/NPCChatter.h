// What people and idle girls remark by themselves as the played girl comes near: a greeting, then a word about her
// clothes. Only one of them has the word at a time.
#pragma once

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
};

class CNPCChatter {
public:
    // Whose list of lines it is, and the lines of clothes that please the speaker.
    CNPCChatter(CVWorldNode& speaker, const ECNodeRef& voices, ECBitSet likedLines);
    ~CNPCChatter();
    CNPCChatter(const CNPCChatter&) = delete;
    CNPCChatter& operator=(const CNPCChatter&) = delete;

    void Update();                         // once a frame
    bool PickReactionLine(CRemark about);  // false: there is none, or somebody speaks
    void SayChatLine();                    // she has asked: one line after the other

private:
    enum class State { Greets, JudgesClothes, Done };

    bool MayTalk() const;
    bool TakeWord() const;
    void Greet();
    void JudgeClothes();
    size_t GetOutfitReaction() const;
    bool Say(int line);
    int PickAnyLine(CRemark about) const;

    CVWorldNode& m_xSpeaker;
    ECNodeRef m_xVoices;
    ECBitSet m_xLikedLines;
    State m_eState = State::Greets;
    float m_fReset, m_fPause = 0;  // when the speaker greets her again, on the game's clock; seconds of silence
    size_t m_iChatLine = 0;        // the next one
};
