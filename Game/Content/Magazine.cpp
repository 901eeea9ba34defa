#include "Game/Content/Magazine.h"

#include "Game/Characters/PictureChange.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Tasks/PhotoManager.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Display/Text/Text.h"
#include "Quessa/Display/Textures/Texels.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Resources/AnimatedActorResource.h"

void CMagazine::Link() {
    CSimulationObject::Link();
    auto request = [this](Name picture) {
        return CVResourceManager::Get().Request(MakeRef<CVTextureResource>(CVAnyPackage, picture), &GetWorld(), true);
    };
    constexpr Name Sides[] = {"t_glimzbook01", "t_glimzbook02", "t_glimzbook03", "t_glimzbook04", "t_magazine_cover"};
    std::ranges::transform(Sides, m_apxSides.begin(), request);
    m_pxAdvertisement = request("T_Mag_Advert");
    m_pxNoPhoto = request("testphoto");
    m_pxTexts = CVResourceManager::Get().Request(MakeRef<CVStringTableResource>(CVAnyPackage, Name("headlines")),
                                                 &GetWorld(), true);
    m_pxPages = dynamic_cast<CVWorldNodeDataTable*>(GetWorld().FindNode("Magazine Info"));
    m_xPad.emplace(GetWorld());
}

void CMagazine::Leave() {
    m_xPad.reset();
    m_axShown = {};
    m_apxSides = {};
    m_pxAdvertisement = m_pxNoPhoto = nullptr;
    m_pxTexts = nullptr;
    m_pxPages = nullptr;
    CSimulationObject::Leave();
}

// ---- Pages

qdTexture* CMagazine::Page::Get() const {
    return m_pxPrinted ? m_pxPrinted.get() : m_pxPicture ? m_pxPicture->Get() : nullptr;
}

static std::unique_ptr<qdTexture> CopyPage(const qdTexture& page) {
    auto copy = qdCreateTexture(page.m_iWidth, page.m_iHeight, qdTextureFormat::RGBA8);
    const qdTexels from(const_cast<qdTexture&>(page));  // nothing is stored
    qdTexels to(*copy);
    for (int y = 0; y < to.Height(); ++y) {
        for (int x = 0; x < to.Width(); ++x) to.Store(x, y, from.Load(x, y));
    }
    return copy;
}

void CPastePhoto(qdTexture& page, const qdTexture& photo, const CECMagazineDTHeader& row) {
    const qdTexels pasted(const_cast<qdTexture&>(photo));  // nothing is stored
    qdTexels to(page);
    constexpr float PageShape = 0.75f, PhotoShape = 1.5f;  // width by height; pictures of pages are square
    float width = row.m_fPhotoWidth, height = width * PageShape / PhotoShape;
    for (int y = 0; y < to.Height(); ++y) {
        for (int x = 0; x < to.Width(); ++x) {
            float u = ((float(x) + 0.5f) / float(to.Width()) - row.m_fPhotoX) / width + 0.5f;
            float v = ((float(y) + 0.5f) / float(to.Height()) - (1 - row.m_fPhotoY)) / height + 0.5f;
            if (!(u >= 0 && u < 1 && v >= 0 && v < 1)) continue;  // nor where a photo has no width
            to.Store(x, y, pasted.Load(int(u * float(pasted.Width())), int(v * float(pasted.Height()))));
        }
    }
}

