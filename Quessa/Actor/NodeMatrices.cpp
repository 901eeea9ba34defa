/*
 * Works out the matrices of an actor: its own in the world, then one for each node in the actor's
 * space, and from these the matrices of the bones. A node reads the scale and the unscaled matrix
 * of its parent, so parents have to stand before their children in the array. Springy nodes are
 * moved last, from the place that the keys gave them, and may turn their parent too.
 */
#include "Quessa/Actor/Drawing/MeshPose.h"

void qaPrepActorInstance(qaActorInstance& instance, bool nodes) {
    qmMatrix rotation = qmQuatToMatrix(instance.m_xOrientation);
    instance.m_xUnscaledWorldMatrix = qmMatrixSetPosition(rotation, instance.m_xPosition);
    instance.m_xWorldMatrix = instance.m_bOrientationOnly
                                  ? instance.m_xUnscaledWorldMatrix
                                  : qmMatrixPreScale(instance.m_xUnscaledWorldMatrix, instance.m_xScale);
    instance.m_eVisibility = qdTestVisibility(instance.m_xWorldMatrix, instance.m_xMinimum, instance.m_xMaximum);
    if (nodes) qaUpdateNodeMatrices(instance);
}

static void UpdateBone(qaActorInstance& instance, const qaNodeInstance& node) {
    if (node.m_pxNode->m_iBone < 0) return;
    // Row vectors: the left matrix works first and takes a vertex from the bind pose into the
    // node's space.
    instance.m_axBones[size_t(node.m_pxNode->m_iBone)] = node.m_pxNode->m_xInverseBind * node.m_xMatrix;
}

// ---- Springs

// Where a springy node is now: its own inertia takes it along, while the actor pulls it to its place.
static qmVector Swing(qaNodeInstance::Spring& spring, const qmVector& target, float restLength, float ticks) {
    constexpr float LongFrame = 1.5f;
    int steps = ticks > LongFrame ? 2 : 1;
    for (int step = 1; step <= steps; ++step) {
        // With a target 10 away, no lag, a stiffness of 0.5 and a damping of 0.2, the lag becomes
        // 5, the node moves by 5, and 4 is kept for the next step.
        qmVector distance = target - spring.m_xPosition;
        spring.m_xLag = qmVectorLerp(spring.m_xLag, distance, spring.m_fStiffness);
        // How far from its target the node will be after this step. If the limit is 3 in the
        // example, the lag becomes 7 and the node stops 3 short.
        qmVector stretch = spring.m_xLag - distance;
        float limit = spring.m_fStretchLimit * restLength;
        if (step == steps && qmVectorLength(stretch) > limit) {
            spring.m_xLag = distance + qmVectorSetLength(stretch, limit);
        }
        spring.m_xPosition += spring.m_xLag;
        spring.m_xLag *= 1 - spring.m_fDamping;
    }
    return spring.m_xPosition;
}

// The turn that takes one direction to another.
static qmMatrix TurnBetween(const qmVector& from, const qmVector& to) {
    qmVector axis = qmVectorNormalise(qmCross(from, to));
    axis.w = qmAngleBetween(from, to);
    return qmQuatToMatrixTransposed(qmQuatFromAxisAngle(axis));
}

// A node that its parent holds alone takes the parent along, so that what hangs between them bends and doesn't tear.
static void UpdateSpring(qaActorInstance& instance, qaNodeInstance& node) {
    qmVector held = qaGetNodeLocalPosition(node);
    // The spring swings in the world, so that the actor's own movement sets it going; the result
    // is taken back to the actor's space.
    qmVector target = qmMatrixTransformPoint(instance.m_xWorldMatrix, held);
    qmVector swung = Swing(node.m_xSpring, target, qmVectorLength(node.m_xPosition), instance.m_fTicks);
    swung = qmMatrixTransformPoint(qmMatrixInverse(instance.m_xWorldMatrix), swung);

    qaNodeInstance* parent = node.m_pxParent;
    if (parent && parent->m_pxFirstChild == &node && !node.m_pxNextSibling) {
        qmVector joint = qaGetNodeLocalPosition(*parent);
        qmMatrix turn = TurnBetween(held - joint, swung - joint);
        for (qaNodeInstance* turned : {parent, &node}) {
            // The product also swings the position about the actor's origin, so the old one is put
            // back.
            turned->m_xMatrix = qmMatrixSetPosition(turned->m_xMatrix * turn, qaGetNodeLocalPosition(*turned));
        }
        // The parent's bone was written before its matrix was turned.
        UpdateBone(instance, *parent);
    }
    node.m_xMatrix = qmMatrixSetPosition(node.m_xMatrix, swung);
    node.m_xUnscaledMatrix = node.m_xMatrix;
}

// ---- Nodes

// The movement of the root is the actor's, so its children stand as if it had none.
static void UpdateNode(qaActorInstance& instance, qaNodeInstance& node) {
    const qaNodeInstance* parent = node.m_pxParent == instance.m_pxMotionNode ? nullptr : node.m_pxParent;
    qmMatrix matrix = qmQuatToMatrix(node.m_xOrientation);
    qmVector position = node.m_xPosition;
    if (node.m_xPreMatrix) {
        matrix = *node.m_xPreMatrix * matrix;
        position += node.m_xPreMatrix->Row(3);
    }
    if (parent && !instance.m_bOrientationOnly) {
        const qmVector& scale = parent->m_xScale;
        // A parent's scale moves its child but doesn't size it: an offset of 3 under a scale of 2
        // becomes 6. For this reason children build on the unscaled matrix.
        position = {position.x * scale.x, position.y * scale.y, position.z * scale.z};
    }
    matrix.SetRow(3, {position.x, position.y, position.z, 1});
    if (parent) matrix = matrix * parent->m_xUnscaledMatrix;
    node.m_xMatrix = instance.m_bOrientationOnly ? matrix : qmMatrixPreScale(matrix, node.m_xScale);
    node.m_xUnscaledMatrix = matrix;
    if (node.m_iFlags & qaSpringy && instance.m_bOrientationOnly) UpdateSpring(instance, node);
    UpdateBone(instance, node);
}

void qaUpdateNodeMatrices(qaActorInstance& instance) {
    qaForgetPosedMeshes(instance);
    for (qaNodeInstance& node : instance.m_axNodes) {
        // A node that is left out keeps its last matrices, and its children go on using them.
        if (!(node.m_iFlags & qaNoPrep) || instance.m_bUpdateAllNodes) UpdateNode(instance, node);
    }
}
