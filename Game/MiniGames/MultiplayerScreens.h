// What two players see after each has chosen a girl: which game they play, or whose girl is dressed first, and how.
#pragma once

#include <memory>

#include "Game/Menus/MenuScreen.h"

enum class CMultiplayerScreenId {
    None,  // what was chosen begins
    Girls,
    Game,
    Character,
    Customisation
};

class CMultiplayerScreen : public CMenuScreen {
public:
    // The current player has it.
    CMultiplayerScreen(CVMode_World& world, const CMenuPad& pad, std::string_view overlays, std::string_view menu);
    virtual ~CMultiplayerScreen() = default;

    // Null: that is no screen.
    static std::unique_ptr<CMultiplayerScreen> Create(CMultiplayerScreenId id, CVMode_World& world,
                                                      const CMenuPad& pad);

    virtual CMultiplayerScreenId Update() = 0;  // which one comes next; its own to stay
    size_t GetItem() const { return m_iItem; }  // that was chosen last

protected:
    bool IsChosen();
    bool IsBackPressed() const { return CMenuScreen::IsBackPressed(m_xPad); }

private:
    const CMenuPad& m_xPad;
    size_t m_iItem = 0;
};

class CMultiplayerGameScreen : public CMultiplayerScreen {
public:
    enum Item { Pairs, Cards, Customise };

    CMultiplayerGameScreen(CVMode_World& world, const CMenuPad& pad)
        : CMultiplayerScreen(world, pad, "Multiplayer Screen", "Multiplayer Menu") {}
    CMultiplayerScreenId Update() override;
};

// The first player's girl, or the second one's.
class CMultiplayerCharacterScreen : public CMultiplayerScreen {
public:
    CMultiplayerCharacterScreen(CVMode_World& world, const CMenuPad& pad)
        : CMultiplayerScreen(world, pad, "MP Character", "MP Character Menu") {}
    CMultiplayerScreenId Update() override;
};

class CMultiplayerCustomisationScreen : public CMultiplayerScreen {
public:
    enum Item { Wardrobe, FacePaint, Hair };

    CMultiplayerCustomisationScreen(CVMode_World& world, const CMenuPad& pad);
    CMultiplayerScreenId Update() override;
};
