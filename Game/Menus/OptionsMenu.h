// The options of the running game. The player hears and sees each change at once, and can take all of them back.
#pragma once

#include <memory>
#include <vector>

#include "Game/Menus/InGameMenu.h"
#include "Game/Menus/VolumeSound.h"
#include "Game/Progress/Progress.h"
#include "Veltra/Resources/TextureResource.h"

class CVWorldNodeOverlay;
struct CECOptionMenuItem;

class COptionsMenu : public CInGameMenu {
public:
    explicit COptionsMenu(CGameMode_PauseMenu& owner);
    ~COptionsMenu() override;

    Next Update() override;
    void Undo() override;

private:
    struct Row {
        CVWorldNodeOverlay* m_pxLabel;
        const CECOptionMenuItem* m_pxSettings;
        std::unique_ptr<CVolumeSound> m_pxSound;  // of a slider
        Ref<CVTextureResource> m_pxOn, m_pxOff;   // of a switch
        float m_fValue = 0;
    };

    void AddRows();
    void Move(int step);
    void HighlightRow(float scale, float seconds);
    void Slide(int step);
    void Switch();
    Next PressButton();
    void ShowRow(const Row& row) const;

    std::vector<Row> m_axRows;
    size_t m_iRow = 0;
    float m_fTime = 0;  // of the chosen row's pulse
    CSettings m_xBefore;
};
