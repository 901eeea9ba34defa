/*
 * Leafs through the album one photo at a time and locks or unlocks the one shown. The photos are
 * counted once, when the page is made; Update then changes the current photo and its lock, and
 * Draw fades it in by the time since it was turned to.
 */
#include "Game/Phone/Pages/PhotosPage.h"

#include <cmath>

#include "Game/Phone/PhoneMode.h"
#include "Game/Tasks/PhotoManager.h"
#include "Veltra/Core/FrameTime.h"

CPDAPhotoGalleryPage::CPDAPhotoGalleryPage(CGameMode_PDA& phone) : CPDAPage(phone) {
    // Counts up to the first unused place, so the photos are taken to lie without gaps from 0.
    const CPhotoManager* album = CPhotoManager::Find();
    while (album && album->IsPhotoUsed(CPhotoKind::Album, m_iCount)) ++m_iCount;
}

// An empty name means that Accept does nothing: there is no photo, or this one may not be locked.
Name CPDAPhotoGalleryPage::GetAction() const {
    const CPhotoManager& album = CPhotoManager::Get();
    if (m_iCount == 0) return {};
    if (album.IsPhotoLocked(m_iPhoto)) return "PDA_UNLOCKPHOTO";
    return album.CanLock(m_iPhoto) ? Name("PDA_LOCKPHOTO") : Name();
}

CPDAPageId CPDAPhotoGalleryPage::Update() {
    CPhotoManager* album = CPhotoManager::Find();
    if (!album) return CPDAPageId::Home;
    m_fTime += g_fFrameTime;
    if (IsPressed(CMenuPad::Back)) return CPDAPageId::Home;
    // A step of -1 becomes a huge size_t and the sum wraps: from 3 it gives 2, but from 0 the
    // largest value, which fails the test against the count. One test thus guards both ends.
    size_t next = m_iPhoto + size_t(m_xPhone.GetPad().GetStepX());
    if (next != m_iPhoto && next < m_iCount) {
        m_iPhoto = next;
        m_fTime = 0;
        m_xPhone.PlayUISound("s_ge_camera_take_photo.wav");
    }
    // Asked after turning, so it fits the photo now shown. The prompt below still uses this value
    // after a lock has changed, and the new wording comes in the next frame.
    const Name action = GetAction();
    if (action && m_xPhone.GetPad().IsPressed(CMenuPad::Accept)) {
        if (album->IsPhotoLocked(m_iPhoto)) {
            album->UnlockPhoto(m_iPhoto);
            // The sound tells what happened, so the press is asked of the pad without the usual
            // one. A lock that is refused stays silent.
            m_xPhone.PlayUISound("ge_photo_unlock.wav");
        } else if (album->LockPhoto(m_iPhoto)) {
            m_xPhone.PlayUISound("ge_photo_lock.wav");
        }
    }
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = action});
    return CPDAPageId::Photos;
}

void CPDAPhotoGalleryPage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_PHOTOGALLERY");
    // Rises quickly and then levels off over one second: 0 at the start, about 89 after half a
    // second, 127 from one second on.
    const auto light = uint8_t(std::sin(std::min(m_fTime, 1.0f) * qmPi / 2) * 127);
    // With no photos the empty frame is all there is, so it is shown at full light.
    screen.DrawPicture("PDA_EmptyPic", -2.5f, 30, 345, 230, 127, qdWholeTexture, m_iCount > 0 ? light : 127);
    if (m_iCount == 0) return;
    const CPhotoManager& album = CPhotoManager::Get();
    constexpr float X = -2.5f, Y = 30, Width = 305, Height = 190;
    qdDrawPicture(album.GetPhotoTexture(CPhotoKind::Album, m_iPhoto), qdEdgesAround(X, Y, Width, Height),
                  {light, light, light, 127});
    constexpr uint8_t Bright = 255;
    if (m_iPhoto > 0) screen.DrawPicture("Right_Arrow_PDA", -110, -120, 32, 32, 127, CTurned, Bright);
    if (m_iPhoto + 1 < m_iCount) screen.DrawPicture("Right_Arrow_PDA", 110, -120, 32, 32, 127, qdWholeTexture, Bright);
    // Sits in the photo's lower left corner: half its size of 64 inward from both edges puts its
    // centre at -123, -33.
    if (album.IsPhotoLocked(m_iPhoto))
        screen.DrawPicture("T_Interface01_padlock", X - Width / 2 + 32, Y - Height / 2 + 32, 64, 64);
}
