/*
 * Gives the pages their shared handling of buttons and cursor, each with its sound, and makes a
 * page from its number. Pages name the next one only by CPDAPageId; the table of makers here turns
 * that into an object.
 */
#include "Game/Phone/Pages/Page.h"

#include "Game/Phone/Pages/CollectedPage.h"
#include "Game/Phone/Pages/ComposePage.h"
#include "Game/Phone/Pages/ContactsPage.h"
#include "Game/Phone/Pages/FaciasPage.h"
#include "Game/Phone/Pages/GPSPage.h"
#include "Game/Phone/Pages/HomePage.h"
#include "Game/Phone/Pages/MessagesPage.h"
#include "Game/Phone/Pages/MusicPage.h"
#include "Game/Phone/Pages/PhotosPage.h"
#include "Game/Phone/Pages/ReturnHomePage.h"
#include "Game/Phone/Pages/RingtonesPage.h"
#include "Game/Phone/Pages/SettingsPage.h"
#include "Game/Phone/Pages/TasksPage.h"
#include "Game/Phone/PhoneMode.h"

// Plays the sound as soon as the button is found pressed, so callers test their other conditions
// first, and asking twice in a frame sounds twice.
bool CPDAPage::IsPressed(CMenuPad::Button button) const {
    if (!m_xPhone.GetPad().IsPressed(button)) return false;
    m_xPhone.PlayUISound(CPhoneChooses);
    return true;
}

void CPDAPage::Move(CPageList& list) const {
    // The sound follows only if the list reports a move.
    if (list.Move(m_xPhone.GetPad().GetStepY())) m_xPhone.PlayUISound(CPhoneMoves);
}

// ---- Which there are

using PageMaker = std::unique_ptr<CPDAPage> (*)(CGameMode_PDA& phone);

// Gives each page type a plain function of the same signature, which the table can hold as a
// pointer.
template <class Page>
static std::unique_ptr<CPDAPage> Make(CGameMode_PDA& phone) {
    return std::make_unique<Page>(phone);
}

// In the order of their numbers.
constexpr PageMaker PageMakers[] = {Make<CPDAMessagesPage>,     Make<CPDAContactsPage>, Make<CPDATasksPage>,
                                    Make<CPDAPhotoGalleryPage>, Make<CPDASettingsPage>, Make<CPDACollectedPage>,
                                    Make<CPDAMP3Page>,          Make<CPDAGPSPage>,      Make<CPDAReturnHomePage>,
                                    Make<CPDAComposePage>,      Make<CPDAHomePage>,     Make<CPDATaskDetailsPage>,
                                    Make<CPDARingtonesPage>,    Make<CPDAFaciasPage>};
// Checks only how many makers there are. Two in the wrong order would still compile and open each
// other's pages.
static_assert(std::size(PageMakers) == size_t(CPDAPageId::None));

// The id must lie below None, which would index one past the table. The caller owns the page.
std::unique_ptr<CPDAPage> CMakePage(CPDAPageId id, CGameMode_PDA& phone) {
    return PageMakers[size_t(id)](phone);
}
