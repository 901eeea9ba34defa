/*
 * Keeps the pictures that the player made and carries them through four records of the save. The
 * constructor registers a write and a restore method for each record; these go through WriteSlot
 * and ReadSlot, which must agree byte for byte. A restore method that gets no block empties its
 * pictures. Changes from outside go through Set, which copies the given picture into a texture of
 * this class, so that the caller keeps his own.
 */
#include "Game/Progress/Pictures.h"

#include "Game/Progress/ConvertTexture.h"
#include "Game/Progress/Progress.h"
#include "Game/Save/SaveGame.h"

using Picture = std::unique_ptr<qdTexture>;

// At 16 bits a pixel, 128 by 128 pixels take 32768 bytes, so faces need FaceRoom where the other
// pictures manage with Room.
static Picture MakeFace() {
    return qdCreateTexture(128, 128, qdTextureFormat::RGB5A3);
}
static Picture MakeShirt() {
    return qdCreateTexture(64, 64, qdTextureFormat::RGB5A3);
}
static Picture MakePhoto() {  // posters are as large
    return qdCreateTexture(128, 128, qdTextureFormat::Compressed);
}

// ---- Saving: the size of a picture and then the picture, or 0 and room for one.

constexpr size_t Room = 8212, FaceRoom = 32788;

// An empty slot is as strict in its length as a filled one: an empty shirt takes 4 bytes for the 0
// and 8212 of room, and its colour follows at byte 8216. ReadSlot has to be called with the same
// room.
static void WriteSlot(ByteWriter& block, const Picture& picture, size_t room = Room) {
    ByteWriter bytes;
    if (picture) CSerialiseTexture(bytes, *picture);
    block.Write(bytes.Position());
    block.WriteBytes(bytes.Bytes());
    if (!picture) block.Fill(room);
}

static Picture ReadSlot(ByteReader& block, Picture (*make)(), size_t room = Room) {
    const auto size = block.Read<uint32_t>();
    // The picture's bytes are cut out first, so the block goes on at the right place however many
    // of them the texture takes.
    ByteReader bytes(block.ReadBytes(size > 0 ? size : room));
    Picture picture = size > 0 ? make() : nullptr;
    // When the bytes don't suit the texture, only this slot becomes empty; the rest of the block
    // is still read.
    return picture && CDeserialiseTexture(bytes, *picture) ? std::move(picture) : nullptr;
}

void CPictures::WriteFacesBlock(ByteWriter& block) const {
    for (const Picture& face : m_apxFaces) WriteSlot(block, face, FaceRoom);
}
void CPictures::RestoreFacesBlock(ByteReader* block) {
    for (Picture& face : m_apxFaces) face = block ? ReadSlot(*block, MakeFace, FaceRoom) : nullptr;
}

void CPictures::WritePhotosBlock(ByteWriter& block) const {
    for (const Photo& photo : m_axPhotos) {
        WriteSlot(block, photo.m_pxPicture);
        block.Write(photo.m_fScore);
        block.Write(uint32_t(photo.m_bLocked));
    }
}
void CPictures::RestorePhotosBlock(ByteReader* block) {
    // Everything is emptied before reading, so no photo of the game before remains when there is
    // no block.
    m_axPhotos = {};
    for (Photo& photo : m_axPhotos) {
        if (!block) return;
        photo.m_pxPicture = ReadSlot(*block, MakePhoto);
        photo.m_fScore = block->Read<float>();
        photo.m_bLocked = block->Read<uint32_t>();
    }
}

void CPictures::WriteTransfersBlock(ByteWriter& block) const {
    for (const Shirt& shirt : m_axShirts) {
        WriteSlot(block, shirt.m_pxPicture);
        for (uint8_t part : {shirt.m_xColour.r, shirt.m_xColour.g, shirt.m_xColour.b}) block.Write(part);
        // One byte holds the style, so only 0 to 255 come back unchanged.
        block.Write(uint8_t(shirt.m_iStyle));
    }
}
void CPictures::RestoreTransfersBlock(ByteReader* block) {
    m_axShirts = {};
    for (Shirt& shirt : m_axShirts) {
        if (!block) return;
        shirt.m_pxPicture = ReadSlot(*block, MakeShirt);
        for (uint8_t* part : {&shirt.m_xColour.r, &shirt.m_xColour.g, &shirt.m_xColour.b})
            *part = block->Read<uint8_t>();
        shirt.m_iStyle = block->Read<uint8_t>();
    }
}

