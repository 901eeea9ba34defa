/*
 * Lets style points spring up ahead of the played girl, and pays her when she comes close to one.
 * Update runs the timers, calls Spawn when one is due, and then passes each point to Move, which
 * ages it and calls Take or reports that it is over. Taking a special point adds a ring or a wave
 * of ordinary ones through the same AddPoint, so the same limits hold for them. All points are
 * drawn with one shared model.
 */
#include "Game/Hub/Pickups/StylePointSpawner.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Paths/NavMesh.h"

// Needs a hub and a played girl. Update checks both before anything that calls this.
static const CVTransform& GetGirl() {
    return *CHub::Get().GetPlayedGirl()->m_pxWorldTransform;
}

// ---- Its life

CStylePointSpawner::CStylePointSpawner() {
    m_bWantsUpdate = true;
    m_iPasses = CVPassSolid | CVPassTranslucent;
    // The points lie far from this node, so its own position says nothing about whether they are
    // in view.
    m_bCulled = false;
}

void CStylePointSpawner::Resolve() {
    CVWorldNodeRefPoint::Resolve();
    if (const auto* settings = GetEntityClass<CECStylePointSpawner>()) {
        Ref<CVActorResource> model;
        if (settings->m_pxModel.m_iName) {
            model = new CVActorResource({}, settings->m_pxModel.m_iName);
            Request(model, settings->m_pxModel.m_eSource);
            CPickupModel::AddShine(*model, settings->m_pxShine, settings->m_iShineStrength);
        }
        m_xModel.emplace(model, settings->m_pxShadow.Get());
    }
    // Only the count of silent points is kept, not the points themselves. Without a saved block it
    // is 0, so she speaks at the next point.
    m_pxKept = CRegisterProvider(
        {GetId(), 2}, [this](ByteWriter& block) { block.Write(m_iSilence); },
        [this](ByteReader* block) { m_iSilence = block ? block->Read<uint32_t>() : 0; });
}

void CStylePointSpawner::Unresolve() {
    // The provider's functions use this object, so they are withdrawn before anything is taken
    // down.
    m_pxKept = nullptr;
    m_axPoints.clear();
    m_xModel.reset();
    CVWorldNodeRefPoint::Unresolve();
}

// ---- Where they spring up

void CStylePointSpawner::AddPoint(const qmVector& position, bool special) {
    constexpr size_t Most = 20;
    constexpr float Height = 25, Reach = 1000;
    auto* world = CGetGameWorld(*this);
    // When 20 points exist, new ones are dropped and no old one makes way. With 15 there, a wave
    // of 16 adds 5 at most. Points that were taken count until they have faded.
    if (m_axPoints.size() == Most || !world) return;
    if (!CVWorldNodeNavMesh::FindCell(*world, position).IsInside()) return;  // she can't walk there
    Point point{{position}, special};
    if (!point.m_xPlace.Drop(*world, Height, Reach)) return;
    // It must be the front: Take can add points while Update walks through the list. New ones then
    // lie behind the iterator, which stays valid in a list, and they are first moved in the next
    // frame.
    m_axPoints.push_front(point);
    const qmVector& at = point.m_xPlace.m_xPosition;
    qkPrintf("A style point springs up at %.0f %.0f\n", at.x, at.z);
    CPlaySoundEffect(world, 0x8a05d47e_name, at);
    CVTransform place;
    place.m_xPosition = at;
    Name effect = GetEntityClass<CECStylePointSpawner>()->m_iPoint;
    if (effect) world->CloneNode(effect, place, *CHub::Get().GetPlayedGirl()->GetSector());
}

void CStylePointSpawner::AddRing(float radius, float shift) {
    constexpr int Count = 8;
    for (int i = 0; i < Count; ++i) {
        const qmVector way = qmQuatRotateVector(GetGirl().m_xRotation, {0, 25, -radius});
        // Steps of 45 degrees, the first point straight ahead of her.
        const float angle = 2 * qmPi * float(i) / Count;
        AddPoint(GetGirl().m_xPosition + qmVectorRotateY(way, angle) + qmVector{0, 0, shift}, false);
    }
}

void CStylePointSpawner::AddWave() {
    constexpr int Count = 16;
    for (int i = 0; i < Count; ++i) {
        // Eight points make one full swing, so the 16 make two. Point 2 is at -300 to the side and
        // 200 along, point 6 at 300 and 600.
        qmVector place{-300 * qmSin(float(i) * qmPi / 4), 25, 100 * float(i)};
        AddPoint(GetGirl().m_xPosition + qmQuatRotateVector(GetGirl().m_xRotation, place), false);
    }
}

// Ahead of her, but not in her way.
void CStylePointSpawner::Spawn(bool special) {
    float angle = (qkRandomPart() - 0.5f) * qmPi / 8;
    // The random part is at most 11.25 degrees to either side, and 22.5 more are added on the same
    // side. A random part of 0.75 gives 5.6 and then about 28 degrees, so the middle stays free.
    angle += angle <= 0 ? -qmPi / 8 : qmPi / 8;
    qmVector ahead{0, 25, -(qkRandomPart() * 700 + 300)};
    AddPoint(GetGirl().m_xPosition + qmVectorRotateY(qmQuatRotateVector(GetGirl().m_xRotation, ahead), angle), special);
    // Extra points count here as well, and so do those that AddPoint refused.
    m_iSinceSpecial = special ? 0 : m_iSinceSpecial + 1;
}

// ---- Each frame

