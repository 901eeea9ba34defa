#include "Game/Hub/HeadUpDisplay.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/OverPicture.h"
#include "Game/Common/Scenes.h"
#include "Game/Hub/Signs.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Overlays/OverlaySet.h"
#include "Veltra/Overlays/StringOverlay.h"

constexpr float FadeTime = 0.5f;

void CHeadUpDisplay::Begin() {
    Show(false, 0);
    HideWay();
}

CVWorldNodeOverlaySet* CHeadUpDisplay::GetCounters() const {
    return dynamic_cast<CVWorldNodeOverlaySet*>(m_xWorld.FindNode("InGame Overlay Set"));
}

void CHeadUpDisplay::Show(bool on, float seconds) {
    if (on && CLock::IsLocked(CLocked::Counters)) return;
    m_fTimeLeft = 0;
    m_bHides = !on;
    CVWorldNodeOverlaySet* counters = GetCounters();
    if (!counters) return;
    counters->GetContainer().FadeAlpha(on ? 127.0f : 0, {}, seconds);
    if (on || seconds == 0) SetCountersVisible(on);
}

// They lie where a camera tells how near it looks.
void CHeadUpDisplay::SetCountersVisible(bool visible) {
    if (CVWorldNode* counters = GetCounters()) counters->SetVisible(visible);
    if (CVWorldNode* viewfinder = m_xWorld.FindNode("Viewfinder Set")) viewfinder->SetVisible(!visible);
}

// From the first thing in it that is seen to the last.
static CVOverlayRectangle FindVisibleRow(const CVWorldNode& container) {
    std::optional<CVOverlayRectangle> row;
    for (const auto& child : container.GetChildren()) {
        const auto* overlay = dynamic_cast<const CVWorldNodeOverlay*>(child.get());
        if (!overlay || !overlay->Has(CVNodeVisible)) continue;
        const auto corners = overlay->GetCorners();
        const CVOverlayRectangle place{corners[0].x, corners[2].x, corners[0].y, corners[2].y};
        if (!row) row = place;
        row = {std::min(row->m_fLeft, place.m_fLeft), std::max(row->m_fRight, place.m_fRight),
               std::max(row->m_fTop, place.m_fTop), std::min(row->m_fBottom, place.m_fBottom)};
    }
    return row.value_or(CVOverlayRectangle());
}

// Its panel is no wider than the words.
void CHeadUpDisplay::ShowName(const std::u16string& name, const CVOverlayRectangle& banner) const {
    constexpr float Ends = 44;
    const float widest = banner.m_fRight - banner.m_fLeft, up = (banner.m_fTop + banner.m_fBottom) / 2;
    auto* text = dynamic_cast<CVWorldNodeStringOverlay*>(m_xWorld.FindNode("Current Task Name"));
    auto* panel = dynamic_cast<CVWorldNodeOverlay*>(m_xWorld.FindNode("Task Name Panel"));
    if (!text || !panel) return;
    const bool isNew = text->GetText() != name;
    text->SetText(name);
    // How wide it is turns out when it is drawn. Until the next frame the arrow stands where the one before ended.
    constexpr float Unseen = 1, Opaque = 127;
    const float width = std::min(text->GetLayout().m_fWidth + Ends, widest);
    const float alpha = isNew || panel->m_fWidth != width ? Unseen : Opaque;
    panel->m_fWidth = width;
    for (CVWorldNodeOverlay* overlay : {panel, static_cast<CVWorldNodeOverlay*>(text)}) {
        overlay->FadePosition(banner.m_fLeft + panel->m_fWidth / 2, up);
        overlay->FadeAlpha(alpha);
    }
}

// For the name of the task. A photo leaves room beside it.
static CVOverlayRectangle FindBanner() {
    const float aside = CGetHidden(COver::Face, CBanner) > 0 ? 122 : 0;
    return {CBanner.m_fLeft + aside, CBanner.m_fRight + aside, CBanner.m_fTop, CBanner.m_fBottom};
}

void CHeadUpDisplay::Update() {
    ShowChange();
    const CHubPlayer* girl = CGetPlayedGirl();
    const bool isInPicture = girl && girl->IsSeen();  // and not behind a camera
    if (isInPicture) CLieOver(COver::Face, CFindHead(*girl));
    UpdateCounters();
    const CVOverlayRectangle banner = FindBanner();
    const bool showsName = UpdateName(banner);
    UpdateTaskCounts(banner, showsName, isInPicture);
}

