/*
 * Turns joints by damped springs, whose free ends chase the places that the wearer's pose gives
 * them. Each end keeps its target, lag and speed between frames, so an instance must stay with one
 * wearer. The springs work in world space; the lag is then brought into the joint's space and
 * becomes a rotation of the part, not of the wearer.
 */
#include "Game/Characters/Swing.h"

#include "Quessa/Actor/Actor.h"
#include "Veltra/Core/FrameTime.h"

namespace {

struct Hanging {
    Name m_iJoint;
    float m_fLength;
    float m_fFarthest;  // how far its end may swing, in lengths
    float m_fOutwards;  // it swings to this side along z; on the other one is her body
};
constexpr std::array<Hanging, 5> Hangings = {{{"j_hair", 25, 0.45f, 1},
                                              {"j_skirt_front_l", 18, 0.25f, -1},
                                              {"j_skirt_front_r", 18, 0.25f, -1},
                                              {"j_skirt_back_l", 18, 0.25f, 1},
                                              {"j_skirt_back_r", 18, 0.25f, 1}}};
// The root of 190 is 13.8 radians a second. Half of Damping plus Air, 5, is less, so an end
// overshoots before it rests.
constexpr float Stiffness = 190, Damping = 8, Air = 2;  // it swings twice a second
constexpr float Jump = 100;                             // in a frame: she was put elsewhere

}  // namespace

void CSwing::Update(const CVActorResource& wearer, CVActorResource& part) {
    const qaActorInstance* body = wearer.GetInstance();
    if (!body || g_fFrameTime <= 0) return;
    for (size_t i = 0; i < Hangings.size(); i++) {
        const auto& [joint, length, farthest, outwards] = Hangings[i];
        const qaNodeInstance* held = wearer.FindBone(joint);
        qaNodeInstance* turned = part.FindBone(joint);
        if (!held || !turned) continue;
        End& end = m_axEnds[i];
        const qmVector down{0, -length, 0};
        qmVector target = qaGetNodePosition(*body, *held, down), moved = target - end.m_xTarget;
        end.m_xTarget = target;
        if (qmVectorLength(moved) > Jump) {
            end.m_xLag = end.m_xSpeed = {};
            continue;
        }
        // The end's speed relative to its target. If that moves 5 in 0.02 seconds while the end
        // rests, this is -250, the new speed 40 and the lag 0.8 - 5 = -4.2.
        qmVector behind = end.m_xSpeed - moved * (1 / g_fFrameTime);
        end.m_xSpeed -= (end.m_xLag * Stiffness + behind * Damping + end.m_xSpeed * Air) * g_fFrameTime;
        end.m_xLag += end.m_xSpeed * g_fFrameTime - moved;
        if (qmVectorLength(end.m_xLag) > length * farthest) {
            end.m_xLag = qmVectorSetLength(end.m_xLag, length * farthest);
        }

        qmVector aside = qmMatrixRotateVector(qmMatrixInverse(qaGetNodeWorldMatrix(*body, *held)), end.m_xLag);
        // At the front of a skirt outwards is -1, so 2 along z would enter the body and becomes 0;
        // the stored lag stays as it was.
        if (aside.z * outwards < 0) aside.z = 0;
        qmVector swung = down + aside;
        qmVector axis = qmVectorNormalise(qmCross(down, swung));
        axis.w = qmAngleBetween(down, swung);
        qmQuat turn = qmQuatConjugate(qmQuatFromAxisAngle(axis));
        // This adds to the orientation that is there, so the part needs its wearer's pose afresh
        // before each call, or the turns would pile up.
        turned->m_xOrientation = qmQuatMultiply(turn, turned->m_xOrientation);
    }
}
