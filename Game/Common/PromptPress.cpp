#include "Game/Common/PromptPress.h"

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Scenes.h"
#include "Veltra/Core/FrameTime.h"

// A thumb needs that to follow the eye: so long after a line has gone, or before one comes, a press still counts for
// it, and nobody can have read a newer one.
constexpr float AMoment = 0.25f;  // seconds

void CPromptPress::Update(CPrompt* shown, Name help, const qmVector& ahead) {
    FollowLine(shown, help, ahead);
    HearButton(ahead);
}

void CPromptPress::FollowLine(CPrompt* shown, Name help, const qmVector& ahead) {
    // A message that soon passes may cover it: A is still for what she stands at.
    if (!shown || !(CIsHelpInFront(help) || CIsHelpCovered(help))) return;
    if (m_xRead.m_pxPrompt != shown) {
        if (m_xRead.m_fUntil - m_xRead.m_fSince > AMoment) m_xReadBefore = m_xRead;
        m_xRead = {shown, g_fTotalTime};
    }
    m_xRead.m_fUntil = g_fTotalTime;
    m_xRead.m_xAhead = ahead;
}

void CPromptPress::HearButton(const qmVector& ahead) {
    const bool isPressed = CHub::Find() && CHub::Get().IsPressed(CPadKey::A);
    const bool isBusy = IsMeantForTalk() || CPrompt::AreHidden() || (!isPressed && CLock::IsLocked(CLocked::People));
    m_fTimeLeft -= g_fFrameTime;
    if (isBusy || m_fTimeLeft <= 0) Forget();
    if (isBusy || !isPressed || m_pxWanted) return;
    constexpr float WayBack = 3, Pause = 0.5f;
    CPrompt* meant = FindMeant(ahead);
    // Whoever presses twice doesn't mean what comes next.
    if (m_pxAccepted && g_fTotalTime - m_fAccepted < Pause && meant != m_pxAccepted) return;
    m_pxWanted = meant;
    m_fTimeLeft = meant ? WayBack : AMoment;
}

// Whoever presses right after the last word of a talk wanted to go on in it.
bool CPromptPress::IsMeantForTalk() {
    constexpr float Afterwards = 0.4f;
    if (CIsConversationRunning()) m_fTalked = g_fTotalTime;
    const float since = g_fTotalTime - m_fTalked;
    return since >= 0 && since < Afterwards;
}

// Who runs up to somebody means him, also before his line has come, and not whom she leaves behind.
bool CPromptPress::WasJustThere(const Line& line) {
    const float since = g_fTotalTime - line.m_fUntil;
    return line.m_pxPrompt && since < AMoment && (since == 0 || !line.m_pxPrompt->IsRunFrom());
}

// Unless she has turned to something else. What only now takes its place can't have been read.
CPrompt* CPromptPress::FindMeant(const qmVector& ahead) const {
    constexpr float SameWay = 0.7f;
    const bool isNew = g_fTotalTime - m_xRead.m_fSince < AMoment && WasJustThere(m_xReadBefore);
    const Line& read = isNew ? m_xReadBefore : m_xRead;
    if (!WasJustThere(read) || qmDot(read.m_xAhead, ahead) <= SameWay) return nullptr;
    const bool isReplaced = CPrompt::IsAnyShown() && read.m_pxPrompt->IsOffered();
    return isReplaced || read.m_pxPrompt->IsStillThere() ? read.m_pxPrompt : nullptr;
}

void CPromptPress::Accept(const CPrompt& prompt) {
    Forget();
    m_xRead = m_xReadBefore = {};
    m_pxAccepted = &prompt;
    m_fAccepted = g_fTotalTime;
}

void CPromptPress::Forget() {
    m_pxWanted = nullptr;
    m_fTimeLeft = 0;
}

void CPromptPress::Forget(const CPrompt& gone) {
    for (Line* line : {&m_xRead, &m_xReadBefore}) {
        if (line->m_pxPrompt == &gone) *line = {};
    }
    if (m_pxWanted == &gone) Forget();
    if (m_pxAccepted == &gone) m_pxAccepted = nullptr;
}
