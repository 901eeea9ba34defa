// Who touches whom: found anew in each move, and remembered from one to the next.
#include <algorithm>
#include <cmath>
#include <utility>

#include "Quessa/Collision/Hull.h"
#include "Quessa/Collision/Mesh.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/Phases.h"

static bool Moves(const qcBody& body) {
    return body.m_iFlags & qcBodyMoving;
}

// ---- Records

static void UpdateContactState(qcBody& body) {
    // Worked out anew from the whole list, since the loss of one contact doesn't tell whether
    // another still gives the same bit.
    body.m_iState &= ~(qcBodyInContact | qcBodyInContactWithMoving);
    for (const qcBodyContact* touch : body.m_apxContacts) {
        const qcBody& other = touch->m_pxA == &body ? *touch->m_pxB : *touch->m_pxA;
        body.m_iState |= Moves(other) ? qcBodyInContact | qcBodyInContactWithMoving : qcBodyInContact;
    }
}

// Unlinks the touch from both bodies but leaves the record in the world's list, with null bodies
// as the mark. So it can be called while that list is walked; qcUpdateOldContacts() erases the
// record later. A touch must not be released twice, as its bodies are used here.
void qcReleaseContact(qcBodyContact& touch) {
    for (qcBody* body : {touch.m_pxA, touch.m_pxB}) {
        std::erase(body->m_apxContacts, &touch);
        UpdateContactState(*body);
    }
    touch.m_pxA = touch.m_pxB = nullptr;
    touch.m_axPoints.clear();
}

// Each release shortens the list, so the loop ends.
void qcRemoveBodyContacts(qcBody& body) {
    while (!body.m_apxContacts.empty()) qcReleaseContact(*body.m_apxContacts.back());
}

// A touch is in the lists of both its bodies, so the shorter one is enough: a crate on a floor
// with a hundred contacts is found among the crate's few. Either body may be the first of the
// pair.
static qcBodyContact* FindTouch(const qcBody& a, const qcBody& b) {
    const qcBody& few = a.m_apxContacts.size() < b.m_apxContacts.size() ? a : b;
    const qcBody& other = &few == &a ? b : a;
    auto found = std::ranges::find_if(few.m_apxContacts, [&](const qcBodyContact* touch) {
        return touch->m_pxA == &other || touch->m_pxB == &other;
    });
    return found == few.m_apxContacts.end() ? nullptr : *found;
}

const qcBodyContact* qcFindContactPair(const qcBody& a, const qcBody& b) {
    return FindTouch(a, b);
}

// Gives the first match in the order of the body's list, not the deepest or the latest.
const qcBodyContact* qcFindContact(const qcBody& body, const qcSystem& system) {
    auto found = std::ranges::find_if(body.m_apxContacts, [&](const qcBodyContact* touch) {
        return (touch->m_pxA == &body ? touch->m_pxB : touch->m_pxA)->m_pxSystem == &system;
    });
    return found == body.m_apxContacts.end() ? nullptr : *found;
}

// On a mesh the material belongs to the spot: the word 0x1203 gives 3. Elsewhere the whole body
// has one.
int qcGetMaterial(const qcBody& body, const qcMeshSpot& spot) {
    return spot.m_pxPart ? int(spot.m_iWord & 0xff) : body.m_iMaterial;
}

// Picks the point whose normal, turned to point towards this body, has the greatest y; of equal
// ones the first stays. There is no lower limit, so a wall or even a ceiling is returned when
// nothing better touches. Without points the result is empty.
std::optional<qcSupport> qcFindSupport(const qcBody& body) {
    std::optional<qcSupport> best;
    for (const qcBodyContact* touch : body.m_apxContacts) {
        bool first = touch->m_pxA == &body;
        const qcBody& other = first ? *touch->m_pxB : *touch->m_pxA;
        for (const qcContactPoint& point : touch->m_axPoints) {
            qmVector normal = first ? point.m_xNormal : -point.m_xNormal;
            if (best && normal.y <= best->m_xNormal.y) continue;
            best = {&other, normal, qcGetMaterial(other, first ? point.m_xB : point.m_xA), point.m_xRelativeVelocity};
        }
    }
    return best;
}

// ---- Two bodies

