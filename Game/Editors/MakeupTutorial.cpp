#include "Game/Editors/MakeupTutorial.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Editors/FaceCanvas.h"
#include "Game/Editors/MakeupRecords.h"
#include "Game/Progress/Pictures.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

namespace {

struct BrushLines {
    int m_iRegion;
    int m_iTooEarly, m_iFirstTime, m_iCount = 1;
};
constexpr BrushLines Brushes[] = {{CFaceLips, 382, 403},
                                  {CFaceWhole, 383, 404},
                                  {CFaceEyes, 384, 401},
                                  {CFaceCheeks, 385, 402},
                                  {CFaceAnywhere, 386, 406, 2}};

const BrushLines* FindLines(int region) {
    const auto* lines = std::ranges::find(Brushes, region, &BrushLines::m_iRegion);
    return lines == std::end(Brushes) ? nullptr : lines;
}

}  // namespace

void CMakeupTutorial::Begin(CVMode_World& world) {
    const CTasks* tasks = CTasks::Find();
    if (!tasks || !(tasks->IsActive(CTaskMakeupTutorial) || tasks->IsActive(CTaskMakeupAgain))) return;
    world.GetNodesOfClass(CECMakeupButtonBrush::Info).ForEach([&](const CVWorldNode& node) {
        int region = node.GetEntityClass<CECMakeupButtonBrush>()->m_iRegion;
        if (FindLines(region)) m_aiUntried.insert(region);
    });
    if (!m_aiUntried.empty()) m_eStep = Step::Greeting;
    m_bKnowsIt = CPictures::Find() && !CPictures::Get().m_aiPalettes.empty();
}

void CMakeupTutorial::GoTo(Step step) {
    m_eStep = step;
    m_fTime = 0;
}

// Whoever does something has heard enough of what was said before.
void CMakeupTutorial::Say(int line, int count) {
    m_fTime = 0;
    for (int i = 0; i < count; ++i) {
        const bool isLast = i == count - 1;
        CSay(line + i, {.m_iPriority = 4, .m_bQueued = i > 0, .m_bAwaitsReader = !isLast, .m_bTextAbove = true});
    }
}

void CMakeupTutorial::Remind(int line, float seconds) {
    if (m_fTime >= seconds) Say(line);
}

void CMakeupTutorial::Update() {
    m_fTime += g_fFrameTime;
    switch (m_eStep) {
        case Step::Greeting:
            Say(378, m_bKnowsIt ? 1 : 3);
            return GoTo(m_bKnowsIt ? Step::Practice : Step::Wheel);
        case Step::Wheel:
            return Remind(391, 10);
        case Step::Palette:
            return Remind(395, 10);
        case Step::Practice:
            if (m_aiUntried.empty()) {
                Say(408, 4);
                return GoTo(Step::None);
            }
            if (!m_bReminded && m_fTime >= 4) {
                m_bReminded = true;
                Say(405);
            }
            return;
        default:
            return;
    }
}

// ---- What she presses

bool CMakeupTutorial::Allows(const CECMakeupButton& button) {
    const bool isBrush = dynamic_cast<const CECMakeupButtonBrush*>(&button);
    const bool isColour = dynamic_cast<const CECMakeupButtonColourWheel*>(&button);
    if (button.m_bFinishes || isColour || m_bKnowsIt) return true;  // see AllowsLeaving
    int refusal = 0;
    switch (m_eStep) {
        case Step::Greeting:
        case Step::Wheel: {
            if (button.m_bShowsWheel) return true;
            const BrushLines* brush = isBrush ? FindLines(button.m_iRegion) : nullptr;
            refusal = brush                        ? brush->m_iTooEarly
                      : button.m_bChangesFacePaint ? 387
                      : button.m_iMirror == 1      ? 388
                      : button.m_bResets           ? 389
                                                   : 390;
            break;
        }
        case Step::Colour:
            refusal = 397;
            break;
        case Step::Brush:
            if (isBrush) return true;
            refusal = 399;
            break;
        default:
            return true;
    }
    if (std::exchange(m_bRefused, true)) {
        m_bKnowsIt = true;
        GoTo(Step::Practice);
        return true;
    }
    Say(refusal);
    return false;
}

Name CMakeupTutorial::GetHelp() const {
    switch (m_eStep) {
        case Step::Wheel:
            return "MAKEUP_NEXT_COLOURS";
        case Step::Colour:
            return "MAKEUP_NEXT_SHADE";
        case Step::Brush:
            return "MAKEUP_NEXT_BRUSH";
        default:
            return {};
    }
}

bool CMakeupTutorial::AllowsLeaving(bool hasPainted) {
    if (m_eStep == Step::None || hasPainted || std::exchange(m_bHeldBack, true)) return true;
    Say(381);
    return false;
}

void CMakeupTutorial::OnWheelShown() {
    if (m_eStep != Step::Greeting && m_eStep != Step::Wheel) return;
    Say(392, 3);
    GoTo(Step::Palette);
}

// One palette will do, too.
void CMakeupTutorial::OnWheelHidden() {
    if (m_eStep != Step::Palette) return;
    Say(396);
    GoTo(Step::Colour);
}

void CMakeupTutorial::OnColour() {
    if (m_eStep != Step::Colour) return;
    Say(398);
    GoTo(Step::Brush);
}

void CMakeupTutorial::OnBrush(int region) {
    if (m_eStep == Step::Brush) GoTo(Step::Practice);
    if (m_eStep != Step::Practice || m_aiUntried.erase(region) == 0) return;
    const BrushLines* brush = FindLines(region);
    Say(brush->m_iFirstTime, brush->m_iCount);
}
