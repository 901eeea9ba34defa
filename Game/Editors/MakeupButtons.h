// The buttons before the mirror. Each does whatever its settings say, in one order.
#pragma once

#include "Game/Editors/MakeupRecords.h"
#include "Game/Menus/ScreenButton.h"

class CMakeupPointer;

class CMakeupButton : public CScreenButton {
public:
    std::optional<float> HitTest(const CCursor& cursor) const override;
    void Resolve() override;
    void OnPress(CCursor& cursor) final;

protected:
    template <class Settings>
    const Settings& Get() const {
        return *GetEntityClass<Settings>();
    }
    virtual bool IsUsable(const CMakeupPointer& /*pointer*/) const { return true; }  // else a press does nothing
    virtual void Act(CMakeupPointer& pointer);

    void Look(const ECTextureRef& picture) {
        if (picture) SetTexture(picture.Get());
    }

private:
    void Ask(CMakeupPointer& pointer, Name question, void (CMakeupPointer::*whenYes)()) const;
};

// One brush of a group is chosen.
class CMakeupButtonBrush : public CMakeupButton {
public:
    void Prepare() override;
    void Choose(bool choose);

private:
    void Act(CMakeupPointer& pointer) override;
};

// A palette: the shade below the pointer counts.
class CMakeupButtonColourWheel : public CMakeupButton {
public:
    void Resolve() override;
    void TakeColourSet(const CECMakeupColourSet& palette);

private:
    void Act(CMakeupPointer& pointer) override;

    std::array<qColour, 4> m_axShades;
};

class CMakeupButtonDecal : public CMakeupButton {
public:
    void Resolve() override;

private:
    bool IsUsable(const CMakeupPointer&) const override { return m_bOwned; }
    void Act(CMakeupPointer& pointer) override;

    bool m_bOwned = false;
};

class CMakeupButtonWipe : public CMakeupButton {
public:
    CMakeupButtonWipe() { m_bWantsUpdate = true; }
    void Update() override;

private:
    bool IsUsable(const CMakeupPointer& pointer) const override;
};
