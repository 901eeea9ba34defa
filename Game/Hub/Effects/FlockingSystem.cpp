/*
 * Moves flocks of animals about in turned boxes and draws them with a few shared actors. Prepare
 * makes the actors of each kind; a group's Resolve then calls BuildFlock, which builds nothing
 * while there are no kinds. Places and headings are kept relative to the flock's box and are
 * turned into the world only for drawing. Update advances the shared animations and moves the
 * animals, Scatter takes a point in the world and drives them away from it, and RenderPass puts
 * the same actor at one animal after another.
 */
#include "Game/Hub/Effects/FlockingSystem.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/DataTable.h"
#include "Veltra/World/WorldMode.h"

static qmVector RandomPoint(const qmVector& halfSize) {
    float x = qkRandomOffset(), y = qkRandomOffset(), z = qkRandomOffset();
    return {x * halfSize.x, y * halfSize.y, z * halfSize.z};
}

// ---- Its box

std::optional<CFlockBox> CFlockBox::Find(const CVWorldNode* trigger) {
    // The cast also gives null for a null trigger, so a missing box and a node of another type
    // both end as nothing.
    const auto* box = dynamic_cast<const CVWorldNodeTriggerBox*>(trigger);
    if (!box || !box->m_pxWorldTransform) return {};
    const CVTransform& place = *box->m_pxWorldTransform;
    const qmVector scale = place.m_bScaled ? place.m_xScale : qmVector{1, 1, 1};
    // Halved, so that the sum of the corners gives the middle and their difference the half size.
    // From -2 to 6 with a scale of 3, the middle is at 6 and the half size is 12. The middle
    // needn't be the node's origin, so it is turned before the position is added.
    auto scaled = [&](const qmVector& way) {
        return qmVector{way.x * scale.x, way.y * scale.y, way.z * scale.z} * 0.5f;
    };
    const CVTriggerBoxRecord& own = box->GetBox();
    const qmVector centre = scaled(own.m_xMinimum + own.m_xMaximum);
    return CFlockBox{place.m_xPosition + qmQuatRotateVector(place.m_xRotation, centre),
                     scaled(own.m_xMaximum - own.m_xMinimum), place.m_xRotation};
}

// ---- Its life

CFlockingSystem::CFlockingSystem() {
    m_bWantsUpdate = true;
    m_iPasses = CVPassSolid | CVPassTranslucent;
    // The animals are wherever their groups lie, not at this node, so RenderPass makes its own
    // tests for each flock and animal.
    m_bCulled = false;
}

void CFlockingSystem::Prepare() {
    CVWorldNodeRefPoint::Prepare();
    const auto* settings = GetEntityClass<CECFlockingSystem>();
    const auto* table = settings ? settings->m_pxKinds.As<CVWorldNodeDataTable>() : nullptr;
    for (size_t i = 0; table && i < table->m_apxRows.size(); ++i) {
        const auto* row = dynamic_cast<const CECFlockingSystemDTHeader*>(table->m_apxRows[i].Get());
        // In a table of 4 rows, row 1 begins at phase 0.25. Rows of another type add no kind but
        // still count here.
        if (row) AddKind(*row, float(i) / float(table->m_apxRows.size()));
    }
}

void CFlockingSystem::Unresolve() {
    // Both lists go together, since an animal holds its kind as an index into m_axKinds.
    m_axFlocks.clear();
    m_axKinds.clear();
    CVWorldNodeRefPoint::Unresolve();
}

void CFlockingSystem::AddKind(const CECFlockingSystemDTHeader& row, float phase) {
    // Requested once and shared by the moving and the resting actor of the kind.
    auto movements =
        Request(MakeRef<CVAnimDataResource>(Name(), row.m_pxMovements.m_iName), row.m_pxMovements.m_eSource, true);
    auto make = [&](Name movement) {
        Ref<CVChannelActorResource> actor = new CVChannelActorResource({}, row.m_pxModel.m_iName, 1);
        actor->SetAnimData(movements);
        actor->PlayAnimation(movement, {.m_eTurns = CVAnimTurns::LoopVariants, .m_fStart = phase});
        // Each actor has a transform of its own, which RenderPass overwrites for every animal it
        // draws.
        actor->SetTransform(new CVTransform);
        Request(actor, row.m_pxModel.m_eSource);
        return actor;
    };
    // A kind without a resting movement gets no second actor. BuildFlock checks for that and lets
    // such animals fly from the start.
    m_axKinds.push_back({make(row.m_iMove), row.m_iRest ? make(row.m_iRest) : nullptr});
}

