// Decides where each photo goes that the player takes, and tells everybody once it is there. The first three places of
// CPictures are for tasks, one for each that wants photos; the others are the player's album.
#pragma once

#include <array>

#include "Game/Common/EventListener.h"
#include "Game/Progress/Ids.h"
#include "Game/Save/StateStore.h"
#include "Veltra/World/Nodes/RefPoint.h"

struct qdTexture;

enum class CPhotoKind { Task, Album, None };

struct CPhotoStored {  // "photostored"
    float m_fScore = 0;
    int m_iTask = CNoTask;
    CPhotoKind m_eKind = CPhotoKind::None;
    size_t m_iPhoto = 0;  // its number among the photos of this kind
};

class CPhotoManager : public CVWorldNodeRefPoint, public CVSingleton<CPhotoManager> {
public:
    static constexpr size_t TaskPhotoCount = 3, AlbumSize = 5, MostLocked = 3;

    CPhotoManager() { m_bWantsUpdate = true; }
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

    static size_t GetSlotIndex(CPhotoKind kind, size_t photo) {  // in CPictures
        return kind == CPhotoKind::Album ? TaskPhotoCount + photo : photo;
    }
    qdTexture* GetPhotoTexture(CPhotoKind kind, size_t photo) const;  // null: there is none
    bool IsPhotoUsed(CPhotoKind kind, size_t photo) const { return GetPhotoTexture(kind, photo); }
    const CPhotoStored& GetLast() const { return m_xLast; }
    bool IsTaking() const { return m_bTaken; }  // a photo waits for its place
    void Flash();                               // is seen and heard with each photo

    // ---- Tasks

    const qdTexture* GetTaskPhoto(int task) const;  // null: none
    void ReleaseTaskPhotos(int task);               // CNoTask: those of all tasks

    // ---- The album

    void StoreInAlbum();                    // what was taken last, without telling anybody
    size_t NextPhotoSlot(CPhotoKind kind);  // takes turns, but passes over those that are owned or locked
    bool CanLock(size_t photo) const;       // not when so many are locked already
    bool LockPhoto(size_t photo);
    bool UnlockPhoto(size_t photo);
    bool IsPhotoLocked(size_t photo) const;

private:
    size_t FindTaskPhotoSlot(int task);
    size_t CountLocked() const;
    void TakePhoto();
    bool StorePhoto(const CPhotoStored& photo);
    void Reset();
    void WriteState(ByteWriter& block) const;
    void RestorePhotos(ByteReader* block);

    std::array<int, TaskPhotoCount> m_aiOwners{CNoTask, CNoTask, CNoTask};
    size_t m_iNextTaskPhoto = 0, m_iNextAlbumPhoto = 0;
    CPhotoStored m_xLast;
    bool m_bTells = false;   // tells everybody of the last photo once the flash is over
    float m_fFlashTime = 0;  // seconds
    bool m_bTaken = false, m_bWithFlash = false;
    std::optional<CEventListener> m_xTaken;
    CStateStore::Kept m_pxKept;
};
