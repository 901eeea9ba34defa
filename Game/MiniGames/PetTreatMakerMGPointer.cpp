/*
 * Lets the player guess a recipe and pays by the number of guesses it took. Play runs the states:
 * UpdatePlay moves the pointer and fills m_aiGuess, Tell interrupts with a message, and a right
 * guess leads through Win, UpdateWon and UpdateReward. m_xCell says where the pointer stands;
 * GetIngredient turns it into an ingredient, or -1 for the button that submits. Each change of the
 * guess goes through RefreshGuess, which keeps the pictures, the markers and the button in step
 * with it. m_xSettings is a copy of the hub's, and Pay writes it back.
 */
#include "Game/MiniGames/PetTreatMakerMGPointer.h"

#include <algorithm>

#include "Game/Common/Sounds.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Log.h"

constexpr size_t Styles = 4, Logos = 6, SeenGuesses = 6;

void CPetTreatMakerMGPointer::Resolve() {
    const auto* hub = CGameMode_HubWorld::Find();
    m_xSettings = hub ? hub->m_xTreatMaker : CTreatMakerSettings{.m_iRecord = 5, .m_aiRewards = {50, 75, 150}};
    // Style and logo are indexes into the pictures, and the ingredients pick one of three layouts
    // by their number minus 5, so all must be in range before Decorate and the deal.
    m_xSettings.m_iStyle = std::clamp(m_xSettings.m_iStyle, 0, int(Styles) - 1);
    m_xSettings.m_iLogo = std::clamp(m_xSettings.m_iLogo, 0, int(Logos) - 1);
    m_xSettings.m_iIngredients = std::clamp(m_xSettings.m_iIngredients, 5, 7);
    const CGirl played = CProgress::Find() ? CProgress::Get().m_ePlayed : CGirl::None;
    if (played != CGirl::None) m_eGirl = played;
    Decorate();
    CMiniGameScreen::Resolve();
}

void CPetTreatMakerMGPointer::Unresolve() {
    if (CProgress::Find()) CProgress::Get().m_bTreatMakerUsed = true;
    CMiniGameScreen::Unresolve();
}

void CPetTreatMakerMGPointer::Decorate() const {
    static constexpr std::pair<const char*, int> Rows[] = {{"Background ", 6}, {"Guess ", 3},        {"Guess BG ", 3},
                                                           {"Selection ", 7},  {"Selection BG ", 7}, {"Go", 1}};
    size_t panel = 0;
    for (auto [name, count] : Rows) {
        // panel runs on over all rows, so the order of Rows is the order of m_apxPanels: Guess 1
        // is panel 6, Selection 1 is 12 and Go is 26.
        for (int i = 1; i <= count; ++i, ++panel) {
            SetNamedTexture(count == 1 ? std::string(name) : name + std::to_string(i),
                            GetSettings().m_apxPanels[panel][m_xSettings.m_iStyle]);
        }
    }
    SetNamedTexture("Logo", GetSettings().m_apxLogos[m_xSettings.m_iLogo]);
}

// ---- A new recipe

void CPetTreatMakerMGPointer::Deal() {
    const CECPetTreatMakerMGPointer& settings = GetSettings();
    m_xRecipe.emplace(m_xSettings.m_iIngredients);
    const CRecipe::Ingredients& recipe = m_xRecipe->GetIngredients();
    qkPrintf("Recipe: %d %d %d\n", recipe[0], recipe[1], recipe[2]);
    Show(settings.m_pxResult, false);
    Show(settings.m_pxPlayField, true);
    RunEffects({&settings.m_pxGoEffect, 1}, false);
    RunEffects(settings.m_apxWinEffects, false);
    m_eState = State::Guessing;
    m_bMayLeave = true;
    m_iFirstGuess = 0;
    // With 0 before it, a first guess with nothing right counts as no better and not as worse.
    m_iLastScore = 0;
    LayoutSelections();
    RefreshGuess({});
    MoveTo({1, 2});
    if (auto* button = settings.m_pxGoButton.As<CVWorldNodeOverlay>()) button->FadeScale(1.2f, 1.2f);
    RefreshHistory();
}

