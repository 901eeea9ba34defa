/*
 * Shows a magazine as an animated book that the player leafs through, and goes back to the hub
 * when it is closed. Update runs the states from Closed through Opening to Reading, back and forth
 * between Reading and Turning, and through Closing to Left; except for Reading, each movement must
 * end before the next state. LoadPages fills four sides, the two open pages and the two after
 * them, and RenderPass puts them in place of the mesh's own textures. Pages come from a data
 * table, some with a photo of the player's pasted in.
 */
#include "Game/Content/Magazine.h"

#include "Game/Characters/PictureChange.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Tasks/PhotoManager.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Display/Textures/Texels.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Resources/AnimatedActorResource.h"

void CMagazine::Link() {
    CSimulationObject::Link();
    auto request = [this](Name picture) {
        return CVResourceManager::Get().Request(MakeRef<CVTextureResource>(CVAnyPackage, picture), &GetWorld(), true);
    };
    constexpr Name Sides[] = {"t_glimzbook01", "t_glimzbook02", "t_glimzbook03", "t_glimzbook04"};
    // These are the textures that RenderPass looks for in the mesh; their order has to match that
    // of the shown pages.
    std::ranges::transform(Sides, m_apxSides.begin(), request);
    m_pxAdvertisement = request("T_Mag_Advert");
    m_pxNoPhoto = request("testphoto");
    m_pxPages = dynamic_cast<CVWorldNodeDataTable*>(GetWorld().FindNode("Magazine Info"));
    m_xPad.emplace(GetWorld());
}

void CMagazine::Unresolve() {
    m_xPad.reset();
    // Before the pictures, because a shown page may point to the advertisement.
    m_axShown = {};
    m_apxSides = {};
    m_pxAdvertisement = m_pxNoPhoto = nullptr;
    m_pxPages = nullptr;
    CSimulationObject::Unresolve();
}

// ---- Pages

qdTexture* CMagazine::Page::Get() const {
    return m_pxPrinted ? m_pxPrinted.get() : m_pxPicture ? m_pxPicture->Get() : nullptr;
}

static std::unique_ptr<qdTexture> CopyPage(const qdTexture& page) {
    // The photo is stored into this copy, so the loaded page picture itself stays unchanged for
    // the next time.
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
    // It is 1.5 times as wide as high on a whole screen, which becomes a page of 3 to 4.
    const CVEngineObject& engine = CVEngineObject::Get();
    const float screen = float(engine.m_iScreenWidth) / float(engine.m_iScreenHeight);
    // The height is a share of the page's height, as the width is of its width. A width of 0.5
    // gives 0.5 / 1.5 * 0.75 * 4/3 = 0.33 on a 4:3 screen and 0.44 on a 16:9 one.
    const float width = row.m_fPhotoWidth, height = width / 1.5f * 0.75f * screen;
    for (int y = 0; y < to.Height(); ++y) {
        for (int x = 0; x < to.Width(); ++x) {
            // Goes back from each page texel to its spot in the photo, whose centre is at
            // m_fPhotoX. On a page 512 wide, with centre 0.5 and width 0.5, columns 128 to 383 are
            // covered.
            float u = ((float(x) + 0.5f) / float(to.Width()) - row.m_fPhotoX) / width + 0.5f;
            // m_fPhotoY counts from the bottom of the page, but the rows from the top.
            float v = ((float(y) + 0.5f) / float(to.Height()) - (1 - row.m_fPhotoY)) / height + 0.5f;
            // Negated as a whole, because a division of 0 by 0 gives NaN, which fails every
            // comparison and is skipped this way.
            if (!(u >= 0 && u < 1 && v >= 0 && v < 1)) continue;  // nor where a photo has no width
            to.Store(x, y, pasted.Load(int(u * float(pasted.Width())), int(v * float(pasted.Height()))));
        }
    }
}

// One that the table doesn't have stays blank.
CMagazine::Page CMagazine::MakePage(int number) const {
    const auto* row = number < CountPages()
                          ? dynamic_cast<const CECMagazineDTHeader*>(m_pxPages->m_apxRows[size_t(number)].Get())
                          : nullptr;
    if (!row) return {};
    const CTaskManager* tasks = CTaskManager::Find();
    // Without a task manager the task counts as not done, and the earlier picture is shown.
    bool isBefore = row->m_bNeedsTask && !(tasks && tasks->IsTaskComplete(row->m_iTask));
    Page page{isBefore ? row->m_pxPictureBefore.Get() : row->m_pxPicture.Get(), nullptr};
    const CTask* task = tasks ? tasks->FindTask(row->m_iTask) : nullptr;
    const bool hasPhoto = !isBefore && row->m_bHasPhoto && task && task->GetTaskSettings().m_bWantsPhotos;
    if (!page.Get() || !hasPhoto) return page;
    const qdTexture* photo = CPhotoManager::Find() ? CPhotoManager::Get().GetTaskPhoto(row->m_iTask) : nullptr;
    // A finished task without a photo of its own gets the substitute picture.
    if (!photo) photo = m_pxNoPhoto->Get();
    if (!photo) return page;
    page.m_pxPrinted = CopyPage(*page.Get());
    CPastePhoto(*page.m_pxPrinted, *photo, *row);
    return page;
}

