#include "Game/Phone/PhoneFunctions.h"

#include "Game/Phone/PhoneMode.h"

void AddTextMessage::Run() {
    CPhoneStore* store = CPhoneStore::Find();
    if (!store) return;
    store->AddTextMessage({.m_xText = m_iText,
                           .m_xSender = m_iSender,
                           .m_iVoiceLine = m_bSpoken ? m_iLine : CNoVoiceLine,
                           .m_bTextOnly = m_bFlag != 0});
}

void LockPDA::Run() {
    if (auto* phone = dynamic_cast<CGameMode_PDA*>(CPhone::Find())) phone->LockByScript(m_bLock);
}

bool IsPDAActive::Test() {
    const CPhone* phone = CPhone::Find();
    return phone && phone->IsUp();
}
