// Pictures of parts, of where they are worn and of lines of clothes, from when a shop opens until it closes.
#pragma once

#include <unordered_map>
#include <vector>

#include "Game/Characters/PartTable.h"
#include "Game/Progress/Pictures.h"

class CShopPictures {
public:
    explicit CShopPictures(CVMode& owner) : m_xOwner(owner) {}
    ~CShopPictures();
    CShopPictures(const CShopPictures&) = delete;

    void Request(const CPartLook& look);
    void Need(CVSector* sector);  // its package has pictures or names: it stays in memory meanwhile
    bool HaveArrived() const;     // true also when some cannot be loaded

    // "other", when that look has no picture.
    Ref<CVTextureResource> Find(const CPartLook& look, const Ref<CVTextureResource>& other) const;

    // A shirt that a girl has made, in its colour and with its print. Null: it has no picture.
    qdTexture* FindPrinted(const CPart& part, const CPictures::Shirt& shirt);

private:
    CVMode& m_xOwner;
    std::unordered_map<Name, Ref<CVTextureResource>> m_apxPictures;
    std::unordered_map<int, std::unique_ptr<qdTexture>> m_apxPrinted;  // by part
    std::vector<ECSectorRef> m_axSectors,
        m_axStreamed;  // all that are needed; those that are in memory only for this shop
};