void CHeadUpDisplay::UpdateCounters() {
    if (m_fTimeLeft > 0) {
        m_fTimeLeft -= g_fFrameTime;
        if (m_fTimeLeft <= 0 || CIsSceneRunning() || CLock::IsLocked(CLocked::Counters)) Show(false, FadeTime);
    }
    CVWorldNodeOverlaySet* counters = GetCounters();
    if (m_bHides && counters && counters->GetContainer().m_axChannels[CVOverlayAlpha].Get() == 0) {
        SetCountersVisible(false);
    }
    const CVWorldNode* pet = m_xWorld.FindNode("Pet Overlay");
    const bool showsPet = pet && pet->Has(CVNodeVisible);
    if (!m_bHides) CLieOver(COver::Counters, {showsPet ? 75.0f : 150, 290, 206, 90});  // it is the broadest
}

// The player's wish, or her task, or who waits for her. False: there is no room for it, or nothing to name.
bool CHeadUpDisplay::UpdateName(const CVOverlayRectangle& banner) const {
    CVWorldNode* task = m_xWorld.FindNode("Task Status Overlay Set");
    const auto* arrow = CDirectionIndicator::Find(m_xWorld);
    std::u16string name(arrow ? arrow->GetWish() : u"");
    if (name.empty() && !(arrow && arrow->IsInvited())) name = m_sTaskName;
    if (name.empty() && arrow) name = arrow->GetInvitation();
    ShowName(name, banner);
    const bool isWanted = !name.empty() && !CLock::IsLocked(CLocked::TaskName) && !CIsConversationRunning();
    const bool showsName = isWanted && CLieOver(COver::TaskName, banner);
    if (task) task->SetVisible(showsName);
    return showsName;
}

// They stand below its name or a headline, or else at the very top: there they cover no face.
void CHeadUpDisplay::UpdateTaskCounts(const CVOverlayRectangle& banner, bool showsName, bool isInPicture) const {
    auto* counts = dynamic_cast<CVWorldNodeOverlay*>(m_xWorld.FindNode("Task Container"));
    if (!counts) return;
    constexpr float Line = 46;
    const CVOverlayRectangle below{banner.m_fLeft, banner.m_fRight, banner.m_fTop - Line, banner.m_fBottom - Line};
    const bool hidesLess = CGetHidden(COver::TaskName, below) < CGetHidden(COver::TaskName, banner);
    const bool isBelow = showsName || (isInPicture && hidesLess);
    counts->FadePosition(banner.m_fLeft - CBanner.m_fLeft, isBelow ? 0 : Line);
    const CVOverlayRectangle row = FindVisibleRow(*counts);
    const bool hidesModel = !isInPicture && CGetHidden(COver::TaskCounts, row) > 0;
    counts->FadeAlpha(CIsSceneRunning() ? 0.0f : hidesModel ? 40.0f : 128.0f, {}, hidesModel ? 0.2f : 0);
    if (!CIsSceneRunning()) CLieOver(COver::TaskCounts, row);
}

void CHeadUpDisplay::SetNumber(std::string_view node, int number) const {
    if (auto* text = dynamic_cast<CVWorldNodeStringOverlay*>(m_xWorld.FindNode(node))) text->SetInteger(number);
}

void CHeadUpDisplay::ShowCounters() {
    if (const CProgress* progress = CProgress::Find()) {
        SetNumber("Token Count Overlay", m_iTokens = progress->GetTokens());
        SetNumber("Sparklez Count Overlay", m_iMoney = progress->GetMoney());
    }
    Show(true, FadeTime);
    constexpr float Seconds = 5;
    m_fTimeLeft = Seconds;
}

// What she earns while it can't be shown is news as soon as it can.
void CHeadUpDisplay::ShowChange() {
    const CProgress* progress = CProgress::Find();
    if (!progress || CIsSceneRunning() || CLock::IsLocked(CLocked::Counters)) return;
    if (progress->GetMoney() != m_iMoney || progress->GetTokens() != m_iTokens) ShowCounters();
}

void CHeadUpDisplay::ShowTokens(bool on) {
    if (CVWorldNode* tokens = m_xWorld.FindNode("Token Background Overlay")) tokens->SetVisible(on);
}

void CHeadUpDisplay::HideWay() {
    if (CVWorldNode* task = m_xWorld.FindNode("Task Status Overlay Set")) task->SetVisible(false);
    if (CVWorldNode* arrow = CDirectionIndicator::Find(m_xWorld)) arrow->SetVisible(false);
}

void CHeadUpDisplay::ShowPhotoHelp(bool on, bool canLeave) {
    CHideHelp("TAKEPHOTO");
    CHideHelp("TAKEPHOTO_INCLUDING_EXIT");
    if (on) CShowHelp(canLeave ? Name("TAKEPHOTO_INCLUDING_EXIT") : Name("TAKEPHOTO"), CPhotoHelp);
    m_xIconLock = on ? CLock(CLocked::Icons) : CLock();
    if (on) Show(false, 0);
}