// Each texel of a letter covers one of the page, so that small print stays sharp. Boxes are measured from the page's
// upper left corner.
static void Print(qdTexture& page, const qdFont& font, std::u16string_view text, const qdTextBox& box,
                  const qColour& ink) {
    std::vector<qdVertex> letters = qPrintFontVerts(font, text, box, ink);
    const qdTexels type(*font.m_pxTexture);
    qdTexels to(page);
    for (size_t i = 0; i < letters.size(); i += 4) {
        const qdVertex &corner = letters[i + 1], &opposite = letters[i + 2];
        int u = int(std::lround(corner.u * float(type.Width()))), v = int(std::lround(corner.v * float(type.Height())));
        for (int y = 0; y < int(corner.y - opposite.y); ++y) {
            for (int x = 0; x < int(opposite.x - corner.x); ++x) {
                int toX = int(corner.x) + x, toY = int(-corner.y) + y, cover = type.Load(u + x, v + y).a;
                qColour paper = to.Load(toX, toY);
                auto mix = [cover](int from, int other) {
                    return uint8_t((other * cover + from * (255 - cover)) / 255);
                };
                to.Store(toX, toY, {mix(paper.r, ink.r), mix(paper.g, ink.g), mix(paper.b, ink.b), paper.a});
            }
        }
    }
}

// A title in the ribbon, and headlines below the picture.
void CMagazine::PrintTexts(qdTexture& page, const std::string& key) const {
    const auto* font = qkFindResource<qdFont>(qkResourceKind::Font, "print");
    const std::u16string* title = m_pxTexts->FindString(Name(key));
    if (!font || !title) return;
    constexpr qColour White{255, 255, 255, 255}, Inks[] = {{74, 40, 92, 255}, {190, 42, 108, 255}};
    constexpr size_t Headlines = 3;
    constexpr float Margin = 10, Gap = 5;
    const float width = float(page.m_iWidth) - 2 * Margin;
    Print(page, *font, *title, {62, -8, float(page.m_iWidth) - 84, 26, qdAlignX::Left, qdAlignY::Centre}, White);
    float y = -148;
    for (size_t i = 0; i < Headlines; ++i) {
        const std::u16string* text = m_pxTexts->FindString(Name(key), i + 1);
        if (!text) return;
        qdTextBox box{Margin, y, width, font->m_fHeight, qdAlignX::Left};
        Print(page, *font, *text, box, Inks[i % 2]);
        if (auto bounds = qdMeasureText(*font, *text, box)) y = bounds->m_fBottom - Gap;
    }
}

// One that the table doesn't have stays blank.
CMagazine::Page CMagazine::MakePage(int number) const {
    const auto* row = number < CountPages()
                          ? dynamic_cast<const CECMagazineDTHeader*>(m_pxPages->m_apxRows[size_t(number)].Get())
                          : nullptr;
    if (!row) return {};
    const CTaskManager* tasks = CTaskManager::Find();
    bool isBefore = row->m_bNeedsTask && !(tasks && tasks->IsComplete(row->m_iTask));
    Page page{isBefore ? row->m_pxPictureBefore.Get() : row->m_pxPicture.Get(), nullptr};
    if (!page.Get()) return page;
    page.m_pxPrinted = CopyPage(*page.Get());
    PrintTexts(*page.m_pxPrinted, (isBefore ? "PAGE_SOON_" : "PAGE_") + std::to_string(number));
    if (isBefore || !row->m_bHasPhoto) return page;
    const qdTexture* photo = CPhotoManager::Find() ? CPhotoManager::Get().GetTaskPhoto(row->m_iTask) : nullptr;
    if (!photo) photo = m_pxNoPhoto->Get();
    if (photo) CPastePhoto(*page.m_pxPrinted, *photo, *row);
    return page;
}

// The last photo of all is on the cover, too.
CMagazine::Page CMagazine::MakeCover() const {
    CECMagazineDTHeader portrait;
    portrait.m_fPhotoWidth = 1.6f, portrait.m_fPhotoX = 0.5f, portrait.m_fPhotoY = 0.4f;
    Page cover;
    const qdTexture* blank = m_apxSides[Cover]->Get();
    for (int i = CountPages() - 1; blank && CPhotoManager::Find() && i >= 0 && !cover.m_pxPrinted; --i) {
        const auto* row = dynamic_cast<const CECMagazineDTHeader*>(m_pxPages->m_apxRows[size_t(i)].Get());
        const bool hasPhoto = row && row->m_bHasPhoto;
        const qdTexture* photo = hasPhoto ? CPhotoManager::Get().GetTaskPhoto(row->m_iTask) : nullptr;
        if (!photo) continue;
        cover.m_pxPrinted = CopyPage(*blank);
        CPastePhoto(*cover.m_pxPrinted, *photo, portrait);
    }
    return cover;
}

