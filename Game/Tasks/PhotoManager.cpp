/*
 * Turns a "phototaken" event into a stored picture and then into a "photostored" event. The
 * listener only sets flags; the next Update calls TakePhoto, which picks a place, compares scores
 * and stores, and the news goes out once no flash is running. Pictures, scores and locks live in
 * CPictures, while this class keeps the owners of the task places, whose turn is next and the last
 * photo. These are written to the save and read back in the same order.
 */
#include "Game/Tasks/PhotoManager.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Events.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/Sounds.h"
#include "Game/Progress/Pictures.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

// ---- Its life

void CPhotoManager::Resolve() {
    CVWorldNodeRefPoint::Resolve();
    qkCreateEvent("photostored");
    m_xTaken.emplace("phototaken", [this](const qkEvent& event) {
        const auto* taken = event.Data<CPhotoTaken>();
        // While the album is locked, the photo is dropped here and no task is asked about it.
        m_bTaken = !CLock::IsLocked(CLocked::Album);
        m_bWithFlash = taken && taken->m_bFlash;
    });
    m_pxKept = CRegisterProvider(*this, {GetId(), 1}, &CPhotoManager::WriteState, &CPhotoManager::RestorePhotos);
}

void CPhotoManager::Unresolve() {
    m_pxKept = nullptr;
    m_xTaken.reset();
    qkDeleteEvent("photostored");
    CVWorldNodeRefPoint::Unresolve();
}

void CPhotoManager::Update() {
    CVWorldNodeRefPoint::Update();
    // The time is counted down only while it is above zero, so the fade back to clear starts once
    // for each flash.
    if (m_fFlashTime > 0 && (m_fFlashTime -= g_fFrameTime) <= 0 && CScreenFade::Find()) {
        CScreenFade::Get().Fade(CFadeTo::Clear);
    }
    if (std::exchange(m_bTaken, false)) TakePhoto();
    // The flash is tested first, so m_bTells stays set until it is over. Without a flash, the
    // event goes out in the same Update that stored the photo.
    if (m_fFlashTime <= 0 && std::exchange(m_bTells, false)) qkGenerateEvent("photostored", "", CPhotoStored(m_xLast));
}

// ---- A new photo

void CPhotoManager::TakePhoto() {
    if (!CPictures::Find() || !CPhotoCapture::Find()) return;
    CPhotoStored photo{.m_eKind = CPhotoKind::Album};
    const auto* tasks = CTaskManager::Find();
    // A task that wants the photo goes before the album and brings its own score; an album photo
    // keeps score 0 and CNoTask.
    if (const auto wanted = tasks ? CTaskManager::Find()->FindTaskWantingPhoto() : std::nullopt) {
        photo = {wanted->m_fScore, wanted->m_iTask, CPhotoKind::Task, FindTaskPhotoSlot(wanted->m_iTask)};
    } else {
        photo.m_iPhoto = NextPhotoSlot(CPhotoKind::Album);
    }
    qkPrintf("Photo: for task %d, %.2f\n", photo.m_iTask, double(photo.m_fScore));
    const size_t slot = GetSlotIndex(photo.m_eKind, photo.m_iPhoto);
    // An equal score replaces the old picture, a lower one doesn't: 0.75 leaves a stored 0.80
    // alone. Sound and flash follow in both cases, but only a stored photo is told of.
    if (photo.m_fScore >= CPictures::Get().GetPhoto(slot).m_fScore) {
        if (!StorePhoto(photo)) return;
        // The place gets its owner only after the picture is stored, so a failed store leaves the
        // owners as they were.
        if (photo.m_eKind == CPhotoKind::Task) m_aiOwners[photo.m_iPhoto] = photo.m_iTask;
        m_bTells = true;
    }
    CPlaySoundEffect(&GetWorld(), "s_ge_camera_take_photo.wav");
    if (m_bWithFlash) Flash();
}

void CPhotoManager::Flash() {
    if (!CScreenFade::Find()) return;
    CScreenFade::Get().Fade(CFadeTo::Black);
    m_fFlashTime = 0.2f;
}