qmVector qcRelativeVelocity(const qcBody& a, const qcBody& b, const qcContact& contact) {
    // The velocity of a as seen from b. Body a must be in a world, whose step flags are read.
    const uint32_t flags = a.m_pxWorld->m_iStepFlags;
    qmVector velocity = flags & qcStepNoAngularEffects
                            ? a.m_xVelocity - b.m_xVelocity
                            : qcPointVelocity(a, contact.m_xPoint) - qcPointVelocity(b, contact.m_xPoint);
    const qcMeshPart* part = contact.m_xB.m_pxPart;
    const bool isCarried = !(flags & qcStepNoAnimVelocities || b.m_iFlags & qcBodyNoAnimVelocities);
    // The surface of an animated mesh moves though its body may stand still, so the part's own
    // movement is taken off as well. With both bodies at rest and a part that moves by 2 along x,
    // the result is -2 along x.
    if (part && b.m_pxGeometry->m_pxActor && isCarried)
        velocity -= part->m_xVelocity + qmCross(contact.m_xPoint - part->m_xMatrix.Row(3), part->m_xTurn);
    return velocity;
}

// Nearly upright normals become upright, and nearly level ones level, as the two bodies want it.
static qmVector SnapNormal(const qcBody& a, const qcBody& b, qmVector normal) {
    float upright = std::max(a.m_fVerticalSnap, b.m_fVerticalSnap), flat = std::max(a.m_fFlatSnap, b.m_fFlatSnap);
    // With 0.1 a normal whose y is 0.95 becomes (0, 1, 0), and one with -0.95 becomes (0, -1, 0).
    // Zero turns either kind of snapping off, and upright is tried first.
    if (upright != 0 && std::fabs(normal.y) > 1 - upright) return {0, normal.y > 0 ? 1.0f : -1.0f, 0};
    if (flat == 0 || std::fabs(normal.y) >= flat) return normal;
    // Without its y the normal is too short, so it is brought back to length 1.
    normal.y = 0;
    return qmVectorNormalise(normal);
}

// How many contacts body a may have with the mesh b. The flag on the mesh goes before the body's
// own number, and that before what its shape usually needs.
static size_t GetMeshLimit(const qcBody& a, const qcBody& b) {
    constexpr size_t None = ~size_t(0);
    if (b.m_pxGeometry->m_eType != qcGeometryType::Mesh || b.m_iFlags & qcBodyManyMeshContacts) return None;
    if (a.m_iMaximumMeshContacts > 0) return size_t(a.m_iMaximumMeshContacts);
    if (a.m_pxGeometry->m_eType == qcGeometryType::Sphere) return 1;
    return a.m_pxGeometry->m_eType == qcGeometryType::Capsule ? 2 : None;
}

// True only for a plane with bounds, when the point lies outside them; a plane without bounds has
// no beyond.
bool qcIsBeyondPlane(const qcBody& body, const qmVector& point) {
    const auto& bounds = body.m_pxNode->m_xBox;
    return body.m_pxGeometry->m_eType == qcGeometryType::Plane && bounds && !qcBoxesMeet(*bounds, {point, point});
}

static std::span<qcContact> qcCollideBodies(const qcBody& a, const qcBody& b, const qmVector* motion) {
    // The results lie in a buffer that the whole world shares. The returned span is good only
    // until the next call, and the size of the buffer limits what is found.
    std::vector<qcContact>& found = a.m_pxWorld->m_axFound;
    size_t count = 0;
    for (const qcShape& shapeA : a.m_axShapes) {
        for (const qcShape& shapeB : b.m_axShapes) {
            if (count == found.size()) break;
            qcRunTimed(*a.m_pxWorld, "collision prim tests", [&] {
                count += size_t(qcCollideGeometries(shapeA, shapeB, motion, std::span(found).subspan(count)));
            });
        }
    }
    auto end = found.begin() + ptrdiff_t(count);
    // Contacts of several pairs of shapes come one pair after another and have to be merged into
    // one order, since callers and the limit below rely on the best being in front.
    if (a.m_axShapes.size() * b.m_axShapes.size() > 1) std::stable_sort(found.begin(), end, qcComesFirst);
    auto kept = std::remove_if(found.begin(), end, [&](const qcContact& contact) {
        return qcIsBeyondPlane(a, contact.m_xPoint) || qcIsBeyondPlane(b, contact.m_xPoint);
    });
    // The limit is applied after the points beyond a plane's edge are gone, so that those don't
    // use up places.
    count = std::min(size_t(kept - found.begin()), GetMeshLimit(a, b));
    if (!motion) {
        // A whole fraction marks contacts that weren't found by a sweep; Suppress() tells the two
        // kinds apart by it.
        for (qcContact& contact : std::span(found).first(count)) contact.m_fFraction = 1;
    }
    return std::span(found).first(count);
}