// Five, six or seven ingredients lie in two rows.
void CPetTreatMakerMGPointer::LayoutSelections() const {
    struct Place {
        float m_fX, m_fY;
    };
    static constexpr Place Places[3][7] = {
        {{-60, -56}, {-20, -136}, {-140, -56}, {-100, -136}, {-180, -136}},
        {{-20, -56}, {-20, -136}, {-100, -56}, {-100, -136}, {-180, -56}, {-180, -136}},
        {{-24, -56}, {12, -136}, {-100, -56}, {-64, -136}, {-176, -56}, {-140, -136}, {-216, -136}}};
    for (int i = 0; i < 7; ++i) {
        // For five and six ingredients the places left over are 0, 0; the nodes that get them are
        // hidden.
        const Place& place = Places[m_xSettings.m_iIngredients - 5][i];
        for (const auto* nodes : {GetSettings().m_apxMarkers, GetSettings().m_apxIngredientFrames}) {
            Show(nodes[i], i < m_xSettings.m_iIngredients);
            if (auto* overlay = nodes[i].As<CVWorldNodeOverlay>()) overlay->FadePosition(place.m_fX, place.m_fY);
        }
    }
}

// ---- The pointer

int CPetTreatMakerMGPointer::GetIngredient() const {
    // One table each for five, six and seven, then upper and lower row, then the column from left
    // to right. An ingredient may fill several cells, as 4 does at the left with five. With seven,
    // row 2 and column 1 give 5.
    static constexpr int Cells[3][2][4] = {
        {{4, 4, 2, 0}, {4, 4, 3, 1}}, {{5, 4, 2, 0}, {5, 5, 3, 1}}, {{6, 4, 2, 0}, {6, 5, 3, 1}}};
    return m_xCell.m_iRow == 0 ? -1 : Cells[m_xSettings.m_iIngredients - 5][m_xCell.m_iRow - 1][m_xCell.m_iColumn];
}

// With five and seven the rows are shifted: what lies farthest left belongs to the lower one.
CPetTreatMakerMGPointer::Cell CPetTreatMakerMGPointer::FindNext() {
    const int count = m_xSettings.m_iIngredients, x = GetPad().GetPushX(), y = GetPad().GetPushY();
    // first is the leftmost column in use. corner is the column whose ingredient lies in the lower
    // row alone: 1 with five, 0 with seven, and -1, which no column equals, with six.
    const int first = count == 7 ? 0 : 1, corner = count == 6 ? -1 : first;
    auto [row, column] = m_xCell;
    if (row != 0 && x > 0) {
        if (column < 3) {
            ++column;
        } else if (count != 6) {
            // The lower row ends farther right, so from ingredient 0 the way right leads down to
            // 1.
            row = 2;
        }
    }
    if (row != 0 && x < 0 && column > first) --column;
    // Going left off the upper row lands below: with five, row 1 column 2 leads to row 2 column 1,
    // which is ingredient 4.
    if (row != 0 && column == corner) row = 2;
    // Row 0 is the button, reached once the guess is complete, so SubmitGuess is not called with
    // fewer ingredients.
    if (y < 0 && row > (IsComplete() ? 0 : 1)) --row;
    if (y > 0 && row < 2) ++row;
    // Going up from the corner would find no ingredient in the upper row, so the way slants right:
    // with seven, from 6 to 4.
    if (column == corner && row == 1) ++column;
    return {row, column};
}

CVWorldNodeOverlay* CPetTreatMakerMGPointer::GetPointed() const {
    int ingredient = GetIngredient();
    const ECNodeRef& node =
        ingredient < 0 ? GetSettings().m_pxGoButton : GetSettings().m_apxIngredientFrames[ingredient];
    return node.As<CVWorldNodeOverlay>();
}