// Score and m_xLast change only if the picture was stored. Both callers have checked that
// CPictures and CPhotoCapture exist.
bool CPhotoManager::StorePhoto(const CPhotoStored& photo) {
    const size_t slot = GetSlotIndex(photo.m_eKind, photo.m_iPhoto);
    if (!CPictures::Get().StorePhoto(slot, CPhotoCapture::Get().GetPicture())) return false;
    CPictures::Get().SetPhotoScore(slot, photo.m_fScore);
    m_xLast = photo;
    return true;
}

void CPhotoManager::StoreInAlbum() {
    if (!CPictures::Find() || !CPhotoCapture::Find()) return;
    StorePhoto({.m_eKind = CPhotoKind::Album, .m_iPhoto = NextPhotoSlot(CPhotoKind::Album)});
}

// A task that owns a place gets it again, so its new photo competes with its own earlier one.
size_t CPhotoManager::FindTaskPhotoSlot(int task) {
    auto own = std::ranges::find(m_aiOwners, task);
    return own != m_aiOwners.end() ? size_t(own - m_aiOwners.begin()) : NextPhotoSlot(CPhotoKind::Task);
}

size_t CPhotoManager::NextPhotoSlot(CPhotoKind kind) {
    if (kind == CPhotoKind::None) return 0;
    const bool isTask = kind == CPhotoKind::Task;
    const size_t count = isTask ? TaskPhotoCount : AlbumSize;
    size_t& next = isTask ? m_iNextTaskPhoto : m_iNextAlbumPhoto;
    size_t photo = next;
    auto isTaken = [&] { return isTask ? m_aiOwners[photo] != CNoTask : IsPhotoLocked(photo); };
    // With m_iNextAlbumPhoto at 1 and places 1 and 2 locked, this gives 3, and the next turn is 4.
    // If all places are taken, count steps lead back to the start, and the place whose turn it is
    // gets used after all.
    for (size_t i = 0; i < count && isTaken(); ++i) photo = (photo + 1) % count;
    next = (photo + 1) % count;
    return photo;
}

// ---- Those that are there

qdTexture* CPhotoManager::GetPhotoTexture(CPhotoKind kind, size_t photo) const {
    // For None the count is 0, so each number is out of range and the result is null.
    const size_t count = kind == CPhotoKind::Album ? AlbumSize : kind == CPhotoKind::Task ? TaskPhotoCount : 0;
    if (photo >= count || !CPictures::Find()) return nullptr;
    return CPictures::Get().GetPhoto(GetSlotIndex(kind, photo)).m_pxPicture.get();
}

const qdTexture* CPhotoManager::GetTaskPhoto(int task) const {
    if (task == CNoTask) return nullptr;
    // For a task without a place, find gives the end, index 3, which GetPhotoTexture turns down.
    // CNoTask has to be caught before, as it would match a free place.
    return GetPhotoTexture(CPhotoKind::Task, size_t(std::ranges::find(m_aiOwners, task) - m_aiOwners.begin()));
}

void CPhotoManager::ReleaseTaskPhotos(int task) {
    for (size_t i = 0; i < TaskPhotoCount; ++i) {
        if (m_aiOwners[i] == CNoTask || (task != CNoTask && m_aiOwners[i] != task)) continue;
        // The number of a task's place is also its slot in CPictures. With score 0, the next
        // owner's first photo isn't measured against the old one.
        if (CPictures::Find()) CPictures::Get().SetPhotoScore(i, 0);
        m_aiOwners[i] = CNoTask;
    }
    // An album photo has CNoTask and stays the last one.
    if (m_xLast.m_iTask != CNoTask && (task == CNoTask || m_xLast.m_iTask == task)) m_xLast = {};
}

bool CPhotoManager::IsPhotoLocked(size_t photo) const {
    // A place that can't be looked up counts as locked.
    return photo >= AlbumSize || !CPictures::Find() ||
           CPictures::Get().GetPhoto(GetSlotIndex(CPhotoKind::Album, photo)).m_bLocked;
}

