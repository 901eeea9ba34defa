// What shows the player the way: an icon over a place, an arrow beside the name of what she is to do, a mark over
// somebody's head.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Game/Hub/Places/Place.h"
#include "Game/Hub/ShownWay.h"
#include "Veltra/World/Nodes/Prop.h"

class CDestinationHighlight : public CPlace {
protected:
    const CMarkerIconSettings* GetIcon() const override;
};

class CDirectionIndicator : public CVWorldNodeProp {
public:
    static CDirectionIndicator* Find(CVMode_World& world);

    void Link() override;
    void Update() override;
    void SetVisible(bool visible) override;

    // Where the player wishes to go. Nothing comes of it while a task leads her (CTasks::LeadTo), nor once one does.
    void SetWish(CVWorldNode& place, std::u16string_view name);
    std::u16string_view GetWish() const { return IsWishing() ? m_sWish : std::u16string_view(); }
    // Who or what is next, while she has taken no task. A lesson that comes by itself waits until she has been there.
    bool IsInvited() const;
    std::u16string GetInvitation() const;
    // How the season goes on, while she has no task.
    void SetStory(CVWorldNode* place) { m_xStory = place ? place->GetRef() : ECNodeRef(); }

    // Who was told "no", or has just got what he wanted, waits for a while, as long as others have something for her.
    void LetOthersCall(CVWorldNode& person);

    CVWorldNode* GetTarget() const { return m_xShown.Get(); }
    std::optional<qmVector> GetWay() const;  // level, to the next corner. Nothing: she is there

private:
    struct Rest {
        ECNodeRef m_xPerson;
        float m_fEnd;  // on the game's clock
    };

    bool IsWishing() const;
    void Show(CVWorldNode* target);
    bool IsResting(const CVWorldNode* person) const;
    bool HasHadHerWish(const CVWorldNode& girl);
    bool IsFree(const CVWorldNode& girl, bool hasTask);
    CVWorldNode* FindInvitation(const CVWorldNode& girl);
    CVWorldNode* Choose(const CVWorldNode& girl);
    std::u16string FindNewWriter();  // since it last looked; nobody: ""
    CVWorldNode* FindNews(const CVWorldNode& girl);
    void TurnTo(const qmVector& way);
    bool PointFrom(const qmVector& place, const qmVector& goal);
    bool StandAt(const qmVector& middle, float radius);
    bool StandAbove(const CVWorldNode& target, const qmVector& goal, float distance);

    ECNodeRef m_xWish, m_xStory, m_xShown;
    ECNodeRef m_xCaller;  // to whom or what she is led until she has something to do
    std::u16string m_sWish;
    bool m_bReached = false;  // where she wished to be
    std::vector<Rest> m_axResting;
    bool m_bThere = false;    // nothing is left to show
    float m_fCovered = 0;     // for so many seconds more it is taken to be behind the counters
    bool m_bOverHim = false;  // it stands above whom she is to meet
    float m_fHidden = 0;      // for so many seconds he has been hidden
    size_t m_iLetters = 0;    // on her phone, when it last looked
    ECNodeRef m_xBent;        // an arrow for who must turn round: one that points down would mean "here"
    bool m_bBack = false;     // it is shown in place of this one
    bool m_bTurns = false;    // softly, since it has shown this way before
    float m_fCalls = 0;       // for so many seconds it hops, since it points to something new
    float m_fRests = 0;       // for so many seconds, since she has come into the park
    float m_fIdle = 0;        // since when nobody has wanted anything of her
    CShownWay m_xWay;
    float m_fWay = 0;  // on which she is to go, as an angle
};

// Floats over people who have something to tell the girl.
class CExclamationMark : public CVWorldNodeProp {
public:
    void Update() override;
    void SetVisible(bool visible) override;
};