static qcContactPoint MakePoint(const qcBody& a, const qcBody& b, const qcContact& contact) {
    qcContactPoint point{contact};
    // The normal before snapping is kept as well, because StayInFront() compares the true sides of
    // the surface.
    point.m_xSurfaceNormal = contact.m_xNormal;
    point.m_xNormal = SnapNormal(a, b, contact.m_xNormal);
    point.m_xRelativeVelocity = qcRelativeVelocity(a, b, contact);
    return point;
}

// ---- Floors made of several bodies carry once

static bool IsSameSurface(const qcBody& a, const qcContactPoint& one, const qcContactPoint& other) {
    // Allows for about 2.6 degrees between the normals.
    if (qmDot(one.m_xNormal, other.m_xNormal) < 0.999f) return false;
    // For a body that can't turn it doesn't matter where it is pushed. One that turns needs
    // support at separate places, so there the points must lie less than 1 apart, measured along
    // the surface: (0.6, 3, 0.6) above a level floor gives 0.72, which is still the same place.
    if (!qcTurns(a)) return true;
    qmVector between = other.m_xPoint - one.m_xPoint;
    qmVector aside = between - one.m_xNormal * qmDot(between, one.m_xNormal);
    return qmDot(aside, aside) < 1;
}

// Of two points on the same surface only one has an effect: the deeper one, or in a sweep the earlier one.
static void Suppress(const qcBody& a, qcContactPoint& old, qcContactPoint& point) {
    if (old.m_bSuppressed || !IsSameSurface(a, old, point)) return;
    // A sweep that hits at 0.3 beats an older point at 0.5. Without a sweep a depth of 0.3 beats
    // 0.1, and at equal depth the older point stays.
    bool oldIsLess = point.m_fFraction < 1 ? point.m_fFraction < old.m_fFraction : old.m_fDepth < point.m_fDepth;
    (oldIsLess ? old : point).m_bSuppressed = true;
}

static bool IsOnlyReported(const qcBody& a, const qcBody& b) {
    return (a.m_iContactFlags | b.m_iContactFlags) & qcContactOnlyReported;
}

static void SuppressDuplicates(const qcBody& a, const qcBody& b, qcContactPoint& point) {
    // Only fixed bodies are taken together as one floor. A moving one has to feel its own contact.
    if (Moves(b)) return;
    for (qcBodyCollision& collision : a.m_pxWorld->m_axCollisions) {
        if (point.m_bSuppressed) return;
        if (collision.m_pxA == &a && collision.m_pxB != &b && !Moves(*collision.m_pxB)) Suppress(a, collision, point);
    }
    for (qcBodyContact* touch : a.m_apxContacts) {
        // Points on b itself aren't compared, since several of them carry the body together.
        if (touch->m_pxA != &a || touch->m_pxB == &b || Moves(*touch->m_pxB)) continue;
        for (qcContactPoint& old : touch->m_axPoints) {
            if (!point.m_bSuppressed) Suppress(a, old, point);
        }
    }
}

// ---- What touched before

static void WakeBoth(qcBody& a, qcBody& b, const qcContact& contact) {
    // A slight touch doesn't disturb a sleeper.
    if (qcIsShallow(contact)) return;
    qcWakeBody(a);
    qcWakeBody(b);
}

// Of a body made of several shapes the thickest counts. The box around a list of triangles stands for it.
static float GetThickness(const qcBody& body, const qmVector& direction) {
    float thickness = 0;
    for (const qcShape& shape : body.m_axShapes) {
        const auto* mesh = std::get_if<const qcMeshInstance*>(&shape.m_xRecord);
        const qcHull box = *qcMakeHull({qcGeometryType::AABox, qcShapeBounds(shape)});
        const qcInterval extent =
            mesh ? qcProjectMesh(**mesh, direction) : qcProject(qcMakeHull(shape).value_or(box), direction);
        thickness = std::max(thickness, extent.m_fHigh - extent.m_fLow);
    }
    return thickness;
}

