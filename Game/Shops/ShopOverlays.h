// What the shops' screens are made of: items in a grid, their name and price, and the question whether to buy one.
#pragma once

#include <optional>

#include "Game/Characters/PartTable.h"
#include "Game/Menus/Overlays.h"
#include "Veltra/Overlays/TextureOverlay.h"

class CMenuPad;

// Carries marks that tell what is bought already or still locked.
class CShopInterfaceIcon : public CVWorldNodeTextureOverlay {
public:
    void SetHeight(float height);  // the marks stay at its lower edge
    void Show(const Ref<CVTextureResource>& picture, std::optional<CItemState> state);
};

class CShopInterfaceInfoBar : public CVWorldNodeTextureOverlay {
public:
    void Show(std::u16string_view name, std::optional<uint32_t> price);
};

// Asks whether to buy. Left is "yes", and "no" is chosen at first.
class CShopInterfaceBuyBar : public CVWorldNodeTextureOverlay {
public:
    void Ask(std::u16string_view text);
    std::optional<bool> HearAnswer(const CMenuPad& pad);

protected:
    bool m_bHasChoice = false;

private:
    void Choose(bool yes);

    bool m_bYes = false;
};

// Asks other questions too, or only tells something: the one answer to that counts as "no".
class CShopInterfaceMessage : public CShopInterfaceBuyBar {
public:
    void Ask(std::u16string_view text, Name yes);  // an empty name: its button says nothing
    void Tell(std::u16string_view text, Name button);
};
