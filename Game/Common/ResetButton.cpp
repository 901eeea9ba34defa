/*
 * Turns the _Reset event into a flag that the game can take, or into a restart of the console when
 * the disc can't be relied on.
 */
#include "Game/Common/ResetButton.h"

#include "Console/Disc.h"
#include "Console/Machine.h"
#include "Game/Common/DiskErrors.h"

CResetButton::CResetButton() : m_xListener("_Reset", [this](const qkEvent&) { OnReset(); }) {}

void CResetButton::OnReset() {
    const CDiskErrors* errors = CDiskErrors::Find();
    bool isReadable = Console::GetDriveStatus() == Console::DriveStatus::Ready ||
                      Console::GetDriveStatus() == Console::DriveStatus::Busy;
    // Without an error object the drive's status alone decides.
    if (!isReadable || (errors && errors->WasCoverOpen())) Console::Reset(Console::ResetKind::Restart);
    m_bPressed = true;
}
