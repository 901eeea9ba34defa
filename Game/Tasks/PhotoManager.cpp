#include "Game/Tasks/PhotoManager.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/HubPlayer.h"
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

void CPhotoManager::Join() {
    CVWorldNodeRefPoint::Join();
    qkCreateEvent("photostored");
    m_xTaken.emplace("phototaken", [this](const qkEvent& event) {
        const auto* taken = event.Data<CPhotoTaken>();
        m_bTaken = true;
        m_bWithFlash = taken && taken->m_bFlash;
    });
    m_xTaskChanged.emplace("taskchanged", [this](const qkEvent& event) {
        const auto* changed = event.Data<CTaskChanged>();
        if (changed && changed->m_eChange == CTaskChange::Cancelled) ReleaseTaskPhotos(changed->m_iTask);
    });
    m_pxKept = CRegisterProvider(*this, {GetId(), 1}, &CPhotoManager::Write, &CPhotoManager::Restore);
}

void CPhotoManager::Leave() {
    m_pxKept = nullptr;
    m_xTaken.reset();
    m_xTaskChanged.reset();
    qkDeleteEvent("photostored");
    CVWorldNodeRefPoint::Leave();
}

void CPhotoManager::Update() {
    CVWorldNodeRefPoint::Update();
    if (m_fFlashTime > 0) {
        constexpr float Fading = 0.1f;
        const bool wasWhite = m_fFlashTime > Fading;
        m_fFlashTime -= g_fFrameTime;
        // Whoever has begun a fade since then also ends it.
        CScreenFade* fade = CScreenFade::Find();
        if (wasWhite && m_fFlashTime <= Fading && fade && fade->IsOver()) fade->Fade(CFadeTo::Clear, Fading);
    }
    if (std::exchange(m_bTaken, false)) Take();
    if (m_fFlashTime <= 0 && std::exchange(m_bTells, false)) qkGenerateEvent("photostored", "", CPhotoStored(m_xLast));
}

// ---- A new photo

// Whose picture nobody took on purpose, so that it may give way.
static bool IsRemembered(int task) {
    const CTask* owner = CTaskManager::Find() ? CTaskManager::Find()->FindTask(task) : nullptr;
    return owner && !owner->GetTaskSettings().m_bWantsPhotos;
}

void CPhotoManager::Remember(int task) {
    const bool hasRoom =
        std::ranges::any_of(m_aiOwners, [](int owner) { return owner == CNoTask || IsRemembered(owner); });
    if (hasRoom && CPhotoCapture::Find() && CPhotoCapture::Get().BeginPhotoCapture(false)) m_iRemembered = task;
}

void CPhotoManager::Take() {
    if (!CPictures::Find() || !CPhotoCapture::Find()) return;
    if (const int remembered = std::exchange(m_iRemembered, CNoTask); remembered != CNoTask) {
        KeepForTask(remembered, 0);
    } else if (auto wanted = CTaskManager::Find() ? CTaskManager::Find()->FindTaskWantingPhoto() : std::nullopt) {
        KeepForTask(wanted->m_iTask, wanted->m_fScore);
    } else {
        qkPrintf("Photo: for the album\n");
        if (!CLock::IsLocked(CLocked::Album)) KeepInAlbum();
    }
    CPlaySoundEffect(&GetWorld(), "s_ge_camera_take_photo.wav");
    if (!m_bWithFlash || !CScreenFade::Find()) return;
    CScreenFade::Get().Fade(CFadeTo::Black);
    m_fFlashTime = 0.2f;
}

void CPhotoManager::KeepForTask(int task, float score) {
    qkPrintf("Photo: for task %d, %.2f\n", task, double(score));
    const CPhotoStored photo{
        .m_fScore = score, .m_iTask = task, .m_eKind = CPhotoKind::Task, .m_iPhoto = ChooseTaskPhoto(task)};
    const bool isBest = score >= CPictures::Get().GetPhoto(photo.m_iPhoto).m_fScore;
    if (isBest && Store(photo)) m_aiOwners[photo.m_iPhoto] = task;
}

bool CPhotoManager::Store(const CPhotoStored& photo) {
    const size_t place = GetPlace(photo.m_eKind, photo.m_iPhoto);
    if (!CPictures::Get().StorePhoto(place, CPhotoCapture::Get().GetPicture())) return false;
    CPictures::Get().SetPhotoScore(place, photo.m_fScore);
    m_xLast = photo;
    m_bTells = true;
    if (CHubPlayer* girl = CGetPlayedGirl()) girl->m_xNewLook.Begin(CNewLook::Photo, true);
    return true;
}

void CPhotoManager::KeepInAlbum() {
    if (!CPictures::Find() || !CPhotoCapture::Find()) return;
    Store({.m_eKind = CPhotoKind::Album, .m_iPhoto = ChooseAlbumPhoto()});
}

