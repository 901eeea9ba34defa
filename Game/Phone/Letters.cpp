/*
 * Turns the text keys of a phone message into the words that are read. Names come from the roster
 * or from the message's sender key, and the body is set between the salutation and sign-off in the
 * writer's row of the text manager. CWriteLetter also rebuilds the question that a reply answers.
 * The other side is the played girl, whose name is empty while there is no progress.
 */
#include "Game/Phone/Letters.h"

#include "Game/Common/TextManager.h"
#include "Game/Common/Texts.h"
#include "Game/Progress/Progress.h"

std::u16string CGetContactName(int contact) {
    // Rows 0 to 23 have a name. CNoContact, 24, and negative numbers give an empty one, so callers
    // may pass them for nobody.
    return contact >= 0 && contact < CNoContact ? CFindText("CHARACTER_MIREL", size_t(contact)) : std::u16string();
}

std::u16string CGetSenderName(const CPDAMessage& message) {
    return message.m_xSenderKey ? CFindText(message.m_xSenderKey) : CGetContactName(message.m_iContact);
}

// "Hey NAME! TEXT Yours, WRITER". Without a row the writer only sets the names around the text.
static std::u16string Frame(const CECTextAssetsDTHeader* writer, const std::u16string& writerName,
                            const std::u16string& reader, const std::u16string& text) {
    // Nothing is put between reader and text here, so the text has to bring its own separator, as
    // the question does with its ". ".
    if (!writer) return reader + text + u' ' + writerName;
    return CFindText(writer->m_xSalutation.m_iKey) + u' ' + reader + text + u' ' + CFindText(writer->m_xSignOff.m_iKey);
}

std::u16string CWriteOriginal(const CPDAMessage& message, const CTextManager* texts) {
    const int girl = CProgress::Find() ? int(CProgress::Get().m_ePlayed) : CNoContact;
    return Frame(texts ? texts->FindRow(message.m_iContact) : nullptr, CGetSenderName(message), CGetContactName(girl),
                 CFindText(message.m_xTextKey));
}

CLetter CWriteLetter(const CPDAMessage& message, const CTextManager* texts) {
    int girl = CProgress::Find() ? int(CProgress::Get().m_ePlayed) : CNoContact;
    std::u16string sender = CGetSenderName(message), reader = CGetContactName(girl),
                   text = CFindText(message.m_xTextKey);
    const CECTextAssetsDTHeader* contact = texts ? texts->FindRow(message.m_iContact) : nullptr;
    CLetter letter;
    if (message.m_iStyle != CPDAMessage::Reply) {
        letter.m_sText =
            message.m_bTextOnly ? text : Frame(message.m_xSenderKey ? nullptr : contact, sender, reader, text);
        return letter;
    }
    const CECTextAssetsDTHeader* own = texts ? texts->FindRow(girl) : nullptr;
    // Without a row for the played girl the friend's is dropped too, so that question and answer
    // are both framed plainly.
    if (!own) contact = nullptr;
    if (message.m_iKind == CPDAMessage::Silent) std::swap(sender, reader);  // the played girl has written it
    if (message.m_bReply)
        letter.m_sQuestion = Frame(contact ? own : nullptr, reader, sender, u". " + CFindText(message.m_xOriginalKey));
    // A text-only reply from one of the girls keeps just her sign-off; from others it gets the
    // whole frame.
    bool isShort = message.m_bTextOnly && message.m_iContact < CGirlCount;
    std::u16string signOff = contact ? CFindText(contact->m_xSignOff.m_iKey) : sender;
    letter.m_sText = isShort ? text + u' ' + signOff : Frame(contact, sender, reader, text);
    return letter;
}
