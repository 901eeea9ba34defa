/*
 * Plays the credits as a chain of states that Update drives. Loading finds the settings, the title
 * and a hidden pattern line, which AddLines clones into at most 16 lines. When the title's time is
 * up, Rise moves these lines upwards and gives those that leave at the top the next text, so a few
 * nodes serve a table of unknown length. The last text leaving, a button or a failed load ends it,
 * and the flow returns to the front end.
 */
#include "Game/FrontEnd/BackEnd.h"

#include "Game/Common/Flow.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Music.h"
#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/EngineObject.h"

constexpr size_t LineCount = 16;

// All lines follow this entry of their table.
constexpr Name FirstText = 0x543da503_name;

CGameMode_BackEnd::CGameMode_BackEnd() : CGameMode_World("CGameMode_BackEnd"), m_xPad(*this, 0) {
    SetWorldName("BackEnd");
    SetRequestedServices(~0u, CVServiceInput);
    SetBlockedServices(~0u, CVServiceInput | CVServiceUpdate | CVServiceRender);
}

size_t CGameMode_BackEnd::CountTexts() const {
    const auto* table = m_pxSettings ? m_pxSettings->m_pxTexts.Get() : nullptr;
    size_t count = 0;
    while (table && table->FindString(FirstText, count)) ++count;
    return count;
}

void CGameMode_BackEnd::OnPackagesLoaded() {
    CGameMode_World::OnPackagesLoaded();
    qkPrintf("Screen: credits\n");
    CSetMusicTrack({});  // it has its own
    if (GetGlobalSector()) m_pxSettings = dynamic_cast<CECBackEndWorldSector*>(GetGlobalSector()->GetEntityClass());
    if (m_pxSettings) m_pxTitle = m_pxSettings->m_pxTitle.As<CVWorldNodeOverlay>();
    if (m_pxTitle) m_pxTitle->FadeAlpha(0);
    AddLines();
    // The state stays Covered until this runs, so the title's time does not pass behind the
    // loading screen.
    auto begin = [this] {
        m_eState = State::Title;
        if (m_pxTitle) m_pxTitle->FadeAlpha(127, CVCurve::Linear, 0.5f);
    };
    if (CLoadingScreen::IsUp())
        CLoadingScreen::Get().EndLoadingScreen(begin);
    else
        begin();
}

void CGameMode_BackEnd::AddLines() {
    auto* pattern = m_pxSettings ? m_pxSettings->m_pxCredits.As<CVWorldNodeStringOverlay>() : nullptr;
    if (!pattern) return;
    pattern->SetVisible(false);
    float y = pattern->m_axChannels[CVOverlayY].Get();
    size_t count = std::min(LineCount, CountTexts());
    for (; m_iNextText < count; ++m_iNextText) {
        auto* node =
            dynamic_cast<CVWorldNodeStringOverlay*>(pattern->Clone(*pattern->GetSector(), pattern->GetParent()));
        if (!node) return;
        node->SetStringTable(m_pxSettings->m_pxTexts.Get(), FirstText, uint32_t(m_iNextText));
        node->FadeAlpha(0);
        node->SetVisible(true);
        // Larger values are higher up. With a first line at -300 and a line height of 20, the
        // third one starts at -340.
        m_axLines.push_back({node, y - m_pxSettings->m_fLineHeight * float(m_iNextText), m_iNextText});
    }
}

void CGameMode_BackEnd::Show(Line& line, bool show) const {
    line.m_bShown = show;
    line.m_pxNode->FadeAlpha(show ? 127 : 0, CVCurve::Linear, 0.5f);
}

void CGameMode_BackEnd::Rise() {
    const auto height = float(CVEngineObject::Get().m_iScreenHeight);
    // On a screen 480 high a line appears above -192, fades out from 144 and is reused above 240.
    const float appearsAt = -0.4f * height, fadesAt = 0.3f * height, leavesAt = 0.5f * height;
    const size_t count = CountTexts();
    for (Line& line : m_axLines) {
        line.m_fY += m_pxSettings->m_fSpeed * g_fFrameTime;
        if (line.m_fY > leavesAt && line.m_iText < count) {
            // Must be checked before the index is overwritten. From then on the index equals
            // count, which keeps a finished line from being taken again.
            if (line.m_iText + 1 == count) m_eState = State::Over;
            line.m_iText = count;  // it has gone
            if (m_iNextText < count) {
                // Going down by the height of the whole column puts it right below the lowest
                // line: 16 lines of 20 make 320.
                line.m_fY -= m_pxSettings->m_fLineHeight * float(m_axLines.size());
                line.m_iText = m_iNextText++;
                line.m_pxNode->SetStringId(FirstText, uint32_t(line.m_iText));
            }
        }
        line.m_pxNode->FadeY(line.m_fY);
        bool isInView = line.m_fY > appearsAt && line.m_fY < fadesAt;
        if (isInView != line.m_bShown) Show(line, isInView);
    }
    if (m_axLines.empty()) m_eState = State::Over;
}

void CGameMode_BackEnd::Update() {
    CGameMode_World::Update();
    bool isPressed =
        m_xPad.IsPressed(CMenuPad::Accept) || m_xPad.IsPressed(CMenuPad::Back) || m_xPad.IsPressed(CMenuPad::Start);
    switch (m_eState) {
        case State::Covered:
            if (GetLoadState() == CVLoadState::Failed) m_eState = State::Over;
            break;
        case State::Title:
            m_fTime += g_fFrameTime;
            if (m_fTime <= 2) break;
            if (m_pxTitle) m_pxTitle->FadeAlpha(0, CVCurve::Linear, 0.5f);
            m_eState = State::Lines;
            break;
        case State::Lines:
            Rise();
            break;
        case State::Over:
            return;
    }
    // Buttons count during the title as well as the lines, but not while the screen is still
    // covered.
    if (isPressed && m_eState != State::Covered) m_eState = State::Over;
    CFlow* flow = CFlow::Find();
    if (m_eState == State::Over && flow) flow->ExitToFrontEnd();
}
