/*
 * Enters the classes of the common code in the tables that the caller hands over: one table each
 * for records, nodes, functions and modes. Nodes and modes go in under a string, records and
 * functions by their types alone. A new common class of one of these kinds needs its entry here as
 * well.
 */
#include "Game/Common/CommonWorld.h"
#include "Game/Common/FloatyText.h"
#include "Game/Common/HelpOverlay.h"
#include "Game/Common/OverlaysMode.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/SoundPackageManager.h"
#include "Game/Common/SpeechFunctions.h"
#include "Game/Common/SpeechRecords.h"
#include "Game/Common/TextManager.h"
#include "Game/Common/VoiceManager.h"
#include "Game/World/Classes.h"

void CRegisterCommonClasses(const CClassTables& tables) {
    tables.m_xRecords.Register<CECRumbleManager, CECRumbleManagerDTHeader>();
    tables.m_xRecords.Register<CECSoundPackageManager>();
    tables.m_xRecords.Register<CECVoiceManager, CECVoiceDTHeader, CECVoiceList, CECVoiceListDTHeader>();
    tables.m_xRecords.Register<CECTextManager, CECTextDTHeader, CECTextAssetsDTHeader, CECStringListDTHeader,
                               CECContextHelpOverlay, CECLoadingTipOverlay, CECFloatyTextManager>();
    tables.m_xNodes.RegisterClass<CRumbleManager>("CRumbleManager");
    tables.m_xNodes.RegisterClass<CContextHelpOverlay>("CContextHelpOverlay");
    tables.m_xNodes.RegisterClass<CLoadingTipOverlay>("CLoadingTipOverlay");
    tables.m_xNodes.RegisterClass<CVoiceManager>("CVoiceManager");
    tables.m_xNodes.RegisterClass<CTextManager>("CTextManager");
    tables.m_xNodes.RegisterClass<CFloatyTextManager>("CFloatyTextManager");
    tables.m_xFunctions.Register<PlayVoiceParms, ClearVoiceQueueParms, StopVoiceParms, IsVoicePlayingParms,
                                 OverrideContextHelpParms, GoToNextSeasonParms, IsScreenFadeActiveParms>();
    // CGameMode_Overlays hands the same string to its base class in its constructor, so the two
    // have to be changed together.
    tables.m_xModes.Register<CGameMode_Overlays>("CGameMode_Overlays");
    tables.m_xModes.Register<CGameMode_CommonWorld>("CGameMode_CommonWorld");
}