void CFlockingGroup::Resolve() {
    CVWorldNodeTriggerBox::Resolve();
    const auto* settings = GetEntityClass<CECFlockingGroup>();
    if (auto* system = settings ? settings->m_pxSystem.As<CFlockingSystem>() : nullptr) system->BuildFlock(*this);
}

void CFlockingSystem::BuildFlock(CVWorldNode& group) {
    // Flocks whose group has gone are dropped here, so that they don't pile up as places are
    // loaded again.
    std::erase_if(m_axFlocks, [](const Flock& flock) { return !flock.m_xGroup; });
    // The caller has already found this record on the group, so it isn't tested again.
    const auto& settings = *group.GetEntityClass<CECFlockingGroup>();
    std::optional<CFlockBox> box = CFlockBox::Find(&group), rest;
    if (!box || m_axKinds.empty()) return;
    // Without a resting box and an alarm radius above zero, rest stays empty and the whole flock
    // begins in flight.
    if (settings.m_bRests && settings.m_fAlarmRadius > 0) rest = CFlockBox::Find(settings.m_pxRestBox.Get());

    // A full flock in flight makes 200 * 199, that is 39,800, comparisons a frame.
    constexpr size_t Most = 200;  // each looks at all others
    size_t count = size_t(settings.m_iCount.m_iValue);
    if (count > Most) qkPrintf("Flock \"%s\" is cut to %zu\n", group.GetName().c_str(), Most);
    bool flies = GetEntityClass<CECFlockingSystem>()->m_bFlies;
    Flock flock{group.GetRef(), *box, settings.m_fAlarmRadius, {}};
    for (size_t i = 0; i < std::min(count, Most); ++i) {
        Animal animal{{}, {}, size_t(qkRandom() >> 7) % m_axKinds.size(), Animal::Flies};
        if (rest && m_axKinds[animal.m_iKind].m_pxResting) animal.m_eState = Animal::Rests;
        bool rests = animal.m_eState == Animal::Rests;
        // The resting box has its own centre and turn. A point in it goes through the world into
        // the flock's box, since m_xPlace is measured there whatever the animal does.
        animal.m_xPlace =
            rests ? box->ToLocal(rest->ToWorld(RandomPoint(rest->m_xHalfSize))) : RandomPoint(box->m_xHalfSize);
        // Animals that can't fly stand on the floor of the box: with a half height of 3, at y =
        // -3.
        if (!flies) animal.m_xPlace.y = -box->m_xHalfSize.y;
        float x = qkRandomOffset(), z = qkRandomOffset();
        animal.m_xHeading = qmVectorNormalise({x * 0.5f, flies && !rests ? qkRandomOffset() * 0.1f : 0, z * 0.5f});
        flock.m_axAnimals.push_back(animal);
    }
    m_axFlocks.push_back(std::move(flock));
}

// ---- Each frame

void CFlockingSystem::Update() {
    CVWorldNodeRefPoint::Update();
    for (const Kind& kind : m_axKinds) {
        // Advanced once for the kind and not for each animal, so animals of one kind in the same
        // state share a pose.
        if (kind.m_pxMoving) kind.m_pxMoving->Update(g_fFrameTime);
        if (kind.m_pxResting) kind.m_pxResting->Update(g_fFrameTime);
    }
    for (Flock& flock : m_axFlocks) {
        // A flock whose sector isn't shown stands still and later goes on from where it was.
        if (!flock.m_xGroup || !flock.m_xGroup->GetSector()->m_bShown) continue;
        for (Animal& animal : flock.m_axAnimals) Move(flock, animal);
    }
}

// Inwards from the nearest wall, the more the nearer it is.
static qmVector TurnFromWalls(const qmVector& place, const qmVector& heading, const qmVector& half, bool flies,
                              float zone) {
    struct Wall {
        float m_fDistance;
        qmVector m_xInwards;
    };
    const Wall walls[] = {{place.x + half.x, {1, 0, 0}}, {half.x - place.x, {-1, 0, 0}},
                          {place.z + half.z, {0, 0, 1}}, {half.z - place.z, {0, 0, -1}},
                          {place.y + half.y, {0, 1, 0}}, {half.y - place.y, {0, -1, 0}}};
    // Walkers look at the first four walls only. They stand on the floor, at distance 0 from it,
    // so it would win over every side wall they haven't reached.
    const Wall* nearest = std::min_element(walls, walls + (flies ? 6 : 4),
                                           [](const Wall& a, const Wall& b) { return a.m_fDistance < b.m_fDistance; });
    // At 4 from the wall in a zone of 10, 0.4 of the heading is kept and 0.06 of the inward
    // direction is added. An animal outside the box has a negative distance, which counts as 0, so
    // it turns straight inwards. The result has no unit length; the caller normalises it.
    float part = std::max(nearest->m_fDistance, 0.0f) / zone;
    return part < 1 ? heading * part + nearest->m_xInwards * ((1 - part) * 0.1f) : heading;
}

