/*
 * Speaks a shopkeeper's lines from the table of his entity class. UpdateTalking drives it in each
 * frame: a remark follows after three seconds in one sector with the girl, an answer when she
 * takes the prompt near him. Coming back from a sub mode uses up that remark.
 */
#include "Game/Characters/People/ShopkeeperNPC.h"

#include <cmath>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Events.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Scenes.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/DataTable.h"

CShopkeeperNPC::CShopkeeperNPC()
    : m_xHubLoaded("hubloaded", [this](const qkEvent& event) {
          if (CIsFromSubMode(event)) m_bKnowsHer = true;
      }) {
    m_bWanders = false;
}

void CShopkeeperNPC::Resolve() {
    CAnimTreeNPC::Resolve();
    // Any number will do, since NextRemark divides by the count of lines and keeps the rest.
    for (size_t& next : m_aiNext) next = size_t(qkRandom());
}

void CShopkeeperNPC::OnMovementsLoaded() {
    CAnimTreeNPC::OnMovementsLoaded();
    m_fGreetingTime = 3;
}

void CShopkeeperNPC::UpdateTalking() {
    const auto* settings = GetEntityClass<CECNPC>();
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!settings || !girl || !CanInteract() || CIsPhoneUp() || CIsCutsceneRunning()) return;
    if (m_fGreetingTime > 0 && girl->GetSector() == GetSector()) Greet();
    const bool isNear = CIsGirlNear(this, std::sqrt(settings->m_fLookRange));
    if (CGetPlayingLine() == CNoVoiceLine && isNear && CTalkPrompt::Offer(*this, settings->m_xPrompt.m_iKey))
        Say(false);
}

void CShopkeeperNPC::Greet() {
    m_fGreetingTime -= g_fFrameTime;
    // The flag is cleared only once the time is up. If another line plays at that moment, the
    // greeting is lost, as the time has run out.
    if (m_fGreetingTime <= 0 && !std::exchange(m_bKnowsHer, false) && CGetPlayingLine() == CNoVoiceLine) Say(true);
}

int CShopkeeperNPC::NextRemark(bool ambient) {
    const auto* settings = GetEntityClass<CECShopkeeperNPC>();
    const auto* list = settings ? settings->m_pxShopVoices.As<CVWorldNodeDataTable>() : nullptr;
    std::vector<int> lines;
    for (size_t i = 0; list && i < list->m_apxRows.size(); ++i) {
        const auto* row = dynamic_cast<const CECShopkeeperVoiceDTHeader*>(list->m_apxRows[i].Get());
        if (row && bool(row->m_bRemark) == ambient) lines.push_back(row->m_iLine);
    }
    return lines.empty() ? CNoVoiceLine : lines[m_aiNext[ambient]++ % lines.size()];
}

void CShopkeeperNPC::Say(bool ambient) {
    CPlayVoiceLine(NextRemark(ambient), {.m_iPriority = CSpeechOptions::Remark, .m_xSpeaker = GetRef()});
}
