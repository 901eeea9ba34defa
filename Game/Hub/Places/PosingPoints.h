// Places where a girl or her pet poses. Each joins a group, whose manager runs the poses.
#pragma once

#include "Game/Hub/Places/Place.h"
#include "Veltra/World/Nodes/Group.h"

struct CECPosingPoint : CECEntityClass {
    static constexpr ECInfo Info{111, "Posing Point", "CPosingPoint", 0x7d556de4};

    CWorldIconParams m_xIcon{.m_iKind = 5, .m_fHeight = 30};
    ECNodeRef m_pxGroup;
    float m_fTime = 15;  // seconds for each pose
    uint8_t m_bEndless = 0;
    uint8_t m_bFree = 0;    // no rows of buttons to follow
    ECNodeRef m_pxNext;     // the next point, or the place of a camera
    uint32_t m_iPoses = 3;  // rows of buttons
    uint8_t m_bCopies = 0;  // after them she copies a pose

    void Fields(CVFieldList& list) override {
        LIST(m_xIcon, m_pxGroup, m_fTime, m_bEndless, m_bFree, m_pxNext, m_iPoses, m_bCopies);
    }
};

struct CECPetPosingPoint : CECEntityClass {
    static constexpr ECInfo Info{185, "Pet Posing Point", "CPetPosingPoint", 0x983d0b85};

    CWorldIconParams m_xIcon{.m_iKind = 5, .m_fHeight = 30};
    ECNodeRef m_pxManager{"Pet Posing Point Manager"};
    float m_fTime = 15;  // seconds
    uint8_t m_bEndless = 0, m_bFree = 0;
    ECNodeRef m_pxUnused;
    uint32_t m_iPoses = 3;
    ECNodeRef m_pxCamera;

    void Fields(CVFieldList& list) override {
        LIST(m_xIcon, m_pxManager, m_fTime, m_bEndless, m_bFree, m_pxUnused, m_iPoses, m_pxCamera);
    }
};

struct CECPetCompetitionPosingPoint : CECEntityClass {
    static constexpr ECInfo Info{221, "Pet Competition Posing Point", "CPetCompetitionPosingPoint", 0x180b5f10};

    ECNodeRef m_pxGroup;
    float m_fTime = 15;  // seconds
    ECNodeRef m_pxUnused;
    uint32_t m_iPoses = 3;
    ECNodeRef m_pxCamera;  // the pet stands where it looks

    void Fields(CVFieldList& list) override { LIST(m_pxGroup, m_fTime, m_pxUnused, m_iPoses, m_pxCamera); }
};

// ---- The places themselves. Their managers find them in their groups, and read the rest from their records.

class CPosingPlace : public CPlace {
public:
    void Unresolve() override;

    virtual bool IsEnabled() const { return Has(CVNodeEnabled); }  // else its manager passes it over
    virtual bool CanStartPosing() { return true; }                 // asked when the girl presses A there
    virtual void OnPosingEnded() {}

protected:
    void JoinGroup(const ECNodeRef& group);
    virtual const CWorldIconParams* FindIcon() const { return nullptr; }

private:
    const CWorldIconParams* GetIcon() const override;

    ECNodeRef m_xGroup;
};

class CPosingPoint : public CPosingPlace {
public:
    void Prepare() override;
    CVWorldNode* GetLinkedNode() const;  // the next point, or the place of a camera; or null

private:
    const CWorldIconParams* FindIcon() const override;
};

class CPetPosingPoint : public CPosingPlace {
public:
    void Prepare() override;

private:
    const CWorldIconParams* FindIcon() const override;
};

class CPetCompetitionPosingPoint : public CPosingPlace {
public:
    void Prepare() override;
};

// The last one within reach; null: there is none, or it isn't enabled.
template <class Place>
Place* CFindPosingPlace(const CVWorldNodeGroup& members, const qmVector& position, float radius) {
    Place* found = nullptr;
    for (const ECNodeRef& member : members.GetMembers()) {
        auto* place = member.As<Place>();
        if (place && qmDistance(place->m_pxWorldTransform->m_xPosition, position) < radius) found = place;
    }
    return found && found->IsEnabled() ? found : nullptr;
}
