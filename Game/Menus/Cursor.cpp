/*
 * Moves a pointer over the screen from a pad and passes a press on to the button manager that its
 * settings name. Resolve registers the controller with the world and Unresolve takes it back;
 * outside that span the pointer to it is null, which Update tests before it calls Move. Each
 * update moves before it looks for a press.
 */
#include "Game/Menus/Cursor.h"

#include <algorithm>
#include <utility>

#include "Game/Progress/Players.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/World/WorldMode.h"

enum CursorChannel { MoveX, MoveY, Select };

void CCursor::Activate() {
    CVWorldNodeTextureOverlay::Activate();
    // SetDefaultTexture puts this picture back, and Resolve calls it, so it has to be taken
    // before.
    m_pxOwnPicture = GetTexture();
}

void CCursor::Resolve() {
    CVWorldNodeTextureOverlay::Resolve();
    constexpr CVControllerChannelDesc Channels[] = {{"MoveX"}, {"MoveY"}, {"Select"}};
    constexpr CVControllerBinding Bindings[] = {{MoveX, qiDPadRight, qiDPadLeft},
                                                {MoveX, qiStickX},
                                                {MoveY, qiDPadDown, qiDPadUp},
                                                {MoveY, qiStickY},
                                                {Select, qiButtonA}};
    m_pxPad = &GetWorld().AddController(CPlayers::GetCurrent(), Channels, Bindings);
    SetDefaultTexture();
}

void CCursor::Unresolve() {
    if (m_pxPad) GetWorld().RemoveController(*std::exchange(m_pxPad, nullptr));
    CVWorldNodeTextureOverlay::Unresolve();
}

void CCursor::Update() {
    if (m_pxPad) Move();
    CVWorldNodeTextureOverlay::Update();
    if (m_bMayPress && GetButtons() && IsPressed()) GetButtons()->PressButtonAtCursor(*this);
}

const CButtonManager* CCursor::GetButtons() const {
    const auto* settings = GetEntityClass<CECCursor>();
    return settings ? settings->m_pxButtonManager.As<CButtonManager>() : nullptr;
}

bool CCursor::IsPressed() const {
    return m_pxPad && m_pxPad->GetChannel(Select).m_eEvent == qiChannelEvent::Press;
}
bool CCursor::IsHeld() const {
    return m_pxPad && m_pxPad->GetChannel(Select).m_iValue != 0;
}

void CCursor::Move() {
    const auto* settings = GetEntityClass<CECCursor>();
    // Without settings the speed is 5: a channel value of qiFullScale moves the pointer 5 units,
    // half of that 2.5.
    const float step = (settings ? settings->m_fSpeed : 5) / qiFullScale;  // units in each frame
    const int right = m_pxPad->GetChannel(MoveX).m_iValue, down = m_pxPad->GetChannel(MoveY).m_iValue;
    const CScreenPoint from = CGetOverlayPlace(*this);
    const CScreenPoint to{std::clamp(from.x + float(right) * step, -320.f, 320.f),
                          std::clamp(from.y - float(down) * step, -240.f, 240.f)};
    // Without a real change the pointer stays as it was, even hidden; the first movement shows it.
    if (to.x == from.x && to.y == from.y) return;
    SetVisible(true);
    SetEnabled(true);
    FadePosition(to.x, to.y);
}

// ---- Its looks

void CCursor::SetTexture(const Ref<CVTextureResource>& picture, const CScreenPoint& hotSpot) {
    CVWorldNodeTextureOverlay::SetTexture(picture);
    m_xHotSpot = hotSpot;
}

void CCursor::SetDefaultTexture() {
    const auto* settings = GetEntityClass<CECCursor>();
    SetTexture(m_pxOwnPicture, settings ? CScreenPoint{settings->m_fHotSpotX, settings->m_fHotSpotY} : m_xHotSpot);
}

CScreenPoint CCursor::GetHotSpot() const {
    const CScreenPoint place = CGetOverlayPlace(*this);
    // The pivot lies at the overlay's place. With a width of 32, a pivot of 0.5 and a hot spot of
    // 0, the point is 16 units to the left of it.
    return {place.x + m_fWidth * (m_xHotSpot.x - m_fPivotX), place.y - m_fHeight * (m_xHotSpot.y - m_fPivotY)};
}
