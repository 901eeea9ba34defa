/*
 * Leads a player through the makeup editor step by step: open the wheel, pick palettes, choose a
 * shade, take a brush, then try the brushes this world has. The On... methods move it on when the
 * player has done what the step waits for, and each ignores calls that come at another step.
 * Allows is asked about a button and may speak a refusal, while Update greets, reminds after
 * silence and ends the lesson. At None everything is allowed.
 */
#include "Game/Editors/MakeupTutorial.h"

#include <algorithm>

#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Editors/FaceCanvas.h"
#include "Game/Editors/MakeupRecords.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

namespace {

// The values are numbers of voice lines, and a name without one takes the next: LipsTooEarly is
// 382, ResetTooEarly 389. After an entry of several lines the number must be given, as
// ChoosePalette takes 392 to 394 and PaletteReminder is 395.
enum LessonLine {
    Welcome = 378,  // three lines
    NothingTried = 381,
    LipsTooEarly,
    PowderTooEarly,
    EyesTooEarly,
    CheeksTooEarly,
    SpongeTooEarly,
    FacePaintTooEarly,
    MirrorTooEarly,
    ResetTooEarly,
    ColoursFirst,
    ColoursReminder,
    ChoosePalette,  // three lines
    PaletteReminder = 395,
    ChooseShade,
    ShadeFirst,
    TryBrushes,
    BrushFirst,
    EyesTried = 401,
    CheeksTried,
    LipsTried,
    PowderTried,
    BrushReminder,
    SpongeTried,    // two lines
    KnowsAll = 408  // four lines
};

struct BrushLines {
    int m_iRegion;
    int m_iTooEarly, m_iFirstTime, m_iCount = 1;
};
constexpr BrushLines Brushes[] = {{CFaceLips, LipsTooEarly, LipsTried},
                                  {CFaceWhole, PowderTooEarly, PowderTried},
                                  {CFaceEyes, EyesTooEarly, EyesTried},
                                  {CFaceCheeks, CheeksTooEarly, CheeksTried},
                                  {CFaceAnywhere, SpongeTooEarly, SpongeTried, 2}};

const BrushLines* FindLines(int region) {
    const auto* lines = std::ranges::find(Brushes, region, &BrushLines::m_iRegion);
    return lines == std::end(Brushes) ? nullptr : lines;
}

}  // namespace

void CMakeupTutorial::Begin(CVMode_World& world) {
    const CTasks* tasks = CTasks::Find();
    if (!tasks || !(tasks->IsTaskActive(CTaskMakeupTutorial) || tasks->IsTaskActive(CTaskMakeupAgain))) return;
    world.GetNodesOfClass(CECMakeupButtonBrush::Info).ForEach([&](const CVWorldNode& node) {
        int region = node.GetEntityClass<CECMakeupButtonBrush>()->m_iRegion;
        // Only regions that have lines are kept, which lets OnBrush use FindLines without a check.
        // Several brushes for one region count once.
        if (FindLines(region)) m_aiUntried.insert(region);
    });
    if (!m_aiUntried.empty()) m_eStep = Step::Greeting;
}

void CMakeupTutorial::GoTo(Step step) {
    m_eStep = step;
    m_fTime = 0;
}

// Whoever does something has heard enough of what was said before.
void CMakeupTutorial::Say(int line, int count) {
    m_fTime = 0;
    for (int i = 0; i < count; ++i)
        CPlayVoiceLine(line + i, {.m_iPriority = CSpeechOptions::Scene, .m_bQueued = i > 0});
}

void CMakeupTutorial::Remind(int line, float seconds) {
    // Say sets the clock back to 0, so with 10 seconds the reminder comes again after each further
    // 10 seconds of silence.
    if (m_fTime >= seconds) Say(line);
}

void CMakeupTutorial::Update() {
    m_fTime += g_fFrameTime;
    switch (m_eStep) {
        case Step::Greeting:
            Say(Welcome, 3);
            return GoTo(Step::Wheel);
        case Step::Wheel:
            return Remind(ColoursReminder, 10);
        case Step::Palette:
            return Remind(PaletteReminder, 10);
        case Step::Practice:
            // Noticed here and not in OnBrush, so the last brush's own line is over before the
            // closing ones begin.
            if (m_aiUntried.empty()) {
                Say(KnowsAll, 4);
                return GoTo(Step::None);
            }
            // Unlike Remind, this is said once in the whole lesson.
            if (!m_bReminded && m_fTime >= 4) {
                m_bReminded = true;
                Say(BrushReminder);
            }
            return;
        default:
            return;
    }
}

// ---- What she presses

bool CMakeupTutorial::Refuse(int line) {
    Say(line);
    return false;
}

bool CMakeupTutorial::Allows(const CECMakeupButton& button) {
    if (dynamic_cast<const CECMakeupButtonColourWheel*>(&button)) return true;
    const bool isBrush = dynamic_cast<const CECMakeupButtonBrush*>(&button);
    switch (m_eStep) {
        case Step::Wheel: {
            if (button.m_bFinishes || button.m_bShowsWheel) return true;
            if (isBrush) {
                if (const BrushLines* brush = FindLines(button.m_iRegion)) Say(brush->m_iTooEarly);
                return false;
            }
            return Refuse(button.m_bChangesFacePaint ? FacePaintTooEarly
                          : button.m_iMirror == 1    ? MirrorTooEarly
                          : button.m_bResets         ? ResetTooEarly
                                                     : ColoursFirst);
        }
        case Step::Greeting:
        case Step::Palette:
            return !isBrush;
        case Step::Colour:
            return !isBrush && Refuse(ShadeFirst);
        case Step::Brush:
            return isBrush || Refuse(BrushFirst);
        case Step::Practice: {
            auto isUntried = [this](int region) { return m_aiUntried.contains(region); };
            // Face paint has to wait for these four, but not for powder, whose region is
            // CFaceWhole. A region for which the world has no brush was never put into m_aiUntried
            // and so holds nobody up.
            constexpr int First[] = {CFaceAnywhere, CFaceLips, CFaceEyes, CFaceCheeks};
            return !button.m_bChangesFacePaint || std::ranges::none_of(First, isUntried);
        }
        default:
            return true;
    }
}

bool CMakeupTutorial::AllowsLeaving() {
    return m_eStep == Step::None || (m_eStep == Step::Wheel && Refuse(NothingTried));
}

void CMakeupTutorial::OnWheelShown() {
    if (m_eStep != Step::Wheel) return;
    Say(ChoosePalette, 3);
    GoTo(Step::Palette);
}

void CMakeupTutorial::OnWheelHidden(bool hasPalettes) {
    if (m_eStep != Step::Palette) return;
    // Without a palette the step stays, and the wheel can be opened and closed again until one was
    // added.
    Say(hasPalettes ? ChooseShade : PaletteReminder);
    if (hasPalettes) GoTo(Step::Colour);
}

void CMakeupTutorial::OnColour() {
    if (m_eStep != Step::Colour) return;
    Say(TryBrushes);
    GoTo(Step::Brush);
}

void CMakeupTutorial::OnBrush(int region) {
    if (m_eStep == Step::Brush) GoTo(Step::Practice);
    // The brush that ends the Brush step already counts as tried, since the step is Practice by
    // now. A region tried before is no longer in the set, so erase gives 0 and nothing is said.
    if (m_eStep != Step::Practice || m_aiUntried.erase(region) == 0) return;
    const BrushLines* brush = FindLines(region);
    Say(brush->m_iFirstTime, brush->m_iCount);
}
