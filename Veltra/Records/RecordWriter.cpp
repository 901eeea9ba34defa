/*
 * Turns a record into tokens by going along its field list, as text words or as tagged bytes. The
 * typed methods end in PutWord, PutBytes or the binary branch of PutText, which append to the
 * bytes and count one token each. That count is what PutMembers writes ahead of nested members, so
 * that a reader can pass over them. The order of the tokens in each method must stay that of the
 * reader's method of the same name.
 */
#include <bit>
#include <cstdio>

#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/RecordTokens.h"

namespace {

class RecordWriter : public CVFieldList {
public:
    explicit RecordWriter(CVTokenForm form) : m_bText(form == CVTokenForm::Text) {}

    std::vector<uint8_t> m_axBytes;

protected:
    void Int(int32_t& value) override { PutInt(value); }
    void Hash(uint32_t& value) override { PutHash(value); }
    void Float(float& value) override;
    void Text(std::string& text, size_t) override { PutText(text); }
    void Class(ECClassRef& record) override;
    void RowClass(ECRowClass& header) override;
    void RowValues(const ECRowClass& header, ECRowValues& values) override;
    void Actions(CVActionList& actions) override;
    void Condition(Ref<CVConditionParms>& condition) override;

private:
    void PutInt(int32_t value);
    void PutHash(uint32_t value);
    void PutText(const std::string& text);
    void PutWord(const std::string& word);
    void PutBytes(CVTokenTag tag, uint32_t value, int size);

    // Writes the number of tokens, and behind it the members. The schema of a call stands between and counts as a
    // token.
    void PutMembers(CVRecord& record, const uint32_t* schema = nullptr);

