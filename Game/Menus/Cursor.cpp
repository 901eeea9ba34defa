#include "Game/Menus/Cursor.h"

#include <algorithm>
#include <utility>

#include "Game/Progress/Players.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/World/WorldMode.h"

enum CursorChannel { MoveX, MoveY, Select };

void CCursor::Activate() {
    CVWorldNodeTextureOverlay::Activate();
    m_pxOwnPicture = GetTexture();
}

void CCursor::Join() {
    CVWorldNodeTextureOverlay::Join();
    constexpr CVControllerChannelDesc Channels[] = {{"MoveX"}, {"MoveY"}, {"Select"}};
    constexpr CVControllerBinding Bindings[] = {{MoveX, qiDPadRight, qiDPadLeft},
                                                {MoveX, qiStickX},
                                                {MoveY, qiDPadDown, qiDPadUp},
                                                {MoveY, qiStickY},
                                                {Select, qiButtonA}};
    m_pxPad = &GetWorld().AddController(CPlayers::GetCurrent(), Channels, Bindings);
    SetOwnPicture();
}

void CCursor::Leave() {
    if (m_pxPad) GetWorld().RemoveController(*std::exchange(m_pxPad, nullptr));
    CVWorldNodeTextureOverlay::Leave();
}

void CCursor::Update() {
    if (m_pxPad) Move();
    CVWorldNodeTextureOverlay::Update();
    const auto* settings = GetEntityClass<CECCursor>();
    const auto* buttons = settings ? settings->m_pxButtonManager.As<CButtonManager>() : nullptr;
    if (buttons && m_bCanPress && IsPressed()) buttons->PressButtonAt(*this);
}

bool CCursor::IsPressed() const {
    return m_pxPad && m_pxPad->GetChannel(Select).m_eEvent == qiChannelEvent::Press;
}
bool CCursor::IsHeld() const {
    return m_pxPad && m_pxPad->GetChannel(Select).m_iValue != 0;
}

void CCursor::Move() {
    const auto* settings = GetEntityClass<CECCursor>();
    float speed = (settings ? settings->m_fSpeed : 5) / qiFullScale;
    auto read = [&](CursorChannel channel) { return float(m_pxPad->GetChannel(channel).m_iValue) * speed; };
    CScreenPoint from = CGetOverlayPlace(*this);
    CScreenPoint to{std::clamp(from.x + read(MoveX), -320.f, 320.f), std::clamp(from.y - read(MoveY), -240.f, 240.f)};
    if (to.x == from.x && to.y == from.y) return;
    SetVisible(true);
    FadePosition(to.x, to.y);
}

// ---- Its looks

void CCursor::SetPicture(const Ref<CVTextureResource>& picture, const CScreenPoint& hotSpot) {
    SetTexture(picture);
    m_fPivotX = hotSpot.x;
    m_fPivotY = hotSpot.y;
}

void CCursor::SetOwnPicture() {
    const auto* settings = GetEntityClass<CECCursor>();
    SetPicture(m_pxOwnPicture, settings ? CScreenPoint{settings->m_fHotSpotX, settings->m_fHotSpotY} : CScreenPoint{});
}
