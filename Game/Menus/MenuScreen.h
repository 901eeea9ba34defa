// A set of overlays that shows while this lives, and the list in it to choose from.
#pragma once

#include <optional>
#include <string_view>

class CMenuPad;
class COverlayMenu;
class CVMode_World;
class CVWorldNode;

class CMenuScreen {
public:
    CMenuScreen(CVMode_World& world, std::string_view overlays, std::string_view menu = {});
    ~CMenuScreen();
    CMenuScreen(const CMenuScreen&) = delete;

    void Show(bool on);  // hides it while something else covers it
    std::optional<size_t> TakeChoice();
    bool IsBackPressed(const CMenuPad& pad) const;  // that is heard, too

    COverlayMenu* const m_pxMenu;  // null: it has none

private:
    CVMode_World& m_xWorld;
    CVWorldNode* m_pxOverlays;
    std::optional<size_t> m_xChoice;
};