void CPetTreatMakerMGPointer::MoveTo(Cell cell) {
    if (GetPointed()) GetPointed()->FadeScale(1, 1, {}, 0.25f);
    m_xCell = cell;
    PlacePointer();
}

void CPetTreatMakerMGPointer::MovePointer() {
    Cell next = FindNext();
    if (next == m_xCell) return;
    // Where the rows are shifted, the way down from the end of the upper one is silent.
    const bool isCorner = m_xSettings.m_iIngredients != 6 && m_xCell == Cell{1, 3} && GetPad().GetPushX() > 0;
    MoveTo(next);
    if (!isCorner) CPlaySoundEffect(&GetWorld(), "ge_menu_move.wav");
}

void CPetTreatMakerMGPointer::PlacePointer() {
    constexpr float PointedScale = 1.3f;
    const CECPetTreatMakerMGPointer& settings = GetSettings();
    int ingredient = GetIngredient();
    const ECTextureRef& picture =
        (ingredient < 0 ? settings.m_apxGoPointers : settings.m_apxIngredientPointers)[m_xSettings.m_iStyle];
    if (picture) SetTexture(Ref<CVTextureResource>(picture.Get()));
    const ECNodeRef& place = ingredient < 0 ? settings.m_pxGoButton : settings.m_apxMarkers[ingredient];
    PointAt(place);
    if (const auto* overlay = place.As<CVWorldNodeOverlay>()) {
        m_fWidth = overlay->m_fWidth;
        m_fHeight = overlay->m_fHeight;
    }
    FadeScale(PointedScale, PointedScale);
    if (GetPointed()) GetPointed()->FadeScale(PointedScale, PointedScale, {}, 0.25f);
    ShowWhatGoes();
}

// ---- Guesses

bool CPetTreatMakerMGPointer::IsChosen(int ingredient) const {
    return std::ranges::find(m_aiGuess, ingredient) != m_aiGuess.end();
}

void CPetTreatMakerMGPointer::RefreshGuess(std::vector<int> guess) {
    const CECPetTreatMakerMGPointer& settings = GetSettings();
    const int style = m_xSettings.m_iStyle;
    m_aiGuess = std::move(guess);
    for (size_t i = 0; i < CRecipe::Size; ++i) {
        Show(settings.m_apxGuess[i], i < m_aiGuess.size());
        if (i < m_aiGuess.size()) ShowPicture(settings.m_apxGuess[i], settings.m_apxIngredients[m_aiGuess[i]][style]);
    }
    for (int i = 0; i < m_xSettings.m_iIngredients; ++i) MarkSelection(i);
    RunEffects({&settings.m_pxGoEffect, 1}, IsComplete());
    CShowTree(GetWorld().FindNode("Go String"), IsComplete());
    ShowWhatGoes();
}

void CPetTreatMakerMGPointer::MarkSelection(int ingredient) const {
    const CECPetTreatMakerMGPointer& settings = GetSettings();
    const auto& markers = IsChosen(ingredient) ? settings.m_apxChosenMarkers : settings.m_apxOtherMarkers;
    ShowPicture(settings.m_apxMarkers[ingredient], markers[m_xSettings.m_iStyle]);
}

void CPetTreatMakerMGPointer::ShowWhatGoes() const {
    Name text = GetIngredient() < 0         ? Name("PETTREATMAKERMG_CONTEXT_GO")
                : IsChosen(GetIngredient()) ? Name("PETTREATMAKERMG_CONTEXT_REMOVE")
                                            : Name("PETTREATMAKERMG_CONTEXT_ADD");
    ShowNumbers(GetSettings().m_pxPlayField, text);
}

void CPetTreatMakerMGPointer::Choose(int ingredient) {
    std::vector<int> guess = m_aiGuess;
    // Choosing what is already in takes it out, and the rest move up: 0, 2, 4 without 2 is 0, 4,
    // and 2 chosen again goes to the end. Working on a copy leaves m_aiGuess as it was when a full
    // guess refuses one more.
    if (std::erase(guess, ingredient) == 0) {
        if (IsComplete()) return Tell("PETTREATMAKERMG_BASELAYERFULL");
        guess.push_back(ingredient);
    }
    CPlaySoundEffect(&GetWorld(), "ge_menu_ok.wav");
    RefreshGuess(std::move(guess));
}

