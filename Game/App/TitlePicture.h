// The picture that greets the player.
#pragma once

// Until the window is closed. False when the disc does not have it.
bool ShowTitlePicture();
