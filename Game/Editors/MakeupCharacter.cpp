/*
 * Finds the played girl in a world, takes off her glasses, and hands her head the picture to show
 * and her actor the movement to play.
 */
#include "Game/Editors/MakeupCharacter.h"

#include "Game/Editors/MakeupRecords.h"
#include "Veltra/Resources/AnimatedActorResource.h"

CMakeupCharacter* CMakeupCharacter::Choose(CVMode_World& world) {
    auto* girl = dynamic_cast<CMakeupCharacter*>(CChoosePlayedGirl(world, CECMakeupCharacter::Info));
    if (girl) girl->SetOutfitSlot(CWearGlasses, CNoPart);
    return girl;
}

// Where there is no face to paint, nobody else chooses her.
void CMakeupCharacter::Update() {
    CCharacter::Update();
    // The exchange lets this happen at the first update only. Where there is a face to paint,
    // CMakeupFace chooses her and makes her breathe.
    if (std::exchange(m_bBegun, true) || GetWorld().GetNodesOfClass(CECMakeupFace::Info).GetFirst()) return;
    if (const CMakeupCharacter* girl = Choose(GetWorld())) girl->Breathe("seg_makeup_neutralbreathe");
}

void CMakeupCharacter::ShowFace(qdTexture* painted) const {
    if (CHeadCharacterPart* head = GetHead()) head->m_pxPainted = painted;
}

void CMakeupCharacter::Breathe(Name movement) const {
    auto* mover = dynamic_cast<CVChannelActorResource*>(GetActor());
    if (mover) mover->PlayAnimation(movement, {.m_eTurns = CVAnimTurns::Loop, .m_fBlend = 0.05f});
}
