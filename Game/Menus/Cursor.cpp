#include "Game/Menus/Cursor.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Players.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/World/WorldMode.h"

enum CursorChannel { MoveX, MoveY, Select, StepX, StepY };

void CCursor::Activate() {
    CVWorldNodeTextureOverlay::Activate();
    m_pxOwnPicture = GetTexture();
}

void CCursor::Join() {
    CVWorldNodeTextureOverlay::Join();
    constexpr CVControllerChannelDesc Channels[] = {
        {"MoveX"}, {"MoveY"}, {"Select"}, {"StepX", qiAutoRepeat}, {"StepY", qiAutoRepeat}};
    constexpr CVControllerBinding Bindings[] = {{MoveX, qiDPadRight, qiDPadLeft},
                                                {MoveX, qiStickX},
                                                {MoveY, qiDPadDown, qiDPadUp},
                                                {MoveY, qiStickY},
                                                {Select, qiButtonA},
                                                {StepX, qiDPadRight, qiDPadLeft},
                                                {StepY, qiDPadDown, qiDPadUp}};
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
    if (m_bMayPress && GetButtons() && IsPressed()) GetButtons()->PressButtonAtCursor(*this);
}

void CCursor::NameButton(std::string_view line, Name otherwise) const {
    auto* help = CFindTextOverlay(GetWorld(), line);
    const CScreenButton* button = GetButtons() ? GetButtons()->FindButtonAt(*this) : nullptr;
    const Name name = button ? button->GetHelp() : Name();
    if (help) help->SetStringId(CFindOptionalText(name).empty() ? otherwise : name);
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

// On a long way it speeds up. On buttons and while it works it stays as exact as it sets off.
float CCursor::ChoosePace(bool isMoving) {
    constexpr float Calm = 5, Growth = 0.5f;  // units a frame
    const auto* settings = GetEntityClass<CECCursor>();
    const bool isOnButton = GetButtons() && GetButtons()->FindButtonAt(*this, 0);
    m_iFramesOfWay = isMoving && !isOnButton && !IsHeld() ? m_iFramesOfWay + 1 : 0;
    const float pace = Calm + Growth * float(std::max(m_iFramesOfWay - m_iCalmFrames, 0));
    return std::min(pace, settings ? settings->m_fSpeed : Calm);
}

static CScreenPoint GetMiddle(const CScreenButton& button, int row) {
    const CVOverlayRectangle edges = button.GetRectangle();
    const CScreenPoint place = CGetOverlayPlace(button);
    const float height = button.m_fHeight / float(button.CountRows());
    return {place.x + (edges.m_fLeft + edges.m_fRight) / 2, place.y + edges.m_fTop - height * (float(row) + 0.5f)};
}

// The nearest one on that side. Whether a button is hidden, or can't be pressed now, is seen from its own place.
std::optional<CScreenPoint> CCursor::FindNextPlace(const CScreenButton* here, float right, float up) {
    const CScreenPoint from = GetHotSpot();
    std::optional<CScreenPoint> next;
    float shortest = std::numeric_limits<float>::max();
    auto consider = [&](const CScreenPoint& to, const CScreenButton* button) {
        constexpr float Apart = 8;
        const float ahead = (to.x - from.x) * right + (to.y - from.y) * up;
        const float aside = std::abs((to.x - from.x) * up) + std::abs((to.y - from.y) * right);
        if (ahead <= std::max(aside / 2, Apart) || ahead + aside >= shortest) return;
        FadePosition(to.x, to.y);
        if (GetButtons()->FindButtonAt(*this) != button) return;
        shortest = ahead + aside;
        next = to;
    };
    for (const ECNodeRef& member : GetButtons()->GetMembers()) {
        const auto* button = member.As<CScreenButton>();
        const int rows = button ? button->CountRows() : 0;
        for (int row = 0; row < rows && (rows > 1 || button != here); ++row) consider(GetMiddle(*button, row), button);
    }
    if (const auto work = GetWorkplace()) consider(*work, nullptr);
    FadePosition(from.x, from.y);
    return next;
}

// The directional pad goes from button to button, and moves freely where there is none.
bool CCursor::Step() {
    const qiChannel &x = m_pxPad->GetChannel(StepX), &y = m_pxPad->GetChannel(StepY);
    if (x.m_iValue == 0 && y.m_iValue == 0) m_bSteps = false;
    const bool isPressed = x.m_eEvent != qiChannelEvent::None || y.m_eEvent != qiChannelEvent::None;
    if (!isPressed || IsHeld() || !GetButtons()) return m_bSteps;
    const CScreenButton* here = GetButtons()->FindButtonAt(*this);
    if (!here && IsAtWork()) return m_bSteps;
    const float right = x.m_iValue ? std::copysign(1.f, float(x.m_iValue)) : 0;
    const float up = right == 0 && y.m_iValue ? -std::copysign(1.f, float(y.m_iValue)) : 0;
    const std::optional<CScreenPoint> next = FindNextPlace(here, right, up);
    if (next) FadePosition(next->x, next->y);
    return m_bSteps |= next.has_value();
}

// From her work the directional pad comes to a button, and stays there until it is let go.
void CCursor::CatchButton() {
    const bool isPad = m_pxPad->GetChannel(StepX).m_iValue != 0 || m_pxPad->GetChannel(StepY).m_iValue != 0;
    if (!isPad || IsHeld() || !GetButtons() || !GetWorkplace()) return;
    const CScreenButton* button = GetButtons()->FindButtonAt(*this, 0);
    if (!button) return;
    const int rows = button->CountRows();
    const float height = CGetPointOn(*button, GetHotSpot()).y;
    const CScreenPoint place = GetMiddle(*button, std::clamp(int(height * float(rows)), 0, rows - 1));
    FadePosition(place.x, place.y);
    m_bSteps = true;
}

void CCursor::Move() {
    if (Step()) return;
    const int right = m_pxPad->GetChannel(MoveX).m_iValue, down = m_pxPad->GetChannel(MoveY).m_iValue;
    const float step = ChoosePace(right != 0 || down != 0) / qiFullScale;
    CScreenPoint from = CGetOverlayPlace(*this);
    CScreenPoint to{std::clamp(from.x + float(right) * step, -320.f, 320.f),
                    std::clamp(from.y - float(down) * step, -240.f, 240.f)};
    if (to.x == from.x && to.y == from.y) return;
    SetVisible(true);
    FadePosition(to.x, to.y);
    CatchButton();
}

void CCursor::Beckon(const std::function<bool(const CScreenButton&)>& isWanted) {
    if (!GetButtons()) return;
    constexpr float Growth = 0.085f, Touched = 1.1f;
    constexpr uint32_t Breath = 60;  // frames
    const float swelling = 1 + Growth * (1 + qmSin(2 * qmPi * float(GetWorld().GetFrame() % Breath) / Breath));
    const CScreenButton* touched = GetButtons()->FindButtonAt(*this);
    for (const ECNodeRef& member : GetButtons()->GetMembers()) {
        auto* button = member.As<CScreenButton>();
        if (!button) continue;
        const float scale = button == touched ? Touched : isWanted(*button) ? swelling : 1;
        button->FadeScale(scale, scale);
    }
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
