/*
 * Keeps one number in a buffer of equal bytes, lets the player change it, and saves it to the
 * memory card or loads it. Activate requests the resources and binds the buttons. Render draws the
 * background and then hands each frame to Play or, while m_bTalks is set, to GoOn. Play opens the
 * dialogue through Start; GoOn passes the buttons on to it until it ends, and then logs the
 * number.
 */
#include "Game/App/CardMode.h"

#include <algorithm>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/TextureStage.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/Resources/ResourceManager.h"

namespace {

// These values index the descriptions in Activate and the channels in IsPressed, so both must keep
// the same order.
enum Channel { Accept, Back, Retry, Save, Right, Left };

template <class T, class... Arguments>
Ref<T> Request(std::string_view package, std::string_view name, CVMode* owner, const Arguments&... arguments) {
    // The package comes first, because its id goes into the constructor of the resource, after the
    // type's own arguments.
    Name id = CVPackageManager::Get().Request(package, 4, owner).GetId();
    return CVResourceManager::Get().Request(MakeRef<T>(arguments..., id, Name(name)), owner, false);
}

void DrawQuad(float x, float y, const qColour& top, const qColour& bottom) {
    // x and y are half the size, round the middle of the screen: 256 and 224 give 512 by 448.
    const qdVertex corners[] = {{.x = -x, .y = y, .m_xColour = top},
                                {.x = x, .y = y, .m_xColour = top},
                                {.x = -x, .y = -y, .m_xColour = bottom},
                                {.x = x, .y = -y, .m_xColour = bottom}};
    qdDrawPrimitive(QPRIM_TRISTRIP, corners);
}

}  // namespace

void CCardMode::Activate() {
    SetRequestedServices(CVServiceInput | CVServiceRender, CVServiceInput | CVServiceRender);
    m_pxFont = Request<CVGenericResource<qdFont>>("title", "text", this, CVResourceType::Font);
    m_pxTexts = Request<CVStringTableResource>("save", "SaveGameText", this);
    m_pxBanner = Request<CVTextureResource>("save", "SaveGameBanner", this);
    m_pxIcon = Request<CVTextureResource>("save", "SaveGameIcon", this);

    constexpr CVControllerChannelDesc Channels[] = {{"Accept"}, {"Back"}, {"Retry"}, {"Save"}, {"Right"}, {"Left"}};
    constexpr CVControllerBinding Bindings[] = {{Accept, qiButtonA}, {Back, qiButtonB},    {Retry, qiButtonY},
                                                {Save, qiButtonX},   {Right, qiDPadRight}, {Right, qiDPadDown},
                                                {Left, qiDPadLeft},  {Left, qiDPadUp}};
    m_pxController = &AddController(0, Channels, Bindings);
}

bool CCardMode::IsPressed(int channel) const {
    return m_pxController->GetChannel(size_t(channel)).m_eEvent == qiChannelEvent::Press;
}

void CCardMode::Render() {
    // Play and Start dereference or pass on what is tested here, so nothing is drawn or heard
    // before it is loaded.
    if (!m_pxFont->Get() || !m_pxTexts->GetTable() || !m_pxIcon->Get()) return;
    qdProjectionChange projection(qdProjection::Screen);
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), inFront(QRENDERSTATE_ZFUNC, qdCompareAlways);
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, nullptr);
    DrawQuad(256, 224, {30, 21, 55, 127}, {100, 44, 72, 127});
    DrawQuad(220, 180, {15, 10, 30, 90}, {15, 10, 30, 90});
    // The flag is read once a frame, so the press that opens the dialogue in Play isn't also given
    // to GoOn in that frame.
    m_bTalks ? GoOn() : Play();
}

void CCardMode::Play() {
    // The byte wraps: 255 goes on to 0, and 0 back to 255. All bytes are filled from the first,
    // which makes the buffer whole again after a partial load.
    if (IsPressed(Right)) m_aiGame.fill(uint8_t(m_aiGame[0] + 1));
    if (IsPressed(Left)) m_aiGame.fill(uint8_t(m_aiGame[0] - 1));
    std::u16string text =
        qkSprintfWide(u"Your number is %d.\x1e\x1eLeft, right: change it\x1eX: Save\x1eY: Load", int32_t(m_aiGame[0]));
    qdPrintWide(*m_pxFont->Get(), text, {-200, 100, 400, 200, qdAlignX::Centre, qdAlignY::Centre}, qWhite);
    if (IsPressed(Save)) Start(qGameSaveOperation::Save);
    if (IsPressed(Retry)) Start(qGameSaveOperation::Load);
}

void CCardMode::Start(qGameSaveOperation operation) {
    m_bTalks = true;
    qGameSaveParams params{.m_sFileName = "Number",
                           .m_aiData = m_aiGame,
                           .m_sGameCode = "CITY",
                           .m_sMakerCode = "4C",
                           .m_sComment = "Four in the City",
                           .m_asSlotNames = {u"First number", u"Second number", u"Third number"},
                           .m_sDescription = qkSprintfWide(u"number %d", int32_t(m_aiGame[0])),
                           .m_pxBanner = m_pxBanner->Get(),
                           .m_pxIcon = m_pxIcon->Get(),
                           .m_pxTexts = m_pxTexts->GetTable(),
                           .m_pxFont = m_pxFont->Get()};
    qGameSaveStart(operation, params, qGameSaveThreeSlots);
}

void CCardMode::GoOn() {
    qGameSaveResult result =
        qGameSaveUpdate({IsPressed(Accept), IsPressed(Back), IsPressed(Retry), IsPressed(Right), IsPressed(Left)});
    m_bTalks = result == qGameSaveResult::Running;
    if (m_bTalks) return;
    // The first byte is the measure for the rest. If only 5000 of the 20000 bytes were loaded, the
    // others keep the old number and the count falls short, unless both numbers are the same.
    bool isWhole = std::ranges::count(m_aiGame, m_aiGame[0]) == ptrdiff_t(m_aiGame.size());
    qkPrintf("The number is %d%s\n", m_aiGame[0], isWhole ? "" : " in part");
}
