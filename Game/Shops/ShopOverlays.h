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

// The bar that asks whether to buy, and the panel for messages, which may have one answer only.
class CShopQuestion : public CVWorldNodeTextureBoxOverlay {
public:
    void Ask(std::u16string_view text, Name yes = {});  // "No" is chosen at first
    void Tell(std::u16string_view text, Name button);
    void Hide();

    std::optional<bool> HearAnswer(const CMenuPad& pad);

private:
    void Choose(bool yes);

    bool m_bHasChoice = false, m_bYes = false;
};