// A message that refuses something.
void CPetTreatMakerMGPointer::Tell(Name text) {
    CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
    Show(GetSettings().m_pxPlayField, false);
    ShowMessage(text);
    // Back is off until Accept closes the message; Play then brings back the field and the
    // question, and the guess is still there.
    m_bMayLeave = false;
    m_eState = State::Message;
}

void CPetTreatMakerMGPointer::SubmitGuess() {
    CRecipe::Ingredients guess;
    // Relies on a complete guess, as fewer numbers would leave the end of the array unset.
    std::ranges::copy(m_aiGuess, guess.begin());
    // A repeated guess is refused before Try and before m_iLastScore is set, so the next remark
    // still compares with the guess before.
    if (m_xRecipe->IsRepeatedGuess(guess)) {
        Say(m_eGirl, Close);
        return Tell("PETTREATMAKERMG_BOTHDUPLICATE");
    }
    int score = m_xRecipe->Try(guess), last = std::exchange(m_iLastScore, score);
    qkPrintf("Recipe: %d %d %d has %d\n", guess[0], guess[1], guess[2], score);
    size_t count = m_xRecipe->GetGuesses().size();
    // Shows the newest six: of 8 guesses the first seen is 2, and of 4 it is 0, where min keeps
    // the unsigned difference from wrapping.
    m_iFirstGuess = count - std::min(count, SeenGuesses);
    RefreshHistory();
    CPlaySoundEffect(&GetWorld(), "pickup_01.wav");
    if (m_xRecipe->IsFound()) {
        MoveTo({1, 2});
        return Win();
    }
    // Measured against the guess before: 1 after 2 is Wrong, 1 after 1 NoBetter, 1 after 0
    // OneRight and 2 after 1 TwoRight.
    if (score <= last) {
        Say(m_eGirl, score < last ? Wrong : NoBetter);
    } else {
        Say(m_eGirl, score == 1 ? OneRight : TwoRight);
    }
    RefreshGuess({});
    MoveTo({1, 2});
}

// ---- What was tried before

void CPetTreatMakerMGPointer::Scroll(int step) {
    // Signed, because with fewer than six guesses last is negative and any step is turned down: 4
    // guesses give -2. With 9 the first row may go up to 3.
    const int last = int(m_xRecipe->GetGuesses().size()) - int(SeenGuesses), first = int(m_iFirstGuess) + step;
    if (first < 0 || first > last) return;
    m_iFirstGuess = size_t(first);
    RefreshHistory();
}

void CPetTreatMakerMGPointer::RefreshHistory() const {
    const CECPetTreatMakerMGPointer& settings = GetSettings();
    const std::vector<CRecipe::Guess>& guesses = m_xRecipe->GetGuesses();
    const int style = m_xSettings.m_iStyle;
    for (size_t row = 0; row < std::size(settings.m_apxCells); ++row) {
        size_t index = m_iFirstGuess + row;
        // Rows without a guess get null, which below means empty cells and the picture for a score
        // of 0.
        const CRecipe::Guess* guess = row < SeenGuesses && index < guesses.size() ? &guesses[index] : nullptr;
        for (size_t i = 0; i < CRecipe::Size; ++i) {
            const ECTextureRef& picture = guess ? settings.m_apxSmallIngredients[guess->m_aiIngredients[i]][style]
                                                : settings.m_apxEmptyCells[style];
            ShowPicture(settings.m_apxCells[row][i], picture);
            Show(settings.m_apxCells[row][i], row < SeenGuesses);
        }
        ShowPicture(settings.m_apxRowScores[row], settings.m_apxScores[guess ? guess->m_iRight : 0][style]);
        Show(settings.m_apxRowScores[row], row < SeenGuesses);
    }
    Show(settings.m_pxMoreAbove, m_iFirstGuess > 0);
    Show(settings.m_pxMoreBelow, m_iFirstGuess + SeenGuesses < guesses.size());
    Show(settings.m_pxScrollMark, guesses.size() > SeenGuesses);
    ShowNumbers(settings.m_pxTurns, "PETTREATMAKERMG_TURNS", int(guesses.size()));
    ShowNumbers(settings.m_pxRecord, "PETTREATMAKERMG_HIGHSCORE", m_xSettings.m_iRecord);
}

