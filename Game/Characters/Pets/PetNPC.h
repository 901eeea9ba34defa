// A dog or a cat: it comes along with the girl, stays where she leaves it, takes treats from her and does tricks.
#pragma once

#include "Game/Characters/People/NPC.h"
#include "Game/Characters/Pets/PetPartManager.h"
#include "Game/Characters/Poser.h"
#include "Game/Characters/ShownParts.h"
#include "Game/Common/Locks.h"

// The numbers stand in its manager's save.
enum class CPetMode {
    None,  // there is no pet
    Hidden,
    Following,
    Staying,
    GoingToPlace,
    Idling,  // barks now and then
    Eating,
    BroughtBack,
    AtSpot,  // where a room has a place for it
    Count
};

class CPetNPC : public CNPC, public CPoser {
public:
    CPetNPC();
    void Link() override;
    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    void SetVisible(bool visible) override;
    void SetEnabled(bool enabled) override;
    bool CanInteract() const override { return false; }  // it offers more than talk

    // Called by whoever keeps the pet: CPetManager for the player's.
    void SetMode(CPetMode mode);
    CPetMode GetMode() const { return m_eMode; }
    void PlaceBesidePlayer();  // unless she is where pets don't come
    Name GetVoice() const;
    bool m_bTaskHoldsIt = false;  // meanwhile the girl can't give it a treat

    // ---- What it is made of and wears. False while there is no table of parts.

    virtual bool SetBreed(int breed);
    virtual bool SetPart(size_t slot, int part);  // never its body or its coat
    virtual bool SetOutfit(const CPetOutfit& outfit);
    const CPetOutfit& GetOutfit() const { return m_xOutfit; }
    int GetBreed() const { return m_xOutfit.m_iBreed; }
    int GetPartInSlot(size_t slot) const { return slot < CPetSlotCount ? m_xOutfit.m_aiParts[slot] : CNoPetPart; }
    CPetKind GetKind() const;
    bool IsDressed() const { return m_xShown.IsComplete(); }

    // ---- Tricks

    // As long as somebody keeps this it does tricks, which the played girl's buttons ask for. Then it goes out of
    // sight, until it gets another mode.
    using Posing = std::shared_ptr<const bool>;
    [[nodiscard]] Posing BeginPosing();
    bool IsPosing() const { return !m_xPosing.expired(); }
    bool m_bStaysOnStage = false;  // afterwards
    void TakePosingChange();       // a beginning or an end that it hasn't heard of yet
    std::u16string GetTrickName(int pose) const;

protected:
    void OnMovementsLoaded() override;
    void OnMovementsGone() override;
    void UpdateAnimation(Name after) override;
    float GetSegmentSpeed(Name segment) const override;

    void UpdateBehaviour() override;
    void UpdateIdle() override;
    void UpdateFacing() override;
    void UpdateWalking() override;
    void UpdateTalking() override;
    bool StartPose(Name segment, std::function<void()> whenEnded) override;
    void TakeLight(const Ref<CVMaterialStages>& material) override;

    uint32_t GetStateVersion() const override { return 2; }
    void WriteState(ByteWriter& record) const override;
    void ReadState(ByteReader& record) override;
    void ResetState() override;

private:
    void Dress();
    Name GetTalk() const;
    void Speak();
    void Greet();
    void UpdateGreeting();
    void ChangeMode(CPetMode mode);

    CPetMode m_eMode = CPetMode::None, m_eModeBefore = CPetMode::None;
    float m_fSilence = 0;  // seconds until it speaks again

    CPetOutfit m_xOutfit;
    CShownParts m_xShown{*this, CPetSlotCount, CNoPetPart};
    Ref<CVAnimDataResource> m_pxKindMovements, m_pxTricks;

    std::weak_ptr<const bool> m_xPosing;
    bool m_bPoses = false;  // as it was in the last frame
    std::vector<CLock> m_axPosingLocks;
};
