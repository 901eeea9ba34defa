// Pictures of parts, of where they are worn and of lines of clothes, from when a shop opens until it closes.
#pragma once

#include <unordered_map>

#include "Game/Characters/PartTable.h"
#include "Game/World/Arrival.h"

class CShopPictures {
public:
    explicit CShopPictures(CVMode& owner) : m_xOwner(owner) {}
    CShopPictures(const CShopPictures&) = delete;

    void Request(const CPartLook& look);
    // Its package has pictures or names: it stays in memory meanwhile.
    void Need(CVSector* sector /*or none*/) { m_axSectors.try_emplace(sector, sector); }
    bool HaveArrived() const;  // true also when some cannot be loaded

    // "other", when that look has no picture.
    Ref<CVTextureResource> Find(const CPartLook& look, const Ref<CVTextureResource>& other) const;

private:
    CVMode& m_xOwner;
    std::unordered_map<Name, Ref<CVTextureResource>> m_apxPictures;
    std::unordered_map<CVSector*, CNeededSector> m_axSectors;
};