// ---- Each frame

void CPetTreatMakerMGPointer::Play() {
    bool accepts = GetPad().IsPressed(CMenuPad::Accept);
    switch (m_eState) {
        case State::Guessing:
            return UpdatePlay();
        case State::Message:
            if (!accepts) return;
            HideMessage();
            Show(GetSettings().m_pxPlayField, true);
            m_bMayLeave = true;
            m_eState = State::Guessing;
            return;
        case State::Won:
            if (accepts) UpdateWon();
            return;
        case State::Reward:
            if (accepts) UpdateReward();
            return;
    }
}

void CPetTreatMakerMGPointer::UpdatePlay() {
    MovePointer();
    if (GetPad().IsPressed(CMenuPad::L)) Scroll(-1);
    if (GetPad().IsPressed(CMenuPad::R)) Scroll(1);
    if (!GetPad().IsPressed(CMenuPad::Accept)) return;
    if (GetIngredient() < 0) return SubmitGuess();
    Choose(GetIngredient());
}

void CPetTreatMakerMGPointer::Win() {
    m_eState = State::Won;
    m_bMayLeave = false;
    RunEffects({&GetSettings().m_pxGoEffect, 1}, false);
    RunEffects(GetSettings().m_apxWinEffects, true);
    Show(GetSettings().m_pxPlayField, false);
    ShowMessage("PETTREATMAKERMG_BOTHLAYERSCORRECT");
    Say(m_eGirl, Right);
}

void CPetTreatMakerMGPointer::Pay() {
    static constexpr int Treats[] = {3, 5, 10};
    const int turns = int(m_xRecipe->GetGuesses().size());
    // Rated before the record is lowered; the other way round turns could not lie below it. With a
    // record of 5, 4 turns are measured against 5 and leave 4 behind.
    const size_t rating = CRateGame(turns, m_xSettings.m_iRecord);
    const int money = m_xSettings.m_aiRewards[rating], treats = Treats[rating];
    m_xSettings.m_iRecord = std::min(m_xSettings.m_iRecord, turns);
    if (auto* progress = CProgress::Find()) {
        progress->AddMoney(money);
        progress->AddPetTreats(treats);
    }
    qkPrintf("The recipe pays %d and %d treats\n", money, treats);
    // Without this the next Resolve would copy the old record from the hub.
    if (auto* hub = CGameMode_HubWorld::Find()) hub->m_xTreatMaker = m_xSettings;
    turns == 1 ? ShowNumbers(GetSettings().m_pxResult, "PETTREATMAKERMG_WINNINGTURNS_SINGLE", money, treats)
               : ShowNumbers(GetSettings().m_pxResult, "PETTREATMAKERMG_WINNINGTURNS", turns, money, treats);
}

void CPetTreatMakerMGPointer::UpdateWon() {
    // Pays before RefreshHistory, so that the record shown is the new one. The step to Reward at
    // the end keeps a second Accept from paying again.
    Pay();
    ShowMessage("PETTREATMAKERMG_WELLDONE");
    RefreshHistory();
    Show(GetSettings().m_pxResult, true);
    m_eState = State::Reward;
}

void CPetTreatMakerMGPointer::UpdateReward() {
    // With a replay the result and the effects go first, so that they do not stay on beside the
    // menu.
    if (!m_xSettings.m_bReplay) return GoBack();
    Show(GetSettings().m_pxResult, false);
    RunEffects(GetSettings().m_apxWinEffects, false);
    OpenMenu();
}
