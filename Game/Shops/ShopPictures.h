// Pictures of parts, of where they are worn and of lines of clothes, from when a shop opens until it closes.
#pragma once

#include <unordered_map>
#include <vector>

#include "Game/Characters/PartTable.h"

class CShopPictures {
public:
    explicit CShopPictures(CVMode& owner) : m_xOwner(owner) {}
    ~CShopPictures();
    CShopPictures(const CShopPictures&) = delete;

    void Request(const CPartLook& look);
    void Need(CVSector* sector);  // whose package has some of them, or their names
    bool HaveArrived() const;     // or never will

    // The second one where there is none.
    Ref<CVTextureResource> Find(const CPartLook& look, const Ref<CVTextureResource>& other) const;

private:
    CVMode& m_xOwner;
    std::unordered_map<Name, Ref<CVTextureResource>> m_apxPictures;
    std::vector<ECSectorRef> m_axSectors, m_axStreamed;  // the second ones only for these pictures
};