void CMagazine::LayPages(int first, bool closes) {
    for (int side = 0; side < Cover; ++side) m_axShown[size_t(side)] = MakePage(first + side);
    bool isLast = first + 2 >= CountPages();
    if (closes && isLast) m_axShown[BelowLeaf] = {m_pxAdvertisement.Get(), nullptr};
}

void CMagazine::Render(int pass, const CVPortalView* view) {
    std::array<std::optional<CPictureChange>, SideCount> changes;
    for (size_t side = 0; side < SideCount; ++side) {
        qdTexture* page = m_axShown[side].Get();
        if (!page) continue;
        changes[side].emplace(m_apxSides[side]->Get(), [page](qdTexture&, int stage) { qdSetTexture(stage, page); });
    }
    CSimulationObject::Render(pass, view);
}

// ---- Turning them

void CMagazine::Play(State state, Name movement, bool loop) {
    m_eState = state;
    m_xMovement = movement;
    static_cast<CVChannelActorResource&>(*m_pxMesh).PlayAnimation(
        movement, {.m_eTurns = loop ? CVAnimTurns::Loop : CVAnimTurns::Once});
}

bool CMagazine::HasMoved() const {
    return !static_cast<const CVChannelActorResource&>(*m_pxMesh).IsPlaying(m_xMovement);
}

void CMagazine::Read() {
    qkPrintf("Magazine: pages %d and %d\n", m_iPage, m_iPage + 1);
    LayPages(m_iPage);
    Play(State::Reading, "seg_book_breathe", true);
    const int step = std::exchange(m_iWaiting, 0);
    if (!m_bWantsOut) Turn(CTurnPages(m_iPage, step, CountPages()));
}

int CTurnPages(int left, int step, int pages) {
    int next = left + 2 * step;
    return next >= 0 && next < pages ? next : left;
}

void CMagazine::Turn(int page) {
    if (page == m_iPage) return;
    bool goesOn = page > m_iPage;
    m_iPage = page;
    if (goesOn) return Play(State::Turning, "seg_book_pageturnforward");
    LayPages(page);
    Play(State::Turning, "seg_book_pageturnback");
}

void CMagazine::Update() {
    CSimulationObject::Update();
    auto* editor = dynamic_cast<CGameMode_Editor*>(&GetWorld());
    if (m_eState == State::Closed && !m_axShown[Cover].Get()) m_axShown[Cover] = MakeCover();
    if (!editor || CLoadingScreen::IsUp()) return;
    bool canBeRead = dynamic_cast<CVChannelActorResource*>(m_pxMesh.Get()) && m_pxMesh->GetInstance() && CountPages();
    if (!canBeRead && m_eState != State::Left) {
        qkPrintf("Magazine: there is nothing to read\n");
        m_eState = State::Left;
        return editor->Leave();
    }
    m_bWantsOut |= m_xPad->IsPressed(CMenuPad::Back);
    const int step = m_xPad->GetPushX();
    switch (m_eState) {
        case State::Closed:
            LayPages(0);
            return Play(State::Opening, "seg_book_open");
        case State::Reading:
            if (!m_bWantsOut) return Turn(CTurnPages(m_iPage, step, CountPages()));
            LayPages(m_iPage, true);
            return Play(State::Closing, "seg_book_close");
        case State::Opening:
        case State::Turning:
            if (step) m_iWaiting = step;
            if (HasMoved()) Read();
            return;
        case State::Closing:
            if (!HasMoved()) return;
            m_eState = State::Left;
            return editor->Leave();
        case State::Left:
            return;
    }
}
