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

// A ring marks it while it is chosen.
class CPosterChoice : public CPosterButton {
public:
    void Render() final;

private:
    virtual bool IsChosen(const CPosterPointer& pointer) const = 0;
};

class CPosterButtonAddDecal : public CPosterChoice {
    void Act(CPosterPointer& pointer) override;
    bool IsChosen(const CPosterPointer& pointer) const override;
};
class CPosterButtonBin : public CPosterButton {
    void Act(CPosterPointer& pointer) override;
};
class CPosterButtonHand : public CPosterChoice {
    void Act(CPosterPointer& pointer) override;
    bool IsChosen(const CPosterPointer& pointer) const override;
};
class CPosterButtonSetBaseImage : public CPosterChoice {
    void Act(CPosterPointer& pointer) override;
    bool IsChosen(const CPosterPointer& pointer) const override;
};
class CPosterButtonChooseColour : public CPosterChoice {  // the one below the pointer
    void Act(CPosterPointer& pointer) override;
    bool IsChosen(const CPosterPointer& pointer) const override;
    qColour ReadColour(const CScreenPoint& place) const;  // there on it: parts of its size. Clear: none
};
class CPosterButtonChangeStyle : public CPosterChoice {
    void Act(CPosterPointer& pointer) override;
    bool IsChosen(const CPosterPointer& pointer) const override;
};
class CPosterToggleForeground : public CPosterChoice {
    void Act(CPosterPointer& pointer) override;
    bool IsChosen(const CPosterPointer& pointer) const override;
};

class CPosterButtonTab : public CPosterButton {
public:
    void Join() override;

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
    void Join() override;

private:
    void Act(CPosterPointer& pointer) override;
    void Make(CPosterPointer& pointer);
    void Look();
};