// When a body was pressed so deep into a surface that its centre is behind it, the new contact would push it out at the
// back. It is turned round, since the earlier contact was at the front, and pushes the body as a whole. The other wall
// of a narrow passage, whose normal is opposite too, lies in another plane.
static void StayInFront(const qcBodyContact& touch, qcContact& contact) {
    // Both triangles are measured along the new normal, so the difference is the distance between
    // their planes.
    auto findPlane = [&](const qcMeshSpot& spot) {
        return qmDot(qcGetMeshTriangle(*spot.m_pxPart, spot.m_iTriangle).m_axCorners[0], contact.m_xNormal);
    };
    bool cameThrough = std::ranges::any_of(touch.m_axPoints, [&](const qcContactPoint& before) {
        return before.m_xB.m_pxPart && before.m_xB.m_pxPart == contact.m_xB.m_pxPart &&
               qmDot(before.m_xSurfaceNormal, contact.m_xNormal) < -0.9f &&
               std::abs(findPlane(before.m_xB) - findPlane(contact.m_xB)) < 1;
    });
    if (!cameThrough) return;
    // The depth from the back becomes the depth from the front: a body 2 thick that is 0.3 deep
    // from behind is 1.7 deep from the side where it came in.
    contact.m_fDepth = std::max(0.0f, GetThickness(*touch.m_pxA, contact.m_xNormal) - contact.m_fDepth);
    contact.m_xNormal = -contact.m_xNormal;
    // At the centre of mass the push has no arm and doesn't turn the body.
    contact.m_xPoint = touch.m_pxA->m_xPosition;
}

// Wakes both bodies: one may have lain on the other.
static void EndTouch(qcBodyContact& touch) {
    qcBody &a = *touch.m_pxA, &b = *touch.m_pxB;
    // Two sleepers are parted without being woken.
    if (qcIsAwake(a) || qcIsAwake(b)) {
        qcWakeBody(a);
        qcWakeBody(b);
    }
    qcReleaseContact(touch);
}

// Two sleeping bodies don't keep a touch.
static bool MayLast(const qcBodyContact& touch) {
    const qcBody &a = *touch.m_pxA, &b = *touch.m_pxB;
    return (qcIsAwake(a) || qcIsAwake(b)) && !((a.m_iFlags | b.m_iFlags) & qcBodyNoCollision) &&
           qcMayMeet(*a.m_pxNode, *b.m_pxNode);
}

// Measures the points of a touch anew. False when the bodies touch no more.
static bool qcRefreshContact(qcBodyContact& touch) {
    qcBody &a = *touch.m_pxA, &b = *touch.m_pxB;
    std::span<qcContact> found;
    if (MayLast(touch)) found = qcCollideBodies(a, b, nullptr);
    if (found.empty()) {
        EndTouch(touch);
        return false;
    }
    // This needs the points of the last time, so it comes before they are overwritten.
    for (qcContact& contact : found) StayInFront(touch, contact);
    touch.m_axPoints.resize(found.size());
    for (size_t i = 0; i < found.size(); ++i) {
        touch.m_axPoints[i] = MakePoint(a, b, found[i]);
        SuppressDuplicates(a, b, touch.m_axPoints[i]);
        WakeBoth(a, b, found[i]);
    }
    // Tells qcUpdateOldContacts() that the touch was confirmed; that function clears the mark
    // again for the next round.
    touch.m_bFound = true;
    return true;
}

// The callback is copied: it may replace itself.
template <class Callback, class What>
static bool Ask(Callback callback, qcBody& body, qcBody& other, const What& what) {
    // A body without a callback agrees.
    return !callback || callback(body, other, what);
}

// False when a body wants the touch to end. Where it may not, both are told.
static bool Tell(const qcBodyContact& touch, bool mayEnd) {
    qcBody &a = *touch.m_pxA, &b = *touch.m_pxB;
    // If the touch may end and a refuses, b isn't asked any more.
    const bool isWanted = Ask(a.m_fnContact, a, b, touch) || !mayEnd;
    return isWanted && (Ask(b.m_fnContact, b, a, touch) || !mayEnd);
}

