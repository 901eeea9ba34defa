#include "Game/Common/RumbleRecords.h"
#include "Game/Common/SoundPackages.h"
#include "Game/Common/SpeechRecords.h"
#include "Game/Common/TextRecords.h"
#include "Game/World/EntityClasses.h"

void CRegisterCommonClasses(CECEntityClassRegistry& registry) {
    registry.Register<CECRumbleManager, CECRumbleManagerDTHeader>();
    registry.Register<CECSoundPackageManager>();
    registry.Register<CECVoiceManager, CECVoiceDTHeader, CECVoiceList, CECVoiceListDTHeader>();
    registry.Register<CECTextManager, CECTextDTHeader, CECTextAssetsDTHeader, CECStringListDTHeader,
                      CECContextHelpOverlay, CECLoadingTipOverlay, CECFloatyTextManager>();
}
