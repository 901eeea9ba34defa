// Pictures of parts, of where they are worn and of lines of clothes, from when a shop opens until it closes.
#pragma once

#include <unordered_map>
#include <vector>

#include "Game/Characters/PartTable.h"
#include "Game/World/Arrival.h"

class CShopPictures {
public:
    explicit CShopPictures(CVMode& owner) : m_xOwner(owner) {}
    CShopPictures(const CShopPictures&) = delete;

    void Request(const CPartLook& look);
    void Need(CVSector* sector);  // its package has pictures or names: it stays in memory meanwhile
    bool HaveArrived() const;     // true also when some cannot be loaded

    // "other", when that look has no picture.
    Ref<CVTextureResource> Find(const CPartLook& look, const Ref<CVTextureResource>& other) const;

private:
    CVMode& m_xOwner;
    std::unordered_map<Name, Ref<CVTextureResource>> m_apxPictures;
    std::vector<CNeededSector> m_axSectors;
};