void qcUpdateOldContacts(qcSimulation& world) {
    // Released records are erased here, before the walk begins, and not where they are released.
    std::erase_if(world.m_apxContacts, [](const auto& touch) { return !touch->m_pxA; });
    for (size_t i = 0; i < world.m_apxContacts.size(); ++i) {
        qcBodyContact& touch = *world.m_apxContacts[i];
        // Callbacks and earlier rounds of this loop may have released a touch further on.
        if (!touch.m_pxA) continue;
        const bool follows = (touch.m_pxA->m_iFlags | touch.m_pxB->m_iFlags) & qcBodyMovingCollisions;
        // Touches of bodies with qcBodyMovingCollisions are measured here, because
        // qcCollideBodyPair() passes over a known touch of a swept body. The others must have been
        // found again since the last call, or they end and wake both bodies.
        if (follows && !qcRefreshContact(touch)) continue;
        if (!follows && !(touch.m_bFound && MayLast(touch))) {
            EndTouch(touch);
        } else if (!Tell(touch, follows)) {
            qcReleaseContact(touch);
        } else {
            touch.m_bFound = false;
        }
    }
}

void qcWakeContacts(qcBody& body) {
    if (!body.m_pxWorld || body.m_pxWorld->m_bMoving) return;
    // Backwards, since a touch that has ended takes itself off this list while it is walked.
    for (size_t i = body.m_apxContacts.size(); i-- > 0;) {
        if (body.m_apxContacts[i]->m_bFound) qcRefreshContact(*body.m_apxContacts[i]);
    }
}

// ---- What has just met

static bool qcMayCollide(const qcBody& a, const qcBody& b) {
    const uint32_t flags = a.m_iFlags | b.m_iFlags;
    // Group 0 means no joints, so two bodies in it aren't taken for jointed ones.
    if (flags & qcBodyNoCollisionWithJointedBodies && a.m_iJointGroup != 0 && a.m_iJointGroup == b.m_iJointGroup)
        return false;
    return !a.m_pxSystem || !b.m_pxSystem || qcMaySystemsCollide(a, b);
}

// What hangs from two bodies is tried only if they touch themselves.
static qcNext qcCollideBodyPair(qcSimulation& world, qcBody& a, qcBody& b) {
    // Tested once for each pair, so the last pair may go beyond it: with a limit of 100 and 99
    // found, four more points still get in. The message appears once.
    if (world.m_axCollisions.size() >= size_t(world.m_xLimits.m_iContacts)) {
        if (!std::exchange(world.m_bSaidFull, true))
            qkPrintf("More bodies meet than a simulation with %d contacts can tell\n", world.m_xLimits.m_iContacts);
        return qcNext::Stop;
    }
    const bool swept = a.m_pxNode->m_iFlags & qcNodeWasSwept;
    if (qcBodyContact* touch = FindTouch(a, b))
        return !swept && qcRefreshContact(*touch) ? qcNext::Children : qcNext::Others;
    // Body b is treated as still: motions of (3, 0, 0) and (1, 0, 0) make a sweep of (2, 0, 0).
    const qmVector motion = a.m_xMotion - b.m_xMotion;
    const std::span<const qcContact> found = qcCollideBodies(a, b, swept ? &motion : nullptr);
    if (found.empty()) return qcNext::Others;
    if ((a.m_iContactFlags | b.m_iContactFlags) & qcContactUnnoticed) return qcNext::Children;
    for (const qcContact& contact : found) {
        if (contact.m_fFraction > found.front().m_fFraction) break;  // the first contacts stop the body before this one
        qcBodyCollision collision{MakePoint(a, b, contact), &a, &b};
        collision.m_bSuppressed = IsOnlyReported(a, b);  // else no ground would hold what lies in shallow water
        SuppressDuplicates(a, b, collision);
        world.m_axCollisions.push_back(collision);
    }
    return qcNext::Children;
}

// Asks the callbacks once for each pair of bodies.
static void qcFilterCollisions(qcSimulation& world) {
    // The callbacks look into the world's list, so it stays as it is until all have been asked.
    // Contacts that are only reported are dropped after the questions, not before.
    std::vector<qcBodyCollision> kept;
    qcForEachPair(world.m_axCollisions, [&](qcBody& a, qcBody& b, std::span<const qcBodyCollision> collisions) {
        const bool isKept =
            Ask(a.m_fnCollision, a, b, collisions) && Ask(b.m_fnCollision, b, a, collisions) && !IsOnlyReported(a, b);
        if (isKept) kept.insert(kept.end(), collisions.begin(), collisions.end());
    });
    world.m_axCollisions = std::move(kept);
}

