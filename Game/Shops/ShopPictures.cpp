/*
 * Asks for each picture once, by the name of its icon, and keeps the packages needed for them.
 * Only the packages are waited for, so Find returns the substitute for a picture that isn't
 * loaded.
 */
#include "Game/Shops/ShopPictures.h"

#include <ranges>

void CShopPictures::Request(const CPartLook& look) {
    if (!look.m_xIcon) return;
    Need(look.m_pxIconSector);
    Ref<CVTextureResource>& picture = m_apxPictures[look.m_xIcon];
    if (picture) return;
    picture = CVResourceManager::Get().Request(MakeRef<CVTextureResource>(CVAnyPackage, look.m_xIcon), &m_xOwner, true);
}

bool CShopPictures::HaveArrived() const {
    return std::ranges::all_of(m_axSectors | std::views::values, &CNeededSector::HasArrived);
}

Ref<CVTextureResource> CShopPictures::Find(const CPartLook& look, const Ref<CVTextureResource>& other) const {
    auto place = m_apxPictures.find(look.m_xIcon);
    return place != m_apxPictures.end() && place->second->IsLoaded() ? place->second : other;
}
