#include "Game/Shops/ShopPictures.h"

#include "Game/World/Arrival.h"
#include "Quessa/Display/Textures/Texels.h"
#include "Veltra/World/Sector.h"

CShopPictures::~CShopPictures() {
    for (const ECSectorRef& sector : m_axStreamed) {
        if (sector) sector->SetStreamedIn(false);
    }
}

void CShopPictures::Need(CVSector* sector) {
    if (!sector || std::ranges::find(m_axSectors, sector, &ECSectorRef::Get) != m_axSectors.end()) return;
    m_axSectors.emplace_back().Set(sector);
    if (sector->m_bStreamedIn) return;
    sector->SetStreamedIn(true);
    m_axStreamed.push_back(m_axSectors.back());
}

void CShopPictures::Request(const CPartLook& look) {
    if (!look.m_xIcon) return;
    Need(look.m_pxIconSector);
    Ref<CVTextureResource>& picture = m_apxPictures[look.m_xIcon];
    if (picture) return;
    picture = CVResourceManager::Get().Request(MakeRef<CVTextureResource>(CVAnyPackage, look.m_xIcon), &m_xOwner, true);
}

bool CShopPictures::HaveArrived() const {
    return std::ranges::all_of(m_axSectors,
                               [](const ECSectorRef& sector) { return !sector || CHasArrived(*sector.Get()); });
}

Ref<CVTextureResource> CShopPictures::Find(const CPartLook& look, const Ref<CVTextureResource>& other) const {
    auto place = m_apxPictures.find(look.m_xIcon);
    return place != m_apxPictures.end() && place->second->IsLoaded() ? place->second : other;
}

static qColour Dye(const qColour& white, const qColour& colour) {
    auto mix = [](int a, int b) { return uint8_t(a * b / 255); };
    return {mix(white.r, colour.r), mix(white.g, colour.g), mix(white.b, colour.b), white.a};
}

qdTexture* CShopPictures::FindPrinted(const CPart& part, const CPictures::Shirt& shirt) {
    std::unique_ptr<qdTexture>& picture = m_apxPrinted[part.m_iId];
    const Ref<CVTextureResource> white = Find(part.m_xLook, nullptr);
    if (picture || !white) return picture.get();
    const qdTexels cloth(*white->Get()), print(*shirt.m_pxPicture);
    picture = qdCreateTexture(cloth.Width(), cloth.Height(), qdTextureFormat::RGBA8);
    qdTexels texels(*picture);
    constexpr float Left = 0.34f, Top = 0.36f, Side = 0.32f;  // of the print, on the chest
    for (int y = 0; y < texels.Height(); ++y) {
        for (int x = 0; x < texels.Width(); ++x) {
            const float u = (float(x) / float(texels.Width()) - Left) / Side;
            const float v = (float(y) / float(texels.Height()) - Top) / Side;
            const bool isPrint = u >= 0 && u < 1 && v >= 0 && v < 1;
            texels.Store(x, y,
                         isPrint ? print.Load(int(u * float(print.Width())), int(v * float(print.Height())))
                                 : Dye(cloth.Load(x, y), shirt.m_xColour));
        }
    }
    return picture.get();
}
