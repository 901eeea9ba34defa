/*
 * Holds what the pages share for input, and makes a page from its number. The helpers play the
 * sound along with the answer, and the table must follow the order of CPDAPageId.
 */
#include "Game/Phone/Page.h"

#include "Game/Phone/CollectedPage.h"
#include "Game/Phone/ComposePage.h"
#include "Game/Phone/ContactsPage.h"
#include "Game/Phone/FaciasPage.h"
#include "Game/Phone/GPSPage.h"
#include "Game/Phone/HomePage.h"
#include "Game/Phone/MessagesPage.h"
#include "Game/Phone/MusicPage.h"
#include "Game/Phone/PhoneMode.h"
#include "Game/Phone/PhotosPage.h"
#include "Game/Phone/ReturnHomePage.h"
#include "Game/Phone/RingtonesPage.h"
#include "Game/Phone/SettingsPage.h"
#include "Game/Phone/TasksPage.h"

// A true answer has already made the choosing sound. Pages that may still refuse ask the pad
// itself and play the fitting sound afterwards.
bool CPDAPage::IsPressed(CMenuPad::Button button) const {
    if (!m_xPhone.GetPad().IsPressed(button)) return false;
    m_xPhone.PlayUISound(CPhoneChooses);
    return true;
}

void CPDAPage::Move(CPageList& list) const {
    if (list.Move(m_xPhone.GetPad().GetStepY())) m_xPhone.PlayUISound(CPhoneMoves);
}

// ---- Which there are

using PageMaker = std::unique_ptr<CPDAPage> (*)(CGameMode_PDA& phone);

// Gives each page class a plain function of one signature, which the table can hold.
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
// Catches a page without a maker, but not two in the wrong order.
static_assert(std::size(PageMakers) == size_t(CPDAPageId::None));

// The id has to be below None, as it is used directly as the index.
std::unique_ptr<CPDAPage> CMakePage(CPDAPageId id, CGameMode_PDA& phone) {
    return PageMakers[size_t(id)](phone);
}
