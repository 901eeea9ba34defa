#include "Game/Menus/ScreenButton.h"

#include <cmath>
#include <tuple>

#include "Game/Common/Sounds.h"
#include "Game/Menus/Cursor.h"

CScreenPoint CGetPointOn(const CVWorldNodeOverlay& overlay, const CScreenPoint& point) {
    CScreenPoint place = CGetOverlayPlace(overlay);
    CVOverlayRectangle r = overlay.GetRectangle();
    return {(point.x - place.x - r.m_fLeft) / overlay.m_fWidth, (r.m_fTop - point.y + place.y) / overlay.m_fHeight};
}

std::optional<float> CScreenButton::HitTest(const CCursor& cursor, float around) const {
    const auto* settings = GetEntityClass<CECButton>();
    if (!Has(CVNodeVisible) || (settings && !settings->m_bCanBeHit)) return std::nullopt;
    auto isOn = [around](float part, float size) { return part * size >= -around && (part - 1) * size <= around; };
    CScreenPoint point = cursor.GetHotSpot(), local = CGetPointOn(*this, point), place = CGetOverlayPlace(*this);
    if (!isOn(local.x, m_fWidth) || !isOn(local.y, m_fHeight)) return std::nullopt;
    return std::hypot(point.x - place.x, point.y - place.y);
}

// Those that are one of a row have a number, and share the text.
Name CScreenButton::GetHelp() const {
    const std::string& name = GetName();
    return Name("TOOL_" + name.substr(0, name.find_last_not_of(" 0123456789") + 1));
}

void CScreenButton::ShowRing(bool show) {
    if (!GetChildren().empty()) GetChildren().back()->SetVisible(show);
}

CScreenButton* CButtonManager::FindButtonAt(const CCursor& cursor, float around) const {
    CScreenButton* best = around > 0 ? FindButtonAt(cursor, 0) : nullptr;
    if (best) return best;
    std::tuple<int, float> bestRank;  // its priority, and how near it is
    for (const ECNodeRef& member : GetMembers()) {
        auto* button = member.As<CScreenButton>();
        std::optional<float> distance = button ? button->HitTest(cursor, around) : std::nullopt;
        if (!distance) continue;
        std::tuple rank(button->GetPriority(), -*distance);
        if (best && rank < bestRank) continue;
        best = button;
        bestRank = rank;
    }
    return best;
}

void CButtonManager::PressButtonAtCursor(CCursor& cursor) const {
    CScreenButton* button = FindButtonAt(cursor);
    if (!button) return;
    CPlaySoundEffect(&GetWorld(), "ge_menu_move.wav");  // also where nothing changes, since it was chosen before
    cursor.OnButtonPressed(*button);
    button->OnPress(cursor);
}