qmVector CFlockingSystem::Steer(const Flock& flock, const Animal& animal) const {
    const auto& settings = *GetEntityClass<CECFlockingSystem>();
    qmVector places[4], headings[4];
    for (int zone = 0; zone < 4; ++zone) places[zone] = headings[zone] = {0, 0, 0};
    for (const Animal& other : flock.m_axAnimals) {
        // Resting and fleeing animals have no say in where the others fly.
        if (&other == &animal || other.m_eState != Animal::Flies) continue;
        qmVector way = other.m_xPlace - animal.m_xPlace;
        float distance = qmVectorLength(way);
        way = qmVectorNormalise(way);
        for (int zone = 0; zone < 4; ++zone) {
            // The zones don't exclude each other: a neighbour counts in every zone whose radius
            // reaches it.
            if (distance > settings.m_afRadii[zone]) continue;
            // At distance 5 in a radius of 10, what was gathered so far is halved and 0.05 of this
            // neighbour is added. The nearer a neighbour is, the more it displaces those before
            // it, so the result depends on the order of the animals.
            float part = distance / settings.m_afRadii[zone], weight = (1 - part) * 0.1f;
            places[zone] = places[zone] * part + way * weight;
            headings[zone] = headings[zone] * part + other.m_xHeading * weight;
        }
    }
    qmVector heading = animal.m_xHeading;
    for (int zone = 0; zone < 4; ++zone) {
        // The sign of a weight decides between drawing together and keeping apart. The frame step
        // makes a longer frame turn the animal further.
        heading +=
            (places[zone] * settings.m_afPlaceWeights[zone] + headings[zone] * settings.m_afDirectionWeights[zone]) *
            g_fFrameStep;
    }
    return qmVectorNormalise(heading);
}

void CFlockingSystem::Move(const Flock& flock, Animal& animal) const {
    const auto& settings = *GetEntityClass<CECFlockingSystem>();
    const qmVector& half = flock.m_xBox.m_xHalfSize;
    float way = settings.m_fSpeed * g_fFrameStep;
    if (animal.m_eState == Animal::Flees && animal.m_xPlace.y >= -half.y) {
        qmVector target = RandomPoint(half * ((1 - settings.m_fWall) * 0.5f));
        animal.m_xHeading = qmVectorNormalise(target - animal.m_xPlace);
    } else if (animal.m_eState == Animal::Flies) {
        qmVector heading = Steer(flock, animal);
        // The zone is a share of the box's diagonal: half sizes of 3, 0 and 4 give a diagonal of
        // 10, and with m_fWall at 0.2 a zone of 2.
        float zone = 2 * qmVectorLength(half) * settings.m_fWall;
        heading = qmVectorNormalise(TurnFromWalls(animal.m_xPlace, heading, half, settings.m_bFlies, zone));
        // The height is dropped before the heading is normalised again, so walkers keep their full
        // pace along the floor.
        heading.y = settings.m_bFlies ? std::clamp(heading.y, -0.5f, 0.5f) : 0;
        animal.m_xHeading = qmVectorNormalise(heading);
        // Animals that fly with the flock go at half of m_fSpeed; fleeing ones keep all of it.
        way *= 0.5f;
    }
    if (animal.m_eState != Animal::Rests) animal.m_xPlace += animal.m_xHeading * way;
    if (!settings.m_bFlies) animal.m_xPlace.y = -half.y;
}

