#include "Game/Shops/ShopPictures.h"

#include "Game/World/Arrival.h"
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
