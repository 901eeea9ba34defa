/*
 * Chooses a pet and then buys clothes for it, with the same kind of stock for both. While the
 * player has no pet the stock offers the coats of the breeds, and CopyOutfitToPlayer makes the one
 * tried on the current pet. A stock entered after that offers things to wear, which have to be
 * paid for to stay on the pet.
 */
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Progress/Progress.h"
#include "Game/Shops/PetStock.h"
#include "Tests/Game/Characters/GirlTest.h"

namespace {

constexpr const char* Kennel = R"(      - keyword: datatable
        name: Pet Parts
        entityClass: {Pet Part Manager: {breeds: Breeds}}
        rows:
          - {Pet Part DT Header: {part: 0, slot: 0, forOneKind: yes, kind: 1, listed: no}}
          - {Pet Part DT Header: {part: 10, slot: 1, clothingLines: [0], forOneBreed: yes, breed: 0}}
          - {Pet Part DT Header: {part: 11, slot: 1, clothingLines: [0], forOneBreed: yes, breed: 1}}
          - {Pet Part DT Header: {part: 40, slot: 2, clothingLines: [0], state: 1}}
          - {Pet Part DT Header: {part: 50, slot: 3, clothingLines: [0], state: 1}}
      - keyword: datatable
        name: Breeds
        rows:
          - {Pet Breed DT Header: {breed: 0, kind: 1, body: 0, coat: 10}}
          - {Pet Breed DT Header: {breed: 1, kind: 1, body: 0, coat: 11}}
      - {keyword: refpoint, name: Pets, entityClass: Pet Manager}
      - {keyword: simulation_object, name: Pet, entityClass: Pet NPC}
      - {keyword: simulation_object, name: Shop Pet, entityClass: Pet Shop Character}
)";

struct PetShop : GirlTest {
    PetShop() {
        CRegisterPeopleClasses({});
        CRegisterPetsClasses({});
        CRegisterShopsClasses({});
    }
    CPetShopCharacter& GetShopPet() { return *dynamic_cast<CPetShopCharacter*>(m_pxWorld->FindNode("Shop Pet")); }
    // The shift clears the two highest bits, those of slots 0 and 1, so body and coat aren't sold
    // to a pet that exists.
    CPetStock Enter() { return {{.m_iWearSlots = ~0u >> 2}, CPetPartManager::Get(), GetShopPet()}; }

    CStateStore m_xStore;
    CProgress m_xProgress;
};

}  // namespace

TEST_F(PetShop, GivesAwayPetsAndSellsWhatTheyWear) {
    Begin(Kennel);
    Ref<CGameMode_PetWorld> wardrobe = new CGameMode_PetWorld;
    // A reference, so the later checks see each change to the pet's outfit.
    const CPetOutfit& worn = CPetManager::Get().GetPet()->GetOutfit();
    {
        CPetStock choice = Enter();
        EXPECT_EQ(choice.GetParts(), (std::vector{10, 11}));
        EXPECT_EQ(GetShopPet().GetOutfit().m_iBreed, 0);
        choice.TryOn(11);
        // Trying on changes the shop pet alone; the player has no pet until the outfit is copied.
        EXPECT_EQ(m_xProgress.GetCurrentPet(), CNoPet);
        choice.CopyOutfitToPlayer();
    }
    EXPECT_EQ(m_xProgress.GetCurrentPet(), 1);
    EXPECT_EQ(worn.m_iBreed, 1);

    CPetStock shop = Enter();
    EXPECT_EQ(shop.GetParts(), (std::vector{40, 50}));
    shop.TryOn(40);
    m_xProgress.AddMoney(500);
    EXPECT_EQ(shop.Sell(40), CSale::Done);
    // Called after the sale and before the collar is tried on. LeaveUnpaid then takes off only the
    // collar, and the shirt 40 stays on the pet.
    shop.OnBought();
    shop.TryOn(50);
    EXPECT_FALSE(shop.AreWornItemsBought());
    shop.LeaveUnpaid();
    EXPECT_EQ(worn.m_aiParts[CPetShirt], 40);
    EXPECT_EQ(worn.m_aiParts[CPetCollar], CNoPetPart) << "nobody has paid for it";
    EXPECT_TRUE(m_xProgress.m_xPetShows.m_bBoughtForPet);
}
