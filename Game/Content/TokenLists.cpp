/*
 * Two lists whose items cost tokens: a gallery of pictures and a cinema of films. The shared part
 * pays from the progress, words the prompt for the chosen item and leaves for the hub on back.
 * Both lists turn the screen black before they show a bought item, and stop browsing meanwhile.
 * The gallery does so by its state, which Update and the fade's callback move on; the cinema by
 * the name of the waiting film and a flag that the screen is dark.
 */
#include "Game/Content/TokenLists.h"

#include "Game/Common/Texts.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Hub/GameVideo.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Game/World/Arrival.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Overlays/OverlaySet.h"
#include "Veltra/Overlays/TextureOverlay.h"
#include "Veltra/World/Sector.h"

int CTokenList::GetMoney() const {
    // Without progress this is 0, so whatever has a price is too dear.
    return CProgress::Find() ? CProgress::Get().GetTokens() : 0;
}

// Of what all have together: the count of each girl decides on her bonus.
void CTokenList::Pay(int price) {
    CProgress::Get().AddTokens(-price);
}

std::u16string CTokenList::GetPriceText(int price) const {
    // One token takes the singular; 0 and 2 take the plural.
    return qkSprintfWide(u"%u %S", price, CFindText(price == 1 ? "TOKEN" : "TOKENS"));
}

void CTokenList::OnChosen() {
    const Item* item = GetChosen();
    // An empty list counts as locked, which hides the prompt.
    CItemState state = item ? item->GetState() : CItemState::Locked;
    CVWorldNode* prompt = GetWorld().FindNode(m_xPrompt.m_sNode);
    CShowTree(prompt, state != CItemState::Locked);
    if (auto* text = dynamic_cast<CVWorldNodeStringOverlay*>(prompt))
        text->SetStringId(state == CItemState::Bought ? m_xPrompt.m_xUse : m_xPrompt.m_xBuy);
}

void CTokenList::BrowseOrLeave() {
    auto* editor = dynamic_cast<CGameMode_Editor*>(&GetWorld());
    // Leaving comes first, so an accept in the same frame buys nothing.
    if (editor && IsPressed(CMenuPad::Back)) return editor->ReturnToHub();
    Browse();
}

// ---- Pictures

CArtGalleryManager::CArtGalleryManager()
    : CTokenList({"Gallery Up Arrow", "Gallery Down Arrow", "Token Counter", "SHOPINTERFACE_NOTENOUGHTOKENS"},
                 {"Gallery View", "GALLERY_BUY", "GALLERY_PREVIEW"}) {}

void CArtGalleryManager::Link() {
    CTokenList::Link();
    CShowTree(GetWorld().FindNode("Art Image Overlay Set"), false);
}

std::optional<CItemList::Item> CArtGalleryManager::ReadItem(const CECEntityClass& row) const {
    const auto* info = dynamic_cast<const CECArtGalleryManagerInfoDTHeader*>(&row);
    auto* table = CArtInventoryManager::Find();
    // ReadItems checks the number too, but only afterwards, and the row is already needed here for
    // the name. A negative number becomes huge as size_t and fails as well.
    if (!info || !table || size_t(info->m_iItem) >= table->GetItems().size()) return {};
    const auto* art = dynamic_cast<const CECArtInventoryDTHeader*>(table->GetItems()[size_t(info->m_iItem)].m_pxRow);
    return Item{table, info->m_iItem, info->m_pxIcon.Get(), art ? art->m_xName.m_iKey : Name()};
}

void CArtGalleryManager::FadeTo(State state) {
    // Set before the fade starts, because the callback reads it to tell opening from closing. In
    // both of these states Update does nothing further, so no button counts until the screen is
    // black.
    m_eState = state;
    m_pxFade =
        CScreenFade::Get().FadeWithCallback(CFadeTo::Black, 0.5f, [this] { ShowPicture(m_eState == State::Opening); });
}

void CArtGalleryManager::OnUsed(const Item& item) {
    // ReadItem lets no other type of row into the list, so the cast needs no check.
    m_pxShown = static_cast<const CECArtGalleryManagerInfoDTHeader*>(item.m_pxRow);
    // An item without a sector, or a world without the overlay, leaves the player in the list;
    // ShowPicture relies on the sector being there.
    if (m_pxShown->m_pxSector && GetWorld().FindNode("Image Overlay")) FadeTo(State::Opening);
}

// Called while the screen is black.
void CArtGalleryManager::ShowPicture(bool on) {
    CVSector& sector = *m_pxShown->m_pxSector.Get();
    sector.SetStreamedIn(on);
    m_pxPicture =
        on ? CVResourceManager::Get().Request(
                 MakeRef<CVTextureResource>(sector.GetOwnPackage(), Name(std::string_view(m_pxShown->m_sPicture))),
                 &GetWorld(), true)
           : nullptr;
    CShowTree(GetWorld().FindNode("Selection Overlay Set"), !on);
    CShowTree(GetWorld().FindNode("Gallery Splash"), !on);
    CShowTree(GetWorld().FindNode("Art Image Overlay Set"), on);
    if (auto* exit = CFindTextOverlay(GetWorld(), "Gallery Exit"))
        exit->SetStringId(on ? "GALLERY_CLOSEART" : "GALLERY_EXIT");
    // When opening, the screen stays black: Update brings the light back once the sector has
    // arrived. When closing there is nothing to wait for, so the fade starts here.
    m_eState = on ? State::Fetching : State::List;
    if (!on) CScreenFade::Get().Fade(CFadeTo::Clear, 0.5f);
}

