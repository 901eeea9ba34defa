/*
 * Passes requests and questions on to the phone, the message store and the city. Each request
 * looks its target up when it runs, and where that isn't there it does nothing.
 */
#include "Game/Phone/PhoneFunctions.h"

#include "Game/Hub/HubWorld.h"
#include "Game/Phone/PhoneMode.h"

void AddTextMessageParms::Run() {
    CPhoneStore* store = CPhoneStore::Find();
    if (!store) return;
    // m_iLine counts only with m_bSpoken; otherwise the message gets CNoVoiceLine.
    store->AddTextMessage({.m_xTextKey = m_iText,
                           .m_xSenderKey = m_iSender,
                           .m_iVoiceLine = m_bSpoken ? m_iLine : CNoVoiceLine,
                           .m_bTextOnly = m_bFlag != 0});
}

static CGameMode_PDA* FindPhone() {
    // Null without a phone, and also if the one found is of another class.
    return dynamic_cast<CGameMode_PDA*>(CPhone::Find());
}

void SetPDATutorialParms::Run() {
    if (FindPhone()) FindPhone()->m_xLessons.SetTutorial(m_iStep);
}
void LockPDAParms::Run() {
    if (FindPhone()) FindPhone()->LockByScript(m_bLock);
}
void LockPDAMeetMeParms::Run() {
    if (FindPhone()) FindPhone()->m_xMeetMe.m_bLocked = m_bLock;
}

void LockNonMainCharacterTeleportationParms::Run() {
    if (CHub::Find()) CGameMode_HubWorld::Find()->m_bOthersStay = m_bLock;
    if (FindPhone()) FindPhone()->m_xMeetMe.m_bLocked = m_bLock & 1;
}

bool IsPDAActiveParms::Test() {
    return CIsPhoneUp();
}

bool IsPDAInTutorialParms::Test() {
    return FindPhone() && FindPhone()->m_xLessons.IsSet();
}