// The place of this task's photo; else a free place, or that of a remembered end, or of the oldest photo.
size_t CPhotoManager::ChooseTaskPhoto(int task) {
    auto own = std::ranges::find(m_aiOwners, task);
    if (own != m_aiOwners.end()) return size_t(own - m_aiOwners.begin());
    size_t photo = m_iNextTaskPhoto;
    for (size_t i = 0; i < TaskPhotoCount && m_aiOwners[photo] != CNoTask; ++i) photo = (photo + 1) % TaskPhotoCount;
    auto remembered = std::ranges::find_if(m_aiOwners, IsRemembered);
    if (m_aiOwners[photo] != CNoTask && remembered != m_aiOwners.end()) photo = size_t(remembered - m_aiOwners.begin());
    m_iNextTaskPhoto = (photo + 1) % TaskPhotoCount;
    return photo;
}

size_t CPhotoManager::ChooseAlbumPhoto() {
    size_t photo = m_iNextAlbumPhoto;
    for (size_t i = 0; i < AlbumSize && IsLocked(photo); ++i) photo = (photo + 1) % AlbumSize;
    m_iNextAlbumPhoto = (photo + 1) % AlbumSize;
    return photo;
}

// ---- Those that are there

const qdTexture* CPhotoManager::GetTaskPhoto(int task) const {
    auto owner = std::ranges::find(m_aiOwners, task);
    bool isThere = task != CNoTask && owner != m_aiOwners.end() && CPictures::Find();
    return isThere ? CPictures::Get().GetPhoto(size_t(owner - m_aiOwners.begin())).m_pxPicture.get() : nullptr;
}

void CPhotoManager::ReleaseTaskPhotos(int task) {
    for (size_t i = 0; i < TaskPhotoCount; ++i) {
        if (m_aiOwners[i] == CNoTask || (task != CNoTask && m_aiOwners[i] != task)) continue;
        if (CPictures::Find()) CPictures::Get().SetPhotoScore(i, 0);
        m_aiOwners[i] = CNoTask;
    }
    if (m_xLast.m_iTask != CNoTask && (task == CNoTask || m_xLast.m_iTask == task)) m_xLast = {};
}

bool CPhotoManager::IsLocked(size_t photo) const {
    return photo >= AlbumSize || !CPictures::Find() ||
           CPictures::Get().GetPhoto(GetPlace(CPhotoKind::Album, photo)).m_bLocked;
}

size_t CPhotoManager::CountLocked() const {
    size_t count = 0;
    for (size_t i = 0; i < AlbumSize; ++i) count += IsLocked(i);
    return count;
}

bool CPhotoManager::CanLock(size_t photo) const {
    return !IsLocked(photo) && CountLocked() < MostLocked;
}

bool CPhotoManager::LockPhoto(size_t photo) {
    if (!CanLock(photo)) return false;
    CPictures::Get().SetPhotoLocked(GetPlace(CPhotoKind::Album, photo), true);
    return true;
}

void CPhotoManager::UnlockPhoto(size_t photo) {
    if (photo < AlbumSize && CPictures::Find()) {
        CPictures::Get().SetPhotoLocked(GetPlace(CPhotoKind::Album, photo), false);
    }
}

// ---- In the save

void CPhotoManager::Write(ByteWriter& block) const {
    block.Write(uint32_t(m_bTells));
    block.Write(m_fFlashTime);
    for (size_t value : {m_iNextTaskPhoto, m_iNextAlbumPhoto, CountLocked(), TaskPhotoCount}) {
        block.Write(uint8_t(value));
    }
    for (int owner : m_aiOwners) block.Write(owner);
    block.Write(m_xLast.m_fScore);
    block.Write(m_xLast.m_iTask);
    block.Write(int32_t(m_xLast.m_eKind));
    block.Write(uint32_t(m_xLast.m_iPhoto) << 24);
}

void CPhotoManager::Restore(ByteReader* block) {
    if (!block) {
        m_bTells = m_bTaken = false;
        m_fFlashTime = 0;
        m_iNextTaskPhoto = m_iNextAlbumPhoto = 0;
        for (size_t i = 0; CPictures::Find() && i < CPictures::PhotoCount; ++i)
            CPictures::Get().SetPhotoLocked(i, false);
        return ReleaseTaskPhotos(CNoTask);
    }
    bool tells = block->Read<uint32_t>() != 0;
    block->Skip(sizeof(float));  // no flash goes on after a loading screen
    size_t nextTaskPhoto = block->Read<uint8_t>(), nextAlbumPhoto = block->Read<uint8_t>();
    block->Skip(1);  // the pictures themselves know which are locked
    ByteReader::Check(block->Read<uint8_t>() == TaskPhotoCount, "number of photos");
    std::array<int, TaskPhotoCount> owners;
    for (int& owner : owners) owner = block->Read<int32_t>();
    CPhotoStored last{.m_fScore = block->Read<float>(), .m_iTask = block->Read<int32_t>()};
    auto kind = block->Read<uint32_t>();
    last.m_iPhoto = block->Read<uint32_t>() >> 24;
    bool fits = nextTaskPhoto < TaskPhotoCount && nextAlbumPhoto < AlbumSize && kind <= uint32_t(CPhotoKind::None) &&
                last.m_iPhoto < (kind ? AlbumSize : TaskPhotoCount);
    ByteReader::Check(fits, "places of photos");
    last.m_eKind = CPhotoKind(kind);
    m_bTells = tells;
    m_fFlashTime = 0;
    m_iNextTaskPhoto = nextTaskPhoto, m_iNextAlbumPhoto = nextAlbumPhoto;
    m_aiOwners = owners;
    m_xLast = last;
}
