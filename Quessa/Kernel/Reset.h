// What the console demands of every program: the reset button obeyed, and disc errors told to the player.
#pragma once

// The text of "_DiskError" is one character of this value.
enum class qkDiskStatus : char { Readable, CoverOpen, NoDisc, WrongDisc, Retry, FatalError };

// Raises "_DiskError" and waits while the drive cannot read. True when the player had to do something about it.
bool qkCheckDiskError();

enum class qkResetRequest { None, Restart, Menu };

// Raises "_Reset" when the button, the pads or a request ask for it. True when a reset was carried out or raised.
bool qkCheckReset(qkResetRequest request = qkResetRequest::None);

// Silence, no movie, nothing left to draw.
void qkPrepareReset();
