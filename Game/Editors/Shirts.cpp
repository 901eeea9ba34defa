/*
 * Turns a poster design into the picture on one of the shirts and dresses girls in the result.
 * Shirt and style together give an outfit part; CMakeShirt stores the picture, then moves wearers
 * of another cut to the new part, while CWearShirt dresses the played girl directly.
 */
#include "Game/Editors/Shirts.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Editors/PosterGenerator.h"
#include "Game/Progress/Progress.h"

constexpr int FirstParts[] = {19, 1089, 1093};  // of the three cuts

static int GetPart(int shirt, int style) {
    // A style outside 0 to 2 counts as the first cut. Shirt 2 is part 1089 + 2 = 1091 in style 1,
    // but 19 + 2 = 21 in style 7.
    return FirstParts[style >= 0 && style < int(std::size(FirstParts)) ? style : 0] + shirt;
}

static void PutOn(CGirl girl, int part) {
    if (CProgress::Find()) CProgress::Get().SetOutfitPart(girl, CWearTorso, part);
    if (CHubPlayer* body = CFindGirl(girl)) body->SetOutfitSlot(CWearTorso, part);
}

bool CMakeShirt(CPosterGenerator& design, int shirt) {
    constexpr int Size = 64;
    if (shirt < 0 || shirt >= CGirlCount || !CPictures::Find()) return false;
    auto print = qdCreateTexture(Size, Size, qdTextureFormat::RGBA8);
    design.m_xImage.Compose(*print, design.GetBackgroundColour());
    CPictures::Get().SetTShirtTransfer(size_t(shirt), *print, design.GetBackgroundColour(), design.GetStyle());
    const int part = GetPart(shirt, design.GetStyle());
    for (int girl = 0; girl < CGirlCount && CProgress::Find(); ++girl) {
        int worn = CProgress::Get().GetOutfitPart(CGirl(girl), CWearTorso);
        bool wearsIt = worn == GetPart(shirt, 0) || worn == GetPart(shirt, 1) || worn == GetPart(shirt, 2);
        if (wearsIt && worn != part) PutOn(CGirl(girl), part);
    }
    return true;
}

void CWearShirt(int shirt, int style) {
    if (CProgress::Find()) PutOn(CProgress::Get().m_ePlayed, GetPart(shirt, style));
}