void CFlockingSystem::Scatter(const qmVector& place, float radius) {
    // Used below without a test: flocks are built only where there are kinds, and Prepare adds
    // kinds only if it has these settings.
    const auto* settings = GetEntityClass<CECFlockingSystem>();
    for (Flock& flock : m_axFlocks) {
        if (!flock.m_xGroup || !flock.m_xGroup->GetSector()->m_bShown) continue;
        qmVector point = flock.m_xBox.ToLocal(place);
        // A radius of 2 and an alarm radius of 3 reach 5 far. The comparison is between squares,
        // 25 here, which saves a root for each animal.
        float reach = radius + flock.m_fAlarmRadius;
        bool scares = false;
        for (Animal& animal : flock.m_axAnimals) {
            qmVector way = animal.m_xPlace - point;
            if (qmDot(way, way) >= reach * reach) continue;
            // One resting animal within reach is enough to rouse all that rest in this flock, even
            // those out of reach. The second loop does that, once it is known.
            scares = scares || animal.m_eState == Animal::Rests;
            if (animal.m_eState != Animal::Flies) continue;
            way = qmVectorNormalise(way);
            // Bends the heading away from the point by a share that grows with the radius and the
            // frame step, so calls in successive frames add up. The step below comes on top of the
            // one in Move, and only once the animal faces away.
            animal.m_xHeading = qmVectorNormalise(animal.m_xHeading + way * (radius * g_fFrameStep));
            if (qmDot(animal.m_xHeading, way) > 0)
                animal.m_xPlace += animal.m_xHeading * (settings->m_fSpeed * g_fFrameStep);
        }
        if (!scares) continue;
        qkPrintf("Flock \"%s\" flies up\n", flock.m_xGroup->GetName().c_str());
        for (Animal& animal : flock.m_axAnimals) {
            if (animal.m_eState != Animal::Rests) continue;
            // The height is left out, so that a level unit vector plus one unit upwards makes them
            // rise at 45 degrees.
            qmVector way = qmVectorNormalise({animal.m_xPlace.x - point.x, 0, animal.m_xPlace.z - point.z});
            animal.m_xHeading = qmVectorNormalise(way + qmVector{0, 1, 0});
            animal.m_eState = Animal::Flees;
        }
    }
}

// Flocks of a place are seen as far as that is; those of the world itself would be seen from everywhere.
bool CFlockingSystem::IsNear(const Flock& flock) const {
    // An empty flock must leave here, as minmax needs at least one element.
    if (flock.m_axAnimals.empty() || flock.m_xGroup->GetSector() != GetWorld().GetGlobalSector()) return true;
    const qmVector eye = flock.m_xBox.ToLocal(qdGetView().m_xEye);
    qmVector way;
    for (float qmVector::*axis : {&qmVector::x, &qmVector::y, &qmVector::z}) {
        const auto place = [&](const Animal& animal) { return animal.m_xPlace.*axis; };
        const auto [least, most] = std::ranges::minmax(flock.m_axAnimals | std::views::transform(place));
        // Along each axis, the gap between the eye and the span of the animals. If they range from
        // 2 to 8, an eye at 11 is 3 away and one at 5 is 0 away. The three gaps together give the
        // distance to the box around the animals.
        way.*axis = eye.*axis - std::clamp(eye.*axis, least, most);
    }
    return qmVectorLength(way) <= GetEntityClass<CECFlockingSystem>()->m_fFarDistance;
}

void CFlockingSystem::RenderPass(CVPass pass, const CVPortalView*) {
    for (const Flock& flock : m_axFlocks) {
        if (!flock.m_xGroup || !flock.m_xGroup->GetSector()->m_bShown || !IsNear(flock)) continue;
        for (const Animal& animal : flock.m_axAnimals) {
            const Kind& kind = m_axKinds[animal.m_iKind];
            CVChannelActorResource* actor =
                animal.m_eState == Animal::Rests ? kind.m_pxResting.Get() : kind.m_pxMoving.Get();
            // An actor that has no instance yet is passed over, so its animals appear once it has
            // one.
            if (!actor || !actor->GetInstance()) continue;
            uint32_t parts = actor->GetPasses() & (pass == CVPassTranslucent ? qaPassAlpha : qaPassOpaque);
            if (!parts) continue;
            const qmVector place = flock.m_xBox.ToWorld(animal.m_xPlace);
            // A direction is only turned; ToWorld would add the centre of the box as well.
            const qmVector heading = qmQuatRotateVector(flock.m_xBox.m_xRotation, animal.m_xHeading);
            // The transform is shared by all animals of the kind, so each must be placed, applied
            // and drawn before the next one overwrites it.
            actor->GetTransform()->PlaceLookingAt(place, place - heading);
            actor->ApplyTransform();
            if (actor->GetInstance()->m_eVisibility != qdVisibility::Outside) actor->Render(parts);
        }
    }
}
