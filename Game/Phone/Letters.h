// How a text message reads: each character has an own way to begin and to end one.
#pragma once

#include <string>

#include "Game/Progress/PhoneStore.h"

class CTextManager;

constexpr int CNoContact = 24;

std::u16string CGetContactName(int contact);  // row of the roster

std::u16string CGetSenderName(const CPDAMessage& message);

struct CLetter {
    std::u16string m_sQuestion;  // that it answers, or ""
    std::u16string m_sText;
};
CLetter CWriteLetter(const CPDAMessage& message, const CTextManager* texts);
std::u16string CWriteOriginal(const CPDAMessage& message, const CTextManager* texts);  // beside the answers to it
