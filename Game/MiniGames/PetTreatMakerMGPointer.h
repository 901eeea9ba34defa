// The game in the kitchen: the player puts three of the ingredients together, and learns how many belong to the recipe.
#pragma once

#include "Game/Common/MiniGameSettings.h"
#include "Game/MiniGames/MiniGameScreen.h"
#include "Game/MiniGames/PetTreatMakerRecords.h"
#include "Game/MiniGames/Recipe.h"

class CPetTreatMakerMGPointer : public CMiniGameScreen {
public:
    void Resolve() override;
    void Unresolve() override;

private:
    enum class State { Guessing, Message, Won, Reward };

    const CECPetTreatMakerMGPointer& GetSettings() const { return *GetEntityClass<CECPetTreatMakerMGPointer>(); }
    void Deal() override;
    void Play() override;
    void UpdatePlay();
    bool IsAlone() const override { return true; }
    void OnAsked(bool asks) override { Show(GetSettings().m_pxPlayField, !asks); }

    void Decorate() const;
    void LayoutSelections() const;

    // ---- The pointer: on one of the ingredients, or on the button below which they lie

    struct Cell {
        int m_iRow, m_iColumn;  // row 0 is the button
        bool operator==(const Cell&) const = default;
    };
    int GetIngredient() const;  // under the pointer; -1: the button
    Cell FindNext();            // where the stick leads
    void MoveTo(Cell cell);
    void MovePointer();
    void PlacePointer();
    CVWorldNodeOverlay* GetPointed() const;  // grows while the pointer is there

    // ---- Guesses

    bool IsChosen(int ingredient) const;
    bool IsComplete() const { return m_aiGuess.size() == CRecipe::Size; }
    void Choose(int ingredient);
    void SubmitGuess();
    void RefreshGuess(std::vector<int> guess);
    void MarkSelection(int ingredient) const;  // whether it is in the guess
    void Scroll(int step);
    void RefreshHistory() const;
    void ShowWhatGoes() const;
    void Tell(Name text);
    void Win();
    void Pay();
    void UpdateWon();
    void UpdateReward();

    CTreatMakerSettings m_xSettings;
    CGirl m_eGirl = CGirl::Mirel;
    std::optional<CRecipe> m_xRecipe;
    State m_eState = State::Guessing;
    Cell m_xCell{1, 2};
    std::vector<int> m_aiGuess;
    size_t m_iFirstGuess = 0;  // that is seen
    int m_iLastScore = 0;
};
