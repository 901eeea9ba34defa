// The buttons of those who design posters and shirts.
#pragma once

#include "Game/Editors/PosterRecords.h"
#include "Game/Menus/ScreenButton.h"

class CPosterPointer;

// Does nothing: a layer, or a place for a picture.
class CPosterButton : public CScreenButton {
public:
    void OnPress(CCursor& cursor) final;

protected:
    virtual void Act(CPosterPointer& /*pointer*/) {}

    template <class Settings>
    const Settings& Get() const {
        return *GetEntityClass<Settings>();
    }
};

class CPosterButtonAddDecal : public CPosterButton {
    void Act(CPosterPointer& pointer) override;
};
class CPosterButtonBin : public CPosterButton {
    void Act(CPosterPointer& pointer) override;
};
class CPosterButtonHand : public CPosterButton {
    void Act(CPosterPointer& pointer) override;
};
class CPosterButtonSetBaseImage : public CPosterButton {
    void Act(CPosterPointer& pointer) override;
};
class CPosterButtonChooseColour : public CPosterButton {  // the one below the pointer
    void Act(CPosterPointer& pointer) override;
};
class CPosterButtonChangeStyle : public CPosterButton {
    void Act(CPosterPointer& pointer) override;
};
class CPosterToggleForeground : public CPosterButton {
    void Act(CPosterPointer& pointer) override;
};

class CPosterButtonTab : public CPosterButton {
public:
    void Resolve() override;

private:
    void Act(CPosterPointer& pointer) override;
    void Open();
};
class CPosterButtonTabScroll : public CPosterButton {
    void Act(CPosterPointer& pointer) override;
};

// Paper for stamps.
class CPosterEditLayer : public CPosterButton {
public:
    void Update() override;
    CPosterEditLayer() { m_bWantsUpdate = true; }
};

// ---- Ends of it

class CPosterButtonBurnImage : public CPosterButton {
    void Act(CPosterPointer& pointer) override;
};
class CPosterButtonTShirtFinished : public CPosterButton {
    void Act(CPosterPointer& pointer) override;
};
class CPosterButtonExitWithoutSaving : public CPosterButton {
    void Act(CPosterPointer& pointer) override;
};

// A shirt that is there may be overwritten, and the new one put on.
class CPosterButtonTShirt : public CPosterButton {
public:
    void Activate() override;
    void OnWorldLoaded() override;
    void SetHitEnabled(bool enabled) override;

private:
    void Act(CPosterPointer& pointer) override;
    void Make(CPosterPointer& pointer);
    void Look();

    Ref<CVTextureResource> m_pxOwnPicture;
};
