// The phone's cover: a picture in a sector of the phone's own world, which is there as long as the phone wears it.
#pragma once

#include <string_view>
#include <vector>

#include "Game/Phone/PhonePageRecords.h"
#include "Veltra/Resources/TextureResource.h"

class CVMode_World;

class CPhoneCover {
public:
    explicit CPhoneCover(CVMode_World& phone) : m_xPhone(phone) {}
    ~CPhoneCover() { Drop(m_xNext), Drop(m_xWorn); }
    CPhoneCover(const CPhoneCover&) = delete;

    // Those of the disc, and those that the player owns.
    std::vector<const CECPDASkinListDTHeader*> GetOwned() const;

    void SetFacia(int cover);  // as soon as it has arrived. One that can't come leaves the old one
    bool IsChanging() const { return m_xNext.m_pxPicture.Get(); }
    void Update();
    int GetWorn() const { return m_xWorn.m_iCover; }
    qdTexture* GetPicture() const { return m_xWorn.m_pxPicture ? m_xWorn.m_pxPicture->Get() : nullptr; }

private:
    struct Cover {
        int m_iCover = -1;
        ECSectorRef m_xSector;
        Ref<CVTextureResource> m_pxPicture;
    };
    void Drop(Cover& cover);

    CVMode_World& m_xPhone;
    Cover m_xWorn, m_xNext;
};
