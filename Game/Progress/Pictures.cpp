#include "Game/Progress/Pictures.h"

#include "Game/Progress/ConvertTexture.h"
#include "Game/Progress/Progress.h"

using Picture = std::unique_ptr<qdTexture>;

static Picture MakeFace() {
    return qdCreateTexture(128, 128, qdTextureFormat::RGB5A3);
}
static Picture MakeShirt() {
    return qdCreateTexture(64, 64, qdTextureFormat::RGB5A3);
}
static Picture MakePhoto() {  // as it is saved; posters are as large
    return qdCreateTexture(128, 128, qdTextureFormat::Compressed);
}

// ---- Saving: a byte says whether there is a picture.

static void Write(ByteWriter& block, const Picture& picture) {
    block.Write(uint8_t(picture != nullptr));
    if (picture) CSerialiseTexture(block, *picture);
}

// Photos are kept as they were taken, and saved much smaller.
static void WritePhoto(ByteWriter& block, const Picture& photo) {
    const Picture saved = photo ? MakePhoto() : nullptr;
    if (saved) CConvertTexture(*saved, *photo);
    Write(block, saved);
}

static Picture Read(ByteReader& block, Picture (*make)()) {
    if (!block.Read<uint8_t>()) return nullptr;
    Picture picture = make();
    CDeserialiseTexture(block, *picture);
    return picture;
}

CPictures::CPictures() {
    CStateStore& store = CStateStore::Get();
    m_apxKept = {
        store.RegisterProvider(
            {"__gamedata_faces__", 4},
            [this](ByteWriter& block) {
                for (const Picture& face : m_apxFaces) Write(block, face);
            },
            [this](ByteReader* block) {
                for (Picture& face : m_apxFaces) face = block ? Read(*block, MakeFace) : nullptr;
            }),
        store.RegisterProvider(
            {"__gamedata_photos__", 7},
            [this](ByteWriter& block) {
                for (const Photo& photo : m_axPhotos) {
                    WritePhoto(block, photo.m_pxPicture);
                    block.Write(photo.m_fScore);
                    block.Write(uint8_t(photo.m_bLocked));
                }
            },
            [this](ByteReader* block) {
                for (Photo& photo : m_axPhotos) {
                    photo = {};
                    if (!block) continue;
                    photo.m_pxPicture = Read(*block, MakePhoto);
                    photo.m_fScore = block->Read<float>();
                    photo.m_bLocked = block->Read<uint8_t>();
                }
            }),
        store.RegisterProvider(
            {"__gamedata_transfers__", 5},
            [this](ByteWriter& block) {
                for (const Shirt& shirt : m_axShirts) {
                    Write(block, shirt.m_pxPicture);
                    for (uint8_t part : {shirt.m_xColour.r, shirt.m_xColour.g, shirt.m_xColour.b}) block.Write(part);
                    block.Write(uint8_t(shirt.m_iStyle));
                }
            },
            [this](ByteReader* block) {
                for (Shirt& shirt : m_axShirts) {
                    shirt = {};
                    if (!block) continue;
                    shirt.m_pxPicture = Read(*block, MakeShirt);
                    for (uint8_t* part : {&shirt.m_xColour.r, &shirt.m_xColour.g, &shirt.m_xColour.b})
                        *part = block->Read<uint8_t>();
                    shirt.m_iStyle = block->Read<uint8_t>();
                }
            }),
        store.RegisterProvider(
            {"__gamedata_poster__", 9}, [this](ByteWriter& block) { Write(block, m_pxPoster); },
            [this](ByteReader* block) { m_pxPoster = block ? Read(*block, MakePhoto) : nullptr; }),
    };
}

// ---- Changing them. An editor may hand back the very texture that it got.

static bool Set(Picture& place, const qdTexture& picture, Picture (*make)()) {
    if (place.get() == &picture) return true;
    if (place) return CConvertTexture(*place, picture);
    Picture copy = make();
    if (!CConvertTexture(*copy, picture)) return false;
    place = std::move(copy);
    return true;
}

Picture& CPictures::FindFace(CGirl girl) {
    return CWaitsForShow(girl) ? m_pxShowFace : m_apxFaces[size_t(girl)];
}

qdTexture* CPictures::GetDesignedFace(CGirl girl) const {
    return size_t(girl) < CGirlCount ? const_cast<CPictures*>(this)->FindFace(girl).get() : nullptr;
}

bool CPictures::SetDesignedFace(CGirl girl, const qdTexture& picture) {
    return girl != CGirl::None && Set(FindFace(girl), picture, MakeFace);
}

void CPictures::ClearFace(CGirl girl) {
    if (girl != CGirl::None) FindFace(girl) = nullptr;
}

bool CPictures::SetTShirtTransfer(size_t slot, const qdTexture& picture, const qColour& colour, int style) {
    Shirt& shirt = m_axShirts[slot];
    if (!Set(shirt.m_pxPicture, picture, MakeShirt)) return false;
    shirt.m_xColour = colour;
    shirt.m_iStyle = style;
    return true;
}

bool CPictures::SetPoster(const qdTexture& picture) {
    return Set(m_pxPoster, picture, MakePhoto);
}

bool CPictures::StorePhoto(size_t slot, const qdTexture& picture) {
    if (m_axPhotos[slot].m_bLocked) return false;
    Picture copy = qdCreateTexture(picture.m_iWidth, picture.m_iHeight, picture.m_eFormat);
    CConvertTexture(*copy, picture);
    m_axPhotos[slot].m_pxPicture = std::move(copy);
    return true;
}

void CPictures::SetPhotoScore(size_t slot, float score) {
    if (!m_axPhotos[slot].m_bLocked) m_axPhotos[slot].m_fScore = score;
}