void CArtGalleryManager::Update() {
    CTokenList::Update();
    if (m_eState == State::List) return BrowseOrLeave();
    if (m_eState == State::Fetching && CHasArrived(*m_pxShown->m_pxSector.Get())) {
        // Without a picture it stays empty until the player closes it.
        const qdTexture* picture = m_pxPicture->Get();
        auto* overlay = CFindOverlay<CVWorldNodeTextureOverlay>(GetWorld(), "Image Overlay");
        if (overlay && picture) {
            overlay->SetTexture(m_pxPicture);
            // The overlay takes the picture's size in texels times the row's scale: 512 at 0.5
            // becomes 256.
            overlay->m_fWidth = float(picture->m_iWidth) * m_pxShown->m_fScale;
            overlay->m_fHeight = float(picture->m_iHeight) * m_pxShown->m_fScale;
        }
        CShowTree(overlay, picture);
        m_eState = State::Shown;
        CScreenFade::Get().Fade(CFadeTo::Clear, 0.5f);
    } else if (m_eState == State::Shown && IsPressed(CMenuPad::Back)) {
        // The picture stays visible until the screen is black; then ShowPicture lets go of it and
        // brings back the list.
        FadeTo(State::Closing);
    }
}

// ---- Films

CCinemaManager::CCinemaManager()
    : CTokenList({"Cinema Up Arrow", "Cinema Down Arrow", "Token Counter", "SHOPINTERFACE_NOTENOUGHTOKENS"},
                 {"Cinema Play", "CINEMA_BUY", "CINEMA_PLAY"}) {}

// The price is in the played girl's own hearts: one picture holds those of all girls.
void CCinemaManager::Link() {
    CTokenList::Link();
    struct Place {
        float m_fColumn, m_fRow;
    };
    constexpr Place Places[] = {{0, 0}, {2, 0}, {1, 0}, {0, 1}};
    // 85/256, a little less than a third. The girl with number 1 has column 2, so her icon reaches
    // from 0.664 to 0.996.
    constexpr float Size = 0.33203125f;
    auto girl = CProgress::Find() ? size_t(CProgress::Get().m_ePlayed) : 0;
    // A number beyond the table gets the first icon.
    const Place place = Places[girl < std::size(Places) ? girl : 0];
    auto* icon = CFindOverlay<CVWorldNodeTextureOverlay>(GetWorld(), "Token Icon");
    if (!icon) return;
    float left = place.m_fColumn * Size, top = place.m_fRow * Size;
    icon->SetTextureRect(left, left + Size, top, top + Size);
}

std::optional<CItemList::Item> CCinemaManager::ReadItem(const CECEntityClass& row) const {
    const auto* info = dynamic_cast<const CECCinemaVideoListDTHeader*>(&row);
    if (!info) return {};
    // The table may be null here; ReadItems then drops the item.
    return Item{CVideoClipManager::Find(), info->m_iItem, info->m_pxIcon.Get(), info->m_xName.m_iKey};
}

// The list pales while the screen grows dark, and comes back with the light.
void CCinemaManager::Fade(CFadeTo to) {
    constexpr float Time = 0.25f;
    if (auto* list = CFindOverlay<CVWorldNodeOverlaySet>(GetWorld(), "Cinema Overlay Set"))
        list->GetContainer().FadeAlpha(to == CFadeTo::Black ? 64 : 128, CVCurve::Linear, Time);
    // The flag changes when the fade has ended, not when it starts; Update waits for that.
    m_pxFade = CScreenFade::Get().FadeWithCallback(to, Time, [this, to] { m_bDark = to == CFadeTo::Black; });
}

void CCinemaManager::OnUsed(const Item& item) {
    std::string_view video = static_cast<const CECCinemaVideoListDTHeader*>(item.m_pxRow)->m_sVideo;
    // Such a name could lead to another folder. It is refused before anything changes, so the list
    // simply goes on.
    if (video.find_first_of("/\\") != video.npos || video.find("..") != video.npos) {
        qkPrintf("Cinema: \"%s\" is no name of a film\n", std::string(video).c_str());
        return;
    }
    // From here on the name isn't empty, which keeps Update from browsing.
    m_sVideo = video;
    Fade(CFadeTo::Black);
}

bool CCinemaManager::CanChoose() const {
    // Browsing starts again while the light is still coming back. The player can move then, but
    // neither buy nor start a film.
    return !CIsScreenDark();
}

// From the choice of a film to its end no button counts.
void CCinemaManager::Update() {
    CTokenList::Update();
    if (m_sVideo.empty()) return BrowseOrLeave();
    if (!m_bDark) return;
    CPlayMovie(
        {.m_sName = std::exchange(m_sVideo, {}), .m_iVolume = CProgress::Get().GetSpeechVolume(), .m_iTextWidth = 512});
    Fade(CFadeTo::Clear);
}
