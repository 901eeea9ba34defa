#include "Quessa/Kernel/Reset.h"

#include "Console/Console.h"
#include "Console/Disc.h"
#include "Console/Graphics.h"
#include "Console/Machine.h"
#include "Console/Pads.h"
#include "Console/Video.h"
#include "Quessa/Input/InputMap.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Sound/Sample.h"
#include "Quessa/Sound/Stream.h"

static qkResetRequest s_ePending = qkResetRequest::None;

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

bool qkCheckDiskError() {
    if (qkIsRaisingEvent()) return false;
    bool seen = false;
    while (true) {
        qkDiskStatus status = GetDiskStatus();
        if (status == qkDiskStatus::Readable) return seen;
        seen |= status != qkDiskStatus::NoDisc && status != qkDiskStatus::WrongDisc;
        qsCloseAllStreams();
        uint32_t retrace = Console::GetRetraceCount();
        qkGenerateEvent("_DiskError", {reinterpret_cast<const char*>(&status), 1});
        qiUpdateMaps(1 / 60.0f);
        qkCheckReset();
        // A listener that shows frames has waited already.
        if (Console::GetRetraceCount() == retrace) Console::WaitForRetrace();
    }
}

void qkPrepareReset() {
    qsStopAllVoices();
    qsCloseAllStreams();
    Console::FinishDrawing();
}

[[noreturn]] static void ResetConsole(Console::ResetKind kind) {
    Console::SetVideoBlack(true);
    Console::WaitForRetrace();
    Console::Reset(kind);
}

bool qkCheckReset(qkResetRequest request) {
    if (GetDiskStatus() == qkDiskStatus::FatalError) return false;
    if (s_ePending != qkResetRequest::None) request = s_ePending;
    bool isAskedByPad = qiTakeResetCombination();
    if (isAskedByPad) request = qkResetRequest::Restart;
    // It counts when it is let go.
    if (Console::IsResetButtonPressed()) {
        s_ePending = request == qkResetRequest::None ? qkResetRequest::Restart : request;
        return false;
    }
    if (request == qkResetRequest::None) return false;

    for (int port = 0; port < Console::PadCount; ++port) Console::SetPadMotor(port, false);
    s_ePending = qkResetRequest::None;
    qkPrepareReset();
    if (!Console::IsSameDisc()) {
        qkPrintf("Disk changed: Forcing hardware reset\n");
        ResetConsole(Console::ResetKind::Restart);
    }
    if (request == qkResetRequest::Menu) ResetConsole(Console::ResetKind::Menu);

    qkPrintf("Attempting software reset\n");
    if (!qkHasEventListener("_Reset")) {
        qkPrintf("No event setup: Forcing hardware reset\n");
        ResetConsole(Console::ResetKind::Restart);
    }
    qkGenerateEvent("_Reset", isAskedByPad ? "1" : "0");
    return true;
}
