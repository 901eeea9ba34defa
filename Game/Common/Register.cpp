#include "Game/Common/RumbleRecords.h"
#include "Game/Common/SoundPackages.h"
#include "Game/Common/SpeechRecords.h"
#include "Game/Common/TextRecords.h"
#include "Game/World/Classes.h"

void CRegisterCommonClasses(const CClassTables& tables) {
    tables.m_xRecords.Register<CECRumbleManager, CECRumbleManagerDTHeader>();
    tables.m_xRecords.Register<CECSoundPackageManager>();
    tables.m_xRecords.Register<CECVoiceManager, CECVoiceDTHeader, CECVoiceList, CECVoiceListDTHeader>();
    tables.m_xRecords.Register<CECTextManager, CECTextDTHeader, CECTextAssetsDTHeader, CECStringListDTHeader,
                               CECContextHelpOverlay, CECLoadingTipOverlay, CECFloatyTextManager>();
}
