/*
 * Draws what girls wear with changed pictures. While the inherited pass runs, a CPictureChange
 * stands in for the part's own picture: either another texture is bound, or the same one with a
 * repainted copy of its palette. Derived classes choose between these through GetOtherPicture and
 * Paint; the torso wraps one more change around the pass, for its print.
 */
#include "Game/Characters/CharacterPart.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/PictureChange.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Display/Textures/Texels.h"

namespace {

constexpr qColour KeyColour{239, 0, 239};  // stands for skin
constexpr qColour Skins[CGirlCount] = {{252, 190, 163}, {247, 214, 189}, {137, 82, 54}, {229, 151, 103}};

// Compares packed colours and changes just the first entry that matches. A palette without that
// colour stays as it is.
void Replace(std::span<uint16_t> palette, qdTextureFormat format, qColour from, qColour to) {
    from.a = to.a = 255;
    auto place = std::ranges::find(palette, qdPackColour(format, from));
    if (place != palette.end()) *place = qdPackColour(format, to);
}

}  // namespace

Name CCharacterPart::GetBone() const {
    const auto* settings = GetEntityClass<CECCharacterPart>();
    return settings ? settings->m_iBone : Name();
}

void CCharacterPart::OnBodyMade() {
    CWornPart::OnBodyMade();
    const auto* settings = GetEntityClass<CECCharacterPart>();
    if (GetSystem() && settings && settings->m_bSwings) qcSetSystemActorTurn(*GetSystem(), {0.6f, 0.3f, 0.6f});
}

// ---- Her skin

void CCharacterPart::Paint(std::span<uint16_t> palette, qdTextureFormat format) const {
    if (m_eGirl != CGirl::None) Replace(palette, format, KeyColour, Skins[size_t(m_eGirl)]);
}

void CCharacterPart::RenderPass(CVPass pass, const CVPortalView* view) {
    const auto* settings = GetEntityClass<CECCharacterPart>();
    qdTexture* picture = settings && settings->m_pxPartTexture ? settings->m_pxPartTexture->Get() : nullptr;
    CPictureChange change(picture, [this](qdTexture& bound, int stage) {
        // Another picture is shown as it is: its palette isn't painted, so no skin is put in.
        if (qdTexture* other = GetOtherPicture()) {
            qdSetTexture(stage, other);
            return;
        }
        // A copy is painted, since girls may share the texture: in a palette already painted for
        // one of them, the next would no longer find the key colour.
        std::vector<uint16_t> palette = bound.m_aiPalette;
        Paint(palette, bound.m_eFormat);
        qdSetTexture(stage, &bound);
        qdSetStagePalette(stage, palette);
    });
    CWornPart::RenderPass(pass, view);
}

// ---- What the player made

const qdTexture* CHeadCharacterPart::GetOwnFace() const {
    const auto* settings = GetEntityClass<CECCharacterPart>();
    return settings && settings->m_pxPartTexture ? settings->m_pxPartTexture->Get() : nullptr;
}

qdTexture* CHeadCharacterPart::GetOtherPicture() const {
    // The face being painted goes before the kept one, so that the work shows at once.
    if (m_pxPainted) return m_pxPainted;
    const auto* pictures = CPictures::Find();
    return pictures ? pictures->GetDesignedFace(m_eGirl) : nullptr;
}

const CPictures::Shirt* CFindShirt(CGirl designer, int kind) {
    const auto* pictures = CPictures::Find();
    if (!pictures || size_t(designer) >= CGirlCount) return nullptr;
    const CPictures::Shirt& shirt = pictures->GetTShirtTransfer(size_t(designer));
    // A shirt of style 1 is found for kind 1 and for 3, but not for 2. Without a picture there is
    // none.
    return shirt.m_pxPicture && (kind == 3 || kind == shirt.m_iStyle) ? &shirt : nullptr;
}

CGirl CTorsoCharacterPart::GetDesigner() const {
    const auto* settings = GetEntityClass<CECTorsoCharacterPart>();
    // A designer in the settings counts for nothing unless a print is named too.
    return settings && settings->m_pxPrint.m_iName ? CGirl(settings->m_iDesigner) : CGirl::None;
}

void CTorsoCharacterPart::Paint(std::span<uint16_t> palette, qdTextureFormat format) const {
    CCharacterPart::Paint(palette, format);
    const CPictures::Shirt* shirt = CFindShirt(GetDesigner());
    // The settings need no test here: without them there is no designer, and so no shirt.
    if (shirt) Replace(palette, format, GetEntityClass<CECTorsoCharacterPart>()->m_xShirtColour, shirt->m_xColour);
}

void CTorsoCharacterPart::RenderPass(CVPass pass, const CVPortalView* view) {
    const CPictures::Shirt* shirt = CFindShirt(GetDesigner());
    const auto* settings = GetEntityClass<CECTorsoCharacterPart>();
    // The print is a texture apart from the part's own, so this change and the one in the
    // inherited RenderPass hold side by side. Without a shirt the picture is null, as the lambda
    // couldn't do without one.
    CPictureChange change(shirt && settings->m_pxPrint ? settings->m_pxPrint->Get() : nullptr,
                          [shirt](qdTexture&, int stage) { qdSetTexture(stage, shirt->m_pxPicture.get()); });
    CCharacterPart::RenderPass(pass, view);
}