void CStylePointSpawner::Update() {
    CVWorldNodeRefPoint::Update();
    if (!CHub::Find() || !CHub::Get().GetPlayedGirl() || !CProgress::Find()) return;
    // Where she may not skate, both timers stand still.
    if (CHub::Get().AllowsSkates(*CHub::Get().GetPlayedGirl())) {
        m_fSpawnTime = std::max(0.0f, m_fSpawnTime - g_fFrameTime);
        m_fExtraTime = std::max(0.0f, m_fExtraTime - g_fFrameTime);
    }
    constexpr float FarAway = 1000;
    if (m_bExtra && m_fExtraTime == 0) {
        m_bExtra = false;
        Spawn(false);
    } else if (m_fSpawnTime == 0 && !CIsWithinRange(GetGirl().m_xPosition, m_xLastSpawn, FarAway)) {
        m_xLastSpawn = GetGirl().m_xPosition;
        const bool onIce = CHub::Get().IsOnIce(*CHub::Get().GetPlayedGirl());
        // On foot, at least 6 ordinary ones must have come before, and then the chance is one in
        // 5. On ice it takes 2, and the chance is one in 3.
        bool special = m_iSinceSpecial > (onIce ? 1 : 5) && qkRandom() % (onIce ? 3 : 5) == 0;
        Spawn(special);
        m_fSpawnTime = special ? 8 : 2 + 6 * qkRandomPart();
        // In one case of three, a second point follows an ordinary one after a second.
        m_bExtra = !special && qkRandom() % 3 == 0;
        m_fExtraTime = 1;
    }
    for (auto point = m_axPoints.begin(); point != m_axPoints.end();) {
        point = Move(*point) ? std::next(point) : m_axPoints.erase(point);
    }
}

bool CStylePointSpawner::Move(Point& point) {
    point.m_fTime += g_fFrameTime;
    switch (point.m_eState) {
        case Point::Comes:
            // Fades in within a quarter of a second. The limit makes it exactly 1, which the solid
            // pass of the model needs.
            point.m_fOpacity = std::min(1.0f, 4 * point.m_fTime);
            if (point.m_fOpacity < 1) break;
            point.m_eState = Point::Stays;
            // The frame that ends a state already counts for the next, so the time starts at one
            // frame and not at zero.
            point.m_fTime = g_fFrameTime;
            [[fallthrough]];
        case Point::Stays:
            if (point.m_fTime < 9) break;
            point.m_eState = Point::Goes;
            point.m_fTime = g_fFrameTime;
            [[fallthrough]];
        case Point::Goes:
            point.m_fOpacity = 1 - point.m_fTime;
            if (point.m_fOpacity <= 0) return false;
            break;
        case Point::Taken:
            point.m_fOpacity = 1 - 2 * point.m_fTime;
            point.m_xPlace.m_xPosition.y += point.m_fTime * 50;
            // Returns before the test of distance below, so a point is paid once. In the other
            // states it can be taken, even while it fades.
            return point.m_fOpacity > 0;
    }
    float radius = GetEntityClass<CECStylePointSpawner>()->m_fRadius;
    if (!CIsSceneRunning() && CIsWithinRange(GetGirl().m_xPosition, point.m_xPlace.m_xPosition, radius)) Take(point);
    return true;
}

void CStylePointSpawner::Take(Point& point) {
    point.m_eState = Point::Taken;
    point.m_fTime = 0;
    CProgress::Get().AddMoney(1);
    CPlaySoundEffect(&GetWorld(), "ge_checkpoint.wav");
    qkPrintf("Style point%s\n", point.m_bSpecial ? ", a special one" : "");
    if (m_iSilence > 0) {
        --m_iSilence;
    } else {
        constexpr int FirstLine = 111;  // one for each girl
        CPlayVoiceLine(FirstLine + int(CProgress::Get().m_ePlayed),
                       {.m_iPriority = CSpeechOptions::Remark, .m_xSpeaker = CHub::Get().GetPlayedGirl()->GetRef()});
        // She keeps quiet for the next 20 to 40 points.
        m_iSilence = uint32_t(20 + 20 * qkRandomPart());
    }
    if (!point.m_bSpecial) return;
    if (!CHub::Get().IsOnIce(*CHub::Get().GetPlayedGirl())) return AddRing(200, 0);
    // On ice, a wave, a ring around her and a shifted ring are equally likely.
    int kind = qkRandom() % 3;
    kind == 1 ? AddWave() : AddRing(300, kind == 2 ? 600 : 0);
}

void CStylePointSpawner::RenderPass(CVPass pass, const CVPortalView*) {
    // Shadows are blended, so they belong to this pass even when their models are solid.
    if (pass == CVPassTranslucent) DrawShadows();
    for (const Point& point : m_axPoints) m_xModel->Draw(point.m_xPlace, point.m_fOpacity, pass);
}

void CStylePointSpawner::DrawShadows() {
    constexpr float Size = 16, Near = 1000, Far = 2000;  // there a shadow begins to fade, here it has gone
    for (const Point& point : m_axPoints) {
        const float distance = qmDistance(qdGetView().m_xEye, point.m_xPlace.m_xPosition);
        // The fade follows the squares of the distances: full up to 1000, gone from 2000, and at
        // 1500 still 1.75 / 3, about 0.58.
        const float seen = std::clamp((Far * Far - distance * distance) / (Far * Far - Near * Near), 0.0f, 1.0f);
        m_xModel->DrawShadow(point.m_xPlace, Size, point.m_fOpacity * seen);
    }
}
