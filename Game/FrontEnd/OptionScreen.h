// The options before a game. The player hears and sees each change at once; B takes all of them back.
#pragma once

#include "Game/FrontEnd/MenuScreens.h"
#include "Game/Menus/VolumeSound.h"
#include "Game/Progress/Progress.h"

class COptionScreen : public CFrontEndScreen {
public:
    explicit COptionScreen(CGameMode_FrontEnd& mode);
    CFrontEndScreenId Update() override;
    void Undo() override;

private:
    void ShowVolume(std::string_view name, int volume, float seconds) const;
    void ShowSwitch(std::string_view name, bool isOn) const;
    void ShowAll(float seconds) const;
    void ChangeVolume(size_t row, int direction);
    void ChangeSwitch(size_t row, bool on);

    CSettings m_xBefore;
    CVolumeSound m_xSound, m_xSpeech;
};
