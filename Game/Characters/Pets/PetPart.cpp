/*
 * Draws a pet's body with the coat of its breed. At each pass the body asks the part manager for
 * that coat, which comes from the template of a coat part, and binds its pictures in place of its
 * own while the usual rendering runs.
 */
#include "Game/Characters/Pets/PetPart.h"

#include "Game/Characters/Pets/PetPartManager.h"
#include "Game/Characters/PictureChange.h"

static qdTexture* GetPicture(const ECTextureRef& reference) {
    return reference ? reference->Get() : nullptr;
}

Name CPetPart::GetBone() const {
    const auto* settings = GetEntityClass<CECPetPart>();
    return settings ? settings->m_iBone : Name();
}

// Bodies borrow its pictures, so its template has them too.
void CSkinPetPart::Activate() {
    CSimulationObject::Activate();
}

CSkinPetPart::Coat CSkinPetPart::GetTextures(bool underShirt) const {
    const auto* settings = GetEntityClass<CECSkinPetPart>();
    if (!settings) return {};
    const auto& pictures = underShirt ? settings->m_apxCoatUnderShirt : settings->m_apxCoat;
    return {GetPicture(pictures[0]), GetPicture(pictures[1])};
}

void CBodyPetPart::RenderPass(CVPass pass, const CVPortalView* view) {
    const auto* settings = GetEntityClass<CECBodyPetPart>();
    const auto* table = CPetPartManager::Find();
    CSkinPetPart::Coat coat = settings && table ? table->FindLinkedTextures(m_iBreed) : CSkinPetPart::Coat();
    // Without settings or a table the coat is empty, so the first test also keeps null settings
    // from being read.
    if (!coat[0] || !GetPicture(settings->m_apxCoat[0])) return CPetPart::RenderPass(pass, view);
    auto show = [](qdTexture* picture) { return [picture](qdTexture&, int stage) { qdSetTexture(stage, picture); }; };
    // Both changes must live until the pass is drawn, as their destructors take the callbacks off
    // again.
    CPictureChange first(GetPicture(settings->m_apxCoat[0]), show(coat[0]));
    CPictureChange second(GetPicture(settings->m_apxCoat[1]), show(coat[1] ? coat[1] : coat[0]));
    CPetPart::RenderPass(pass, view);
}
