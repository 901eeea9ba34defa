#include "Game/Common/Prompt.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"

// Two places side by side may offer the same: it goes with the last of them.
static std::vector<Name> s_axOffers;

CPrompt::CPrompt(Name help)
    : m_xHelp(help), m_xGirlPlaced("main_character_teleported", [this](const qkEvent&) {
          CHideHelp(m_xHelp);
          m_bShown = false;
      }) {
    s_axOffers.push_back(help);
    CShowHelp(help);
}

CPrompt::~CPrompt() {
    s_axOffers.erase(std::ranges::find(s_axOffers, m_xHelp));
    if (std::ranges::find(s_axOffers, m_xHelp) == s_axOffers.end()) CHideHelp(m_xHelp);
}

bool CPrompt::IsAccepted() {
    if (!std::exchange(m_bShown, true)) CShowHelp(m_xHelp);
    CHub* hub = CHub::Find();
    return hub && hub->IsPressed(CPadKey::A) && !CLock::IsLocked(CLocked::Prompts) && CIsHelpInFront(m_xHelp);
}
