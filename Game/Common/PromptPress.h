// What a press of A is for: the line that the player has read, also when it has just gone, or one that is about to
// come.
#pragma once

#include "Quessa/Kernel/Name.h"
#include "Quessa/Maths/Vector.h"

class CPrompt;

class CPromptPress {
public:
    // In each frame, with the prompt that is shown, or null, and the way that she faces.
    void Update(CPrompt* shown, Name help, const qmVector& ahead);

    CPrompt* GetWanted() const { return m_pxWanted; }  // A was pressed for it. She may have passed it since
    bool IsForNext(const CPrompt& prompt) const { return m_fTimeLeft > 0 && m_xRead.m_pxPrompt == &prompt; }
    void Accept(const CPrompt& prompt);
    bool WasLast(const CPrompt& prompt) const { return m_pxAccepted == &prompt; }

    void Forget();                     // A has done something else
    void Forget(const CPrompt& gone);  // which nobody can mean any more

private:
    // The prompt that was in front, from when to when on the game's clock, and where she looked then.
    struct Line {
        CPrompt* m_pxPrompt = nullptr;
        float m_fSince = 0, m_fUntil = 0;
        qmVector m_xAhead;
    };
    void FollowLine(CPrompt* shown, Name help, const qmVector& ahead);
    void HearButton(const qmVector& ahead);
    bool IsMeantForTalk();
    static bool WasJustThere(const Line& line);
    CPrompt* FindMeant(const qmVector& ahead) const;

    CPrompt* m_pxWanted = nullptr;
    float m_fTimeLeft = 0;                  // seconds: so long the press still counts
    const CPrompt* m_pxAccepted = nullptr;  // the last one
    float m_fAccepted = 0, m_fTalked = -1;  // when, on the game's clock
    Line m_xRead, m_xReadBefore;
};
