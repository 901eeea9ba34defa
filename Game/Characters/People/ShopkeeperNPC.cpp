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
          const auto* loaded = event.Data<CHubLoaded>();
          m_bKnowsHer = loaded && loaded->m_bFromSubMode;
      }) {
    m_bWanders = false;
}

void CShopkeeperNPC::Resolve() {
    CAnimTreeNPC::Resolve();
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
        SayNext(false);
}

void CShopkeeperNPC::Greet() {
    m_fGreetingTime -= g_fFrameTime;
    if (m_fGreetingTime <= 0 && !std::exchange(m_bKnowsHer, false) && CGetPlayingLine() == CNoVoiceLine) SayNext(true);
}

// Each kind of lines in its turn.
void CShopkeeperNPC::SayNext(bool remark) {
    const auto* settings = GetEntityClass<CECShopkeeperNPC>();
    const auto* list = settings ? settings->m_pxShopVoices.As<CVWorldNodeDataTable>() : nullptr;
    std::vector<int> lines;
    for (size_t i = 0; list && i < list->m_apxRows.size(); ++i) {
        const auto* row = dynamic_cast<const CECShopkeeperVoiceDTHeader*>(list->m_apxRows[i].Get());
        if (row && bool(row->m_bRemark) == remark) lines.push_back(row->m_iLine);
    }
    if (lines.empty()) return;
    const int line = lines[m_aiNext[remark] % lines.size()];
    if (CPlayVoiceLine(line, {.m_iPriority = 2, .m_xSpeaker = GetRef()})) ++m_aiNext[remark];
}
