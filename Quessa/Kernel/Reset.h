// What the console demands of every program: the reset button obeyed, and disc errors told to the player.
#pragma once

// The text of "_DiskError" is one character of this value.
enum class qkDiskStatus : char { Readable, CoverOpen, NoDisc, WrongDisc, Retry, FatalError };

// Raises "_DiskError" over and over while the drive cannot read. True when the player had to do something about it.
// Nothing happens while another event is being raised: its listeners may draw frames of their own.
bool qkCheckDiskError();

enum class qkResetRequest { None, Restart, Menu };

// Raises "_Reset" when the button, a pad or a request asks for it; without a listener the console itself is reset. True
// when it was raised.
bool qkCheckReset(qkResetRequest request = qkResetRequest::None);
void qkForgetReset();  // gives up a reset that was asked for but has not come yet

// Stops all sounds and finishes all drawing, as the console wants it before a reset.
void qkPrepareReset();
