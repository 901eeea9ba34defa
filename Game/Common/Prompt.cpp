#include "Game/Common/Prompt.h"

#include <utility>

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"

CPrompt::CPrompt(Name help)
    : m_xHelp(help), m_xGirlPlaced("main_character_teleported", [this](const qkEvent&) {
          CHideHelp(m_xHelp);
          m_bShown = false;
      }) {
    CShowHelp(help);
}

CPrompt::~CPrompt() {
    CHideHelp(m_xHelp);
}

bool CPrompt::IsAccepted() {
    if (!std::exchange(m_bShown, true)) CShowHelp(m_xHelp);
    CHub* hub = CHub::Find();
    return hub && hub->IsPressed(CPadKey::A) && !CLock::IsLocked(CLocked::Prompts) && CIsHelpInFront(m_xHelp);
}