static void PlaceShapes(qcSimulation& world) {
    const bool sweeps = !(world.m_iStepFlags & qcStepStaticCollisions);
    qcForEachActiveBody(world, [&](qcBody& body) {
        // Holds for one move, so whatever keeps a body in water has to set it again.
        body.m_iState &= ~qcBodyInWater;
        bool swept = sweeps && body.m_iFlags & qcBodyMovingCollisions;
        if (body.m_iFlags & qcBodyMoving) {
            // A swept body starts from its old place and is followed along its motion; the others
            // are tested where the move would take them.
            qcTransformGeometry(body, swept ? body.m_xPosition : body.m_xEndPosition,
                                swept ? body.m_xOrientation : body.m_xEndOrientation);
        }
        qcUpdateNode(body);
    });
    world.m_xGroup.m_bSweeps = sweeps;
}

// The moving one comes first, else the older one. What hangs from a body that meets nobody is still met.
static qcNext qcCollidePairCallback(qcSimulation& world, qcBody& a, qcBody& b) {
    if ((a.m_iFlags | b.m_iFlags) & qcBodyNoCollision) return qcNext::Children;
    if (!qcMayCollide(a, b)) return qcNext::Others;
    // The order doesn't depend on which node the search meets first: a moving body with serial 9
    // comes before a fixed one with 2, and of two moving ones 2 comes before 9.
    // SuppressDuplicates() relies on the moving body being the first.
    const bool inOrder = Moves(a) != Moves(b) ? Moves(a) : a.m_iSerial < b.m_iSerial;
    return inOrder ? qcCollideBodyPair(world, a, b) : qcCollideBodyPair(world, b, a);
}

static void FindCollisions(qcSimulation& world) {
    const bool isTimed = world.m_iStepFlags & qcStepTiming;
    world.m_axCollisions.clear();
    qcCollideGroupPairs(world.m_xGroup, [&](qcCollisionNode& a, qcCollisionNode& b) {
        const qkTicks start = isTimed ? qkGetTicks() : 0;
        // Each node in the world's group must belong to a body, since the owner is used without a
        // test.
        auto &bodyA = *static_cast<qcBody*>(a.m_pxOwner), &bodyB = *static_cast<qcBody*>(b.m_pxOwner);
        const qcNext next = qcCollidePairCallback(world, bodyA, bodyB);
        if (isTimed) world.m_axTimes["collision space"] -= qkGetTicks() - start;  // that is only the search for pairs
        return next;
    });
}

// The order matters: the bounds of the tree are made from the nodes that were just placed, and the
// search relies on these bounds. The callbacks are asked last, when the list is complete.
void qcCollisionDetection(qcSimulation& world) {
    qcRunTimed(world, "pre-collision body update", [&] { PlaceShapes(world); });
    qcRunTimed(world, "auto update c-nodes", [&] { qcUpdateAllCollisionNodeBounds(world.m_xGroup); });
    qcRunTimed(world, "collision space", [&] { FindCollisions(world); });
    qcFilterCollisions(world);
}

void qcMakeContacts(qcSimulation& world) {
    for (const qcBodyCollision& collision : world.m_axCollisions) {
        // Only collisions marked as resolved become lasting touches.
        if (!collision.m_bResolved) continue;
        qcBody &a = *collision.m_pxA, &b = *collision.m_pxB;
        qcBodyContact* touch = FindTouch(a, b);
        if (!touch) {
            // The world owns the record and the bodies hold plain pointers to it, which stay valid
            // when the world's list grows. Further points of the same pair find this touch and are
            // added to it.
            touch = world.m_apxContacts.emplace_back(std::make_unique<qcBodyContact>(&a, &b)).get();
            a.m_apxContacts.push_back(touch);
            b.m_apxContacts.push_back(touch);
        }
        touch->m_axPoints.push_back(collision);
        touch->m_bFound = true;
        WakeBoth(a, b, collision);
        UpdateContactState(a);
        UpdateContactState(b);
    }
}
