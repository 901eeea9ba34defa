// The table of all that pets are made of and wear, and of their breeds.
#pragma once

#include "Game/Characters/PartTable.h"
#include "Game/Characters/Pets/PetPart.h"
#include "Game/Characters/PoseButtonIcons.h"
#include "Game/Progress/PetWorld.h"

// The numbers stand in tables and saves.
enum CPetSlot : size_t { CPetBody, CPetCoat, CPetShirt, CPetCollar, CPetHat, CPetTreat, CPetSlotCount };

enum class CPetKind { Cat, Dog, None };

class CPetNPC;

struct CPetOutfit {
    int m_iBreed = CNoPet;
    std::array<int, CPetSlotCount> m_aiParts{CNoPetPart, CNoPetPart, CNoPetPart, CNoPetPart, CNoPetPart, CNoPetPart};

    bool operator==(const CPetOutfit&) const = default;
};

class CPetPartManager : public CPartTable, public CVSingleton<CPetPartManager>, public CPetParts {
public:
    CPetPartManager();

    static CPetPartManager* Find() { return CVSingleton<CPetPartManager>::Find(); }
    static CPetPartManager& Get() { return CVSingleton<CPetPartManager>::Get(); }
    static CVSector* FindTextSector() { return Find() ? Get().GetTextSector() : nullptr; }

    void Link() override;
    void Prepare() override;

    // ---- Breeds

    const CECPetBreedDTHeader* FindBreed(int breed) const;  // null when there is none
    CPetKind GetBreedKind(int breed) const;
    int GetBreedGender(int breed) const;  // 2 when there is none; then its texts are empty
    const std::u16string& GetBreedName(int breed) const { return GetBreedText(breed, &CECPetBreedDTHeader::m_xName); }
    const std::u16string& GetBreedText2(int breed) const { return GetBreedText(breed, &CECPetBreedDTHeader::m_xText2); }
    const std::u16string& GetBreedText3(int breed) const { return GetBreedText(breed, &CECPetBreedDTHeader::m_xText3); }
    int GetPartBreed(int part) const;  // whose coat it is; CNoPet: of no breed alone

    // ---- Outfits

    CPetOutfit GetPetOutfit() const;                          // the player's pet's, as the game's progress has it
    void SetBreedParts(CPetOutfit& outfit, int breed) const;  // with its body and its coat

    CSkinPetPart::Coat FindLinkedTextures(int breed) const;  // its coat
    bool m_bShirtWorn = false;                               // by the player's pet: coats may look otherwise under it

    // ---- Movements

    Name GetMovements(CPetKind kind) const;  // of that kind alone; none: 0
    Name GetTricks(CPetKind kind) const;

    // As long as it is chosen, what that kind poses with is in memory, unless that is hidden.
    bool SelectKind(CPetKind kind);  // false: it has nothing, or may not have it now
    bool HideKind();                 // false: none was chosen
    void SetKindModelsHidden(bool hidden);
    bool IsKindModelReady(CPetKind kind) const;  // or it will never come

    // For its rows of poses. Null without a pet, or for one of no kind.
    const Ref<CVTextureResource>& GetButtonIcon(const CPetNPC* pet, CPoseButton button) const {
        return GetButtons(pet).m_apxPlain[size_t(button)];
    }
    const Ref<CVTextureResource>& GetButtonIconLit(const CPetNPC* pet, CPoseButton button) const {
        return GetButtons(pet).m_apxLit[size_t(button)];
    }

    // ---- CPetParts
    int GetOwnPart(int breed, size_t slot) const override;
    void SetBought(int part) override;

protected:
    uint32_t GetSaveVersion() const override { return 1; }
    bool Suits(const CPart& part, int breed) const override;

private:
    const CECPetPartDTHeader& GetRecord(const CPart& part) const;
    const std::u16string& GetBreedText(int breed, ECTextRef CECPetBreedDTHeader::*text) const;
    const CECPetSpeciesDTHeader* FindSpecies(CPetKind kind) const;
    CVSector* FindKindModel(CPetKind kind) const;
    const CPoseButtonIcons& GetButtons(const CPetNPC* pet) const;
    int FindFirst(size_t slot, const std::function<bool(const CECPetPartDTHeader&)>& wanted) const;

    std::array<const CECPetBreedDTHeader*, CNoPet> m_apxBreeds{};
    std::array<const CECPetSpeciesDTHeader*, 2> m_apxSpecies{};
    CPetKind m_eSelectedKind = CPetKind::None;
    bool m_bKindModelsHidden = false;
    CPoseButtonIcons m_axButtons[3];  // of each kind; that of none has none
};