    bool m_bText;
    int32_t m_iTokens = 0;
};

void RecordWriter::PutInt(int32_t value) {
    if (m_bText) return PutWord(std::to_string(value));
    // The smallest size that gives the value back is taken: 100 fits in one byte, while 200 would
    // come back as -56 and takes two.
    if (value == int8_t(value)) return PutBytes(CVTokenTag::Int8, uint32_t(value), 1);
    if (value == int16_t(value)) return PutBytes(CVTokenTag::Int16, uint32_t(value), 2);
    PutBytes(CVTokenTag::Int32, uint32_t(value), 4);
}

void RecordWriter::PutHash(uint32_t value) {
    if (!m_bText) return PutBytes(CVTokenTag::Hash, value, 4);
    char word[16];
    std::snprintf(word, sizeof word, "0x%.8x", value);
    PutWord(word);
}

void RecordWriter::Float(float& value) {
    if (!m_bText) return PutBytes(CVTokenTag::Float, std::bit_cast<uint32_t>(value), 4);
    char word[32];
    // Nine significant digits are enough to get the same float back: 0.1f becomes 0.100000001.
    std::snprintf(word, sizeof word, "%.9g", double(value));
    PutWord(word);
}

void RecordWriter::PutText(const std::string& text) {
    if (!m_bText) {
        // No length is written, only the zero at the end, so the text must not contain one.
        m_axBytes.push_back(uint8_t(CVTokenTag::Text));
        m_axBytes.insert(m_axBytes.end(), text.begin(), text.end());
        m_axBytes.push_back(0);
        ++m_iTokens;
        return;
    }
    std::string quoted = "\"";
    for (char c : text) {
        // The quotes keep a text with spaces together as one token, so those inside it need a
        // backslash: a"b becomes "a\"b".
        if (c == '"') quoted += '\\';
        quoted += c;
    }
    PutWord(quoted + '"');
}

void RecordWriter::PutWord(const std::string& word) {
    m_axBytes.insert(m_axBytes.end(), word.begin(), word.end());
    m_axBytes.push_back(' ');
    ++m_iTokens;
}

// Writes the lowest "size" bytes of the value, the higher ones first: 0x1234 with size 2 gives
// 0x12, then 0x34. A negative number keeps its low bytes, so -5 with size 1 gives 0xfb.
void RecordWriter::PutBytes(CVTokenTag tag, uint32_t value, int size) {
    m_axBytes.push_back(uint8_t(tag));
    while (size-- > 0) m_axBytes.push_back(uint8_t(value >> 8 * size));
    ++m_iTokens;
}

void RecordWriter::PutMembers(CVRecord& record, const uint32_t* schema) {
    // The count has to stand before the members but is known only after them, so they go to a
    // writer of their own first. A schema and three numbers give a count of 4, and this writer's
    // own count grows by 5, as the count is a token too.
    RecordWriter members(m_bText ? CVTokenForm::Text : CVTokenForm::Binary);
    if (schema) members.PutHash(*schema);
    record.Fields(members);
    PutInt(members.m_iTokens);
    m_axBytes.insert(m_axBytes.end(), members.m_axBytes.begin(), members.m_axBytes.end());
    m_iTokens += members.m_iTokens;
}

void RecordWriter::Class(ECClassRef& record) {
    if (!record.m_pxValues) return PutText("<noentclass>");
    const ECInfo& info = record.m_pxValues->GetInfo();
    PutText(info.m_sName);
    PutInt(int32_t(record.m_eUse));
    PutHash(record.m_pxValues->m_xNodeClass.GetHash());
    PutHash(info.m_iSchema);
    // Shared values aren't written; the reader starts from the class's defaults.
    if (record.m_eUse == ECClassRef::Use::Shared) return PutInt(0);
    PutMembers(*record.m_pxValues);
}

void RecordWriter::RowClass(ECRowClass& header) {
    if (!header.m_pxClass) return PutText("<noentclass>");
    PutText(header.m_pxClass->m_xInfo.m_sName);
    PutInt(header.m_eUse == ECRowClass::Use::Own);
    // The header has the same layout as in Class, with nothing in the places that count for each
    // item. The reader skips them.
    PutHash(0);
    PutHash(header.m_pxClass->m_xInfo.m_iSchema);
    PutInt(0);
}

void RecordWriter::RowValues(const ECRowClass& header, ECRowValues& values) {
    if (!header.m_pxClass || header.m_eUse != ECRowClass::Use::Own) return;
    // The reader expects tokens for each item of an own class, so an item without values gets the
    // defaults, and keeps them.
    if (!values.m_pxValues) values.m_pxValues = CECEntityClassRegistry::Get().CreateDefault(*header.m_pxClass);
    PutHash(values.m_pxValues->m_xNodeClass.GetHash());
    PutHash(header.m_pxClass->m_xInfo.m_iSchema);
    PutMembers(*values.m_pxValues);
}

void RecordWriter::Actions(CVActionList& actions) {
    PutInt(int32_t(actions.m_apxEntries.size()));
    for (const Ref<CVActionListEntry>& entry : actions.m_apxEntries) {
        PutHash(CVScriptTables::NameOf(entry->m_pxFunction->m_xInfo.m_sName));
        entry->m_xTiming.Fields(*this);
        PutMembers(*entry, &entry->m_pxFunction->m_xInfo.m_iSchema);
    }
}

void RecordWriter::Condition(Ref<CVConditionParms>& condition) {
    if (!condition) {
        // An absent condition still takes a name and a count, which the reader takes in any case.
        PutHash(0);
        return PutInt(0);
    }
    PutHash(CVScriptTables::NameOf(condition->m_pxFunction->m_xInfo.m_sName));
    PutMembers(*condition, &condition->m_pxFunction->m_xInfo.m_iSchema);
}

}  // namespace

void CVWriteTokens(std::vector<uint8_t>& bytes, CVTokenForm form, CVMember record) {
    RecordWriter writer(form);
    // The bytes are moved in and back out, so the new tokens land behind those already there
    // without a copy of the whole.
    writer.m_axBytes = std::move(bytes);
    writer("", {record});
    bytes = std::move(writer.m_axBytes);
}