void CPictures::WritePosterBlock(ByteWriter& block) const {
    WriteSlot(block, m_pxPoster);
}
void CPictures::RestorePosterBlock(ByteReader* block) {
    m_pxPoster = block ? ReadSlot(*block, MakePhoto) : nullptr;
}

// Registering restores at once, so the pictures must already be constructed when m_apxKept is. The
// number beside each name is the version of the layout: a record with another one isn't read, so
// it has to change with the layout.
CPictures::CPictures()
    : m_apxKept{CRegisterProvider(*this, {CPictureRecords::Faces, 4}, &CPictures::WriteFacesBlock,
                                  &CPictures::RestoreFacesBlock),
                CRegisterProvider(*this, {CPictureRecords::Photos, 7}, &CPictures::WritePhotosBlock,
                                  &CPictures::RestorePhotosBlock),
                CRegisterProvider(*this, {CPictureRecords::Transfers, 5}, &CPictures::WriteTransfersBlock,
                                  &CPictures::RestoreTransfersBlock),
                CRegisterProvider(*this, {CPictureRecords::Poster, 9}, &CPictures::WritePosterBlock,
                                  &CPictures::RestorePosterBlock)} {}

// ---- Changing them. An editor may hand back the very texture that it got.

static bool Set(Picture& place, const qdTexture& picture, Picture (*make)()) {
    // The editor has drawn into our own texture, so there is nothing to copy.
    if (place.get() == &picture) return true;
    // Overwriting in place keeps pointers valid that GetDesignedFace gave out.
    if (place) return CConvertTexture(*place, picture);
    // A new texture gets into the slot only after the conversion worked; otherwise the slot stays
    // empty.
    Picture copy = make();
    if (!CConvertTexture(*copy, picture)) return false;
    place = std::move(copy);
    return true;
}

Picture* CPictures::FindFace(CGirl girl) {
    if (girl == CGirl::None && CProgress::Find()) girl = CProgress::Get().m_ePlayed;
    // The cast makes a negative number huge, so this one test refuses both ends.
    if (size_t(girl) >= CGirlCount) return nullptr;
    // While the girl waits for the show, reading, setting and clearing all go to a separate face,
    // which none of the blocks above saves.
    return CWaitsForShow(girl) ? &m_pxShowFace : &m_apxFaces[size_t(girl)];
}

qdTexture* CPictures::GetDesignedFace(CGirl girl) const {
    const Picture* face = const_cast<CPictures*>(this)->FindFace(girl);
    return face ? face->get() : nullptr;
}

bool CPictures::SetDesignedFace(CGirl girl, const qdTexture& picture) {
    Picture* face = FindFace(girl);
    return face && Set(*face, picture, MakeFace);
}

void CPictures::ClearFace(CGirl girl) {
    // The texture ends here, and with it the pointers that GetDesignedFace gave out.
    if (Picture* face = FindFace(girl)) *face = nullptr;
}

bool CPictures::SetTShirtTransfer(size_t slot, const qdTexture& picture, const qColour& colour, int style) {
    if (slot >= m_axShirts.size()) return false;
    Shirt& shirt = m_axShirts[slot];
    // Colour and style change only along with the picture, so a failed copy leaves both as they
    // were.
    if (!Set(shirt.m_pxPicture, picture, MakeShirt)) return false;
    shirt.m_xColour = colour;
    shirt.m_iStyle = style;
    return true;
}

bool CPictures::SetPoster(const qdTexture& picture) {
    return Set(m_pxPoster, picture, MakePhoto);
}

bool CPictures::StorePhoto(size_t slot, const qdTexture& picture) {
    // CanChange must come first, because the slot is used as an index right after it.
    return CanChange(slot) && Set(m_axPhotos[slot].m_pxPicture, picture, MakePhoto);
}

void CPictures::SetPhotoSlotUsed(size_t slot, bool used) {
    // With used set to true nothing happens here: a slot is filled by StorePhoto.
    if (!used && CanChange(slot)) m_axPhotos[slot].m_pxPicture = nullptr;
}

void CPictures::SetPhotoScore(size_t slot, float score) {
    if (CanChange(slot)) m_axPhotos[slot].m_fScore = score;
}
