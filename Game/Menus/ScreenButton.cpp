/*
 * Finds which button a cursor presses. The manager asks its buttons' HitTest for a distance, ranks
 * those that answer and passes the press to the best; Prepare sets at first whether a button can
 * be hit, and ForEachButton changes it for whole panels.
 */
#include "Game/Menus/ScreenButton.h"

#include <cmath>
#include <tuple>

#include "Game/Menus/Cursor.h"
#include "Game/World/NodeWalks.h"

CScreenPoint CGetPointOn(const CVWorldNodeOverlay& overlay, const CScreenPoint& point) {
    CScreenPoint place = CGetOverlayPlace(overlay);
    CVOverlayRectangle r = overlay.GetRectangle();
    // y counts upwards, so it is taken from the top edge. With a pivot at (100, 50), left -32, top
    // 16 and a size of 64 by 32, the point (116, 58) gives (0.75, 0.25).
    return {(point.x - place.x - r.m_fLeft) / overlay.m_fWidth, (r.m_fTop - point.y + place.y) / overlay.m_fHeight};
}

void CScreenButton::Prepare() {
    CVWorldNodeTextureOverlay::Prepare();
    const auto* settings = GetEntityClass<CECButton>();
    m_bHitEnabled = !settings || settings->m_bCanBeHit;
}

std::optional<float> CScreenButton::HitTest(const CCursor& cursor) const {
    const CScreenPoint point = cursor.GetHotSpot(), local = CGetPointOn(*this, point), place = CGetOverlayPlace(*this);
    const bool isOn = local.x >= 0 && local.x <= 1 && local.y >= 0 && local.y <= 1;
    if (!m_bHitEnabled || !isOn) return std::nullopt;
    return std::hypot(point.x - place.x, point.y - place.y);
}

bool CButtonManager::PressButtonAtCursor(CCursor& cursor) const {
    CScreenButton* best = nullptr;
    std::tuple<int, float> bestRank;  // its priority, and how near it is
    for (const ECNodeRef& member : GetMembers()) {
        auto* button = member.As<CScreenButton>();
        const std::optional<float> distance = button ? button->HitTest(cursor) : std::nullopt;
        if (!distance) continue;
        // The distance is negated so that nearer ranks higher: priority 2 at 30 beats priority 1
        // at 5, and at equal priority 12 beats 30. Of equal ranks the later member wins.
        const std::tuple rank(button->GetPriority(), -*distance);
        if (best && rank < bestRank) continue;
        best = button;
        bestRank = rank;
    }
    if (!best) return false;
    cursor.OnButtonPressed(*best);
    best->OnPress(cursor);
    return true;
}

void CButtonManager::ForEachButton(CVWorldNode* panel, bool on, bool visibility, bool siblings) {
    const auto set = [&](CVWorldNode& node) {
        if (visibility && !siblings) node.SetVisible(on);
        if (auto* button = dynamic_cast<CScreenButton*>(&node)) button->SetHitEnabled(on);
    };
    CNodeForEach(panel, set, siblings);
}
