// Scatters style points on the girl's way. Each is worth a coin; a rare one lets many others spring up.
#pragma once

#include <list>

#include "Game/Hub/Pickups/PickupModel.h"
#include "Game/Hub/Pickups/PickupRecords.h"
#include "Game/Save/StateStore.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CStylePointSpawner : public CVWorldNodeRefPoint {
public:
    CStylePointSpawner();
    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    struct Point {
        CPickupPlace m_xPlace;
        bool m_bSpecial;
        enum State { Comes, Stays, Goes, Taken } m_eState = Comes;
        float m_fTime = 0;  // in this state, seconds
        float m_fOpacity = 0;
    };

    void Spawn(bool special);
    void AddPoint(const qmVector& place, bool special);
    void AddRing(float radius, float shift);
    void AddWave();
    bool Move(Point& point);  // false: it is over
    void Take(Point& point);
    void DrawShadows();

    std::list<Point> m_axPoints;
    std::optional<CPickupModel> m_xModel;
    qmVector m_xLastSpawn;
    float m_fSpawnTime = 0, m_fExtraTime = 0;  // until the next, seconds
    bool m_bExtra = false;
    int m_iSinceSpecial = 0;
    uint32_t m_iSilence = 0;  // points until she says something again
    CStateStore::Kept m_pxKept;
};