void CMagazine::LoadPages(int first, bool closes) {
    for (int side = 0; side < SideCount; ++side) m_axShown[size_t(side)] = MakePage(first + side);
    if (!closes) return;
    m_axShown[LeafBack] = {};
    // With 6 pages this holds from page 4 on, since 4 + 2 reaches the count.
    bool isLast = first + 2 >= CountPages();
    if (isLast) m_axShown[BelowLeaf] = {m_pxAdvertisement.Get(), nullptr};
}

void CMagazine::RenderPass(CVPass pass, const CVPortalView* view) {
    // Lives until the end of the method, so that the exchanged textures are still in force while
    // the base class draws. A blank side gets no entry and keeps the mesh's own texture.
    std::array<std::optional<CPictureChange>, SideCount> changes;
    for (size_t side = 0; side < SideCount; ++side) {
        qdTexture* page = m_axShown[side].Get();
        if (!page) continue;
        changes[side].emplace(m_apxSides[side]->Get(), [page](qdTexture&, int stage) { qdSetTexture(stage, page); });
    }
    CSimulationObject::RenderPass(pass, view);
}

// ---- Turning them

void CMagazine::Play(State state, Name movement, bool loop) {
    m_eState = state;
    m_xMovement = movement;
    // The cast is unchecked here and in HasMoved: Update makes sure of the mesh's type before it
    // gets to either.
    static_cast<CVChannelActorResource&>(*m_pxMesh).PlayAnimation(
        movement, {.m_eTurns = loop ? CVAnimTurns::Loop : CVAnimTurns::Once});
}

bool CMagazine::HasMoved() const {
    return !static_cast<const CVChannelActorResource&>(*m_pxMesh).IsPlaying(m_xMovement);
}

void CMagazine::Open() {
    LoadPages(0);
    Play(State::Opening, "seg_book_open");
}

void CMagazine::Close() {
    LoadPages(m_iPage, true);
    Play(State::Closing, "seg_book_close");
}

void CMagazine::Read() {
    qkPrintf("Magazine: pages %d and %d\n", m_iPage, m_iPage + 1);
    LoadPages(m_iPage);
    Play(State::Reading, "seg_book_breathe", true);
}

int CTurnPages(int left, int step, int pages) {
    int next = left + 2 * step;
    // A step that would leave the magazine changes nothing: with 6 pages, page 4 and step 1 give
    // 6, so it stays at 4.
    return next >= 0 && next < pages ? next : left;
}

void CMagazine::Turn(int page) {
    if (page == m_iPage) return;
    bool goesOn = page > m_iPage;
    m_iPage = page;
    // Going on needs no loading: at page 2 the sides already hold 2 to 5, and Read loads 4 to 7
    // when the leaf has come down. Going back from 4 to 2, the sides must hold 2 to 5 before the
    // leaf starts to move.
    if (goesOn) return Play(State::Turning, "seg_book_pageturnforward");
    LoadPages(page);
    Play(State::Turning, "seg_book_pageturnback");
}

void CMagazine::Update() {
    CSimulationObject::Update();
    auto* editor = dynamic_cast<CGameMode_Editor*>(&GetWorld());
    if (!editor || CLoadingScreen::IsLoading()) return;
    bool canBeRead = dynamic_cast<CVChannelActorResource*>(m_pxMesh.Get()) && m_pxMesh->GetInstance() && CountPages();
    // Left is excepted so that the return to the hub is asked for once, not in each further frame.
    if (!canBeRead && m_eState != State::Left) {
        qkPrintf("Magazine: there is nothing to read\n");
        m_eState = State::Left;
        return editor->ReturnToHub();
    }
    switch (m_eState) {
        case State::Closed:
            return Open();
        case State::Reading:
            if (m_xPad->IsPressed(CMenuPad::Back)) return Close();
            // Without a push the page stays the same, and Turn returns at once.
            return Turn(CTurnPages(m_iPage, m_xPad->GetPushX(), CountPages()));
        case State::Opening:
        case State::Turning:
            if (HasMoved()) Read();
            return;
        case State::Closing:
            if (!HasMoved()) return;
            m_eState = State::Left;
            return editor->ReturnToHub();
        case State::Left:
            return;
    }
}