size_t CPhotoManager::CountLocked() const {
    size_t count = 0;
    for (size_t i = 0; i < AlbumSize; ++i) count += IsPhotoLocked(i);
    return count;
}

bool CPhotoManager::CanLock(size_t photo) const {
    return photo < AlbumSize && CPictures::Find() && CountLocked() < MostLocked;
}

bool CPhotoManager::LockPhoto(size_t photo) {
    if (!CanLock(photo)) return false;
    CPictures::Get().SetPhotoLocked(GetSlotIndex(CPhotoKind::Album, photo), true);
    return true;
}

bool CPhotoManager::UnlockPhoto(size_t photo) {
    if (photo >= AlbumSize || !CPictures::Find()) return false;
    CPictures::Get().SetPhotoLocked(GetSlotIndex(CPhotoKind::Album, photo), false);
    return true;
}

// ---- In the save

void CPhotoManager::WriteState(ByteWriter& block) const {
    block.Write(uint32_t(m_bTells));
    block.Write(m_fFlashTime);
    for (size_t value : {m_iNextTaskPhoto, m_iNextAlbumPhoto, CountLocked(), TaskPhotoCount}) {
        block.Write(uint8_t(value));
    }
    for (int owner : m_aiOwners) block.Write(owner);
    block.Write(m_xLast.m_fScore);
    block.Write(m_xLast.m_iTask);
    block.Write(int32_t(m_xLast.m_eKind));
    // The number sits in the highest byte; RestorePhotos shifts it down by 24 again.
    block.Write(uint32_t(m_xLast.m_iPhoto) << 24);
}

void CPhotoManager::Reset() {
    m_bTells = m_bTaken = false;
    m_fFlashTime = 0;
    m_iNextTaskPhoto = m_iNextAlbumPhoto = 0;
    for (size_t i = 0; CPictures::Find() && i < CPictures::PhotoCount; ++i) CPictures::Get().SetPhotoLocked(i, false);
    ReleaseTaskPhotos(CNoTask);
}

void CPhotoManager::RestorePhotos(ByteReader* block) {
    if (!block) return Reset();
    // The values go into locals first, and the members are set only after the last check.
    const bool tells = block->Read<uint32_t>() != 0;
    const auto flash = block->Read<float>();
    const size_t nextTaskPhoto = block->Read<uint8_t>(), nextAlbumPhoto = block->Read<uint8_t>();
    ByteReader::Check(nextTaskPhoto < TaskPhotoCount && nextAlbumPhoto < AlbumSize, "places of photos");
    block->Skip(1);  // the pictures themselves know which are locked
    const bool hasOwners = block->Read<uint8_t>() == TaskPhotoCount;
    std::array<int, TaskPhotoCount> owners = m_aiOwners;
    CPhotoStored last;
    if (hasOwners) {
        for (int& owner : owners) owner = block->Read<int32_t>();
        last = {.m_fScore = block->Read<float>(), .m_iTask = block->Read<int32_t>()};
        const auto kind = block->Read<uint32_t>();
        last.m_iPhoto = block->Read<uint32_t>() >> 24;
        // Task is 0 and has 3 places; the other kinds are held to 5. Read as unsigned, a negative
        // kind becomes too large and fails as well.
        const bool fits = kind <= uint32_t(CPhotoKind::None) && last.m_iPhoto < (kind ? AlbumSize : TaskPhotoCount);
        ByteReader::Check(fits, "the last photo");
        last.m_eKind = CPhotoKind(kind);
    }
    m_bTells = tells;
    m_fFlashTime = flash;
    m_iNextTaskPhoto = nextTaskPhoto, m_iNextAlbumPhoto = nextAlbumPhoto;
    // A block without matching owners can't say whose the task photos are, so all of them are
    // released.
    if (!hasOwners) return ReleaseTaskPhotos(CNoTask);
    m_aiOwners = owners;
    m_xLast = last;
}
