/*
 * Adds one line to page 0 of the pause menu and runs a callback when the player chooses it. The
 * menu speaks through events: one fills the page, and the line's value tells which later ones
 * belong to it. With a question, taking the line only asks, and a yes runs the callback.
 */
#include "Game/Tasks/StopOption.h"

#include "Game/Common/Tasks.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/VariableMenu.h"
#include "Quessa/Kernel/WideText.h"

CStopOption::CStopOption(CStoppable what, std::u16string line, Name question, std::function<void()> stop)
    : m_sLine(std::move(line)),
      m_xQuestion(question),
      m_fnStop(std::move(stop)),
      m_iValue(int(what)),
      m_xMenu("pausemenu", [this](const qkEvent& event) {
          if (const auto* data = event.Data<CPauseMenuEvent>()) OnPauseMenuEvent(*data);
      }) {}

void CStopOption::OnPauseMenuEvent(const CPauseMenuEvent& event) {
    constexpr int AboveTasks = 900, AmongTasks = 1000;
    if (event.m_iPage != 0) return;
    if (event.m_eKind == CPauseMenuEvent::Fill) {
        event.m_xMenu.AddItem({{}, m_sLine, m_iValue, m_xQuestion ? AmongTasks : AboveTasks});
    }
    if (event.m_iValue != m_iValue) return;
    bool isTaken = event.m_eKind == CPauseMenuEvent::Take;
    if (isTaken && m_xQuestion) return event.m_xMenu.Ask(m_xQuestion, m_iValue);
    if (!isTaken && !(event.m_eKind == CPauseMenuEvent::Answer && event.m_bYes)) return;
    event.m_xMenu.Close();
    // Copied, as destroying this object would destroy m_fnStop while it runs. After the call no
    // member may be touched.
    auto stop = m_fnStop;  // which may take this away
    stop();
}

std::u16string CGetCancelLine(int task) {
    return qkSprintfWide(u"%S %S", CFindText("CANCEL_TASK"), CTasks::Find() ? CTasks::Get().GetTaskTitle(task) : u"");
}
