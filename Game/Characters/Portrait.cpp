/*
 * Draws a girl's face into a picture that the loading screen hands out. CTakePortrait goes on only
 * if she can be drawn and the screen gives a picture; then it aims at her face, draws her with her
 * worn parts, and sets the eye, clip planes and field of view back to what they were.
 */
#include "Game/Characters/Portrait.h"

#include "Game/Characters/Character.h"
#include "Game/Characters/CharacterPart.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Face.h"
#include "Quessa/Display/Camera.h"

// Level with her face, whichever way she looks.
static void LookAtFace(const CCharacter& girl) {
    constexpr float Away = 150, Angle = 0.3f;
    const CVTransform& place = *girl.m_pxWorldTransform;
    const qmVector face = qmMatrixTransformPoint(place.GetMatrix(), CFindFace(girl));
    qdSetProjectionMode(qdProjection::Perspective);
    qdSetClipPlanes(10, 1000);
    qdSetFieldOfView(Angle, Angle);
    // The eye stands 150 in front of the face, along the direction she looks.
    qdSetViewLookAt(face + qmQuatNegAxisZ(place.m_xRotation) * Away, face, 0);
}

static void Draw(CCharacter& girl) {
    // The passes are the outer loop, so the first pass of her and all her parts is done before the
    // second of any.
    for (int pass : {1, 2}) {
        girl.Render(pass, nullptr);
        for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
            if (CCharacterPart* part = girl.GetPartNode(slot)) part->Render(pass, nullptr);
        }
    }
}

void CTakePortrait(CCharacter& girl) {
    constexpr qColour Wall{150, 220, 215, 255};
    const bool isSeen =
        girl.Has(CVNodeVisible) && girl.IsDressed() && girl.GetActor() && girl.GetActor()->GetInstance();
    CLoadingScreen* screen = isSeen ? CLoadingScreen::Find() : nullptr;
    qdRenderTexture* picture = screen ? screen->AskForPortrait(girl.GetGirl()) : nullptr;
    if (!picture) return;
    // Must be read before LookAtFace changes it.
    const qdView before = qdGetView();
    qdSetRenderTarget(picture, Wall, qdTargetClearColour | qdTargetClearDepth);
    LookAtFace(girl);
    Draw(girl);
    qdSetRenderTarget(nullptr, {0, 0, 0, 127}, qdTargetClearDepth);
    qdSetClipPlanes(before.m_fNear, before.m_fFar);
    qdSetFieldOfView(before.m_fFieldOfViewX, before.m_fFieldOfViewY);
    qdSetViewPosition(before.m_xEye);
    qdSetViewRotation(before.m_xViewRotation);
}
