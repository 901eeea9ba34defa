/*
 * Watches the drive and the reset button and answers with events, or with a reset of the console
 * itself. While the drive reports an error, qkCheckDiskError loops and calls qkCheckReset in each
 * round, so that a reset still works during the error. A request waits in two static variables
 * until the button is up and the card is idle. It is then taken out and either raised as "_Reset"
 * or given to ResetConsole, which does not return.
 */
#include "Quessa/Kernel/Reset.h"

#include <optional>
#include <utility>

#include "Console/Card.h"
#include "Console/Console.h"
#include "Console/Disc.h"
#include "Console/Graphics.h"
#include "Console/Machine.h"
#include "Console/Video.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Modules.h"

static qkResetRequest s_ePending = qkResetRequest::None;
static bool s_bAskedByPad = false;

static qkDiskStatus GetDiskStatus() {
    switch (Console::GetDriveStatus()) {
        case Console::DriveStatus::CoverOpen:
            return qkDiskStatus::CoverOpen;
        case Console::DriveStatus::NoDisc:
            return qkDiskStatus::NoDisc;
        case Console::DriveStatus::WrongDisc:
            return qkDiskStatus::WrongDisc;
        case Console::DriveStatus::Retry:
            return qkDiskStatus::Retry;
        case Console::DriveStatus::FatalError:
            return qkDiskStatus::FatalError;
        default:
            return qkDiskStatus::Readable;
    }
}

namespace {
struct VideoPause {  // a movie goes on where it was
    VideoPause() { g_xKernelModules.m_pfnPauseVideo(); }
    ~VideoPause() { g_xKernelModules.m_pfnResumeVideo(); }
};
}  // namespace

bool qkCheckDiskError() {
    if (qkIsRaisingEvent()) return false;
    bool seen = false;
    std::optional<VideoPause> pause;
    while (true) {
        qkDiskStatus status = GetDiskStatus();
        if (status == qkDiskStatus::Readable) return seen;
        // A missing or wrong disc alone neither pauses the movie nor counts as seen. Once another
        // error has begun the pause, it lasts until the function returns: cover open, no disc,
        // readable gives true.
        if (status != qkDiskStatus::NoDisc && status != qkDiskStatus::WrongDisc) {
            seen = true;
            if (!pause) pause.emplace();
        }
        uint32_t retrace = Console::GetRetraceCount();
        // The text is the raw value and not a digit: WrongDisc is the character with code 3. It
        // has no terminator, so the length of 1 is given.
        qkGenerateEvent("_DiskError", {reinterpret_cast<const char*>(&status), 1});
        g_xKernelModules.m_pfnUpdateControls(1 / 60.0f);
        qkCheckReset();
        g_xKernelModules.m_pfnCloseStreams();
        // A listener that shows frames has waited already.
        if (Console::GetRetraceCount() == retrace) Console::WaitForRetrace();
    }
}

void qkPrepareReset() {
    g_xKernelModules.m_pfnStopEverything();
    Console::FinishDrawing();
}

[[noreturn]] static void ResetConsole(Console::ResetKind kind) {
    Console::SetVideoBlack(true);
    Console::WaitForRetrace();
    Console::Reset(kind);
}

void qkForgetReset() {
    s_ePending = qkResetRequest::None;
    s_bAskedByPad = false;
}

bool qkCheckReset(qkResetRequest request) {
    // After a fatal drive error a new request is not even stored.
    if (GetDiskStatus() == qkDiskStatus::FatalError) return false;
    // The earlier request wins: Restart asked for while Menu is pending leaves Menu. The pad's
    // combination below replaces either.
    if (s_ePending == qkResetRequest::None) s_ePending = request;
    if (g_xKernelModules.m_pfnTakeResetCombination()) {
        s_ePending = qkResetRequest::Restart;
        s_bAskedByPad = true;
    }
    // The button counts when it is let go.
    if (Console::IsResetButtonPressed()) {
        // Remembered while the button is down, so the first call after its release goes on. A
        // pending Menu stays, and the button cancels the pad's mark.
        if (s_ePending == qkResetRequest::None) s_ePending = qkResetRequest::Restart;
        s_bAskedByPad = false;
        return false;
    }
    // With the card in use the request stays pending and is tried again at the next call.
    if (s_ePending == qkResetRequest::None || Console::IsCardInUse()) return false;

    // Both are cleared before the event, so a listener that calls qkCheckReset does not set off
    // the same reset again.
    request = std::exchange(s_ePending, qkResetRequest::None);
    bool isAskedByPad = std::exchange(s_bAskedByPad, false);
    g_xKernelModules.m_pfnStopRumble();
    qkPrepareReset();
    const bool isOtherDisc = !Console::IsSameDisc();
    if (isOtherDisc) qkPrintf("Disk changed: Forcing hardware reset\n");
    if (request == qkResetRequest::Menu) ResetConsole(Console::ResetKind::Menu);
    // Only a Restart request with the same disc gets past this line.
    if (isOtherDisc) ResetConsole(Console::ResetKind::Restart);

    qkPrintf("Attempting software reset\n");
    if (!qkHasEventListener("_Reset")) {
        qkPrintf("No event setup: Forcing hardware reset\n");
        ResetConsole(Console::ResetKind::Restart);
    }
    qkGenerateEvent("_Reset", isAskedByPad ? "1" : "0");
    return true;
}
