/*
 * Fills a record from a token stream by going along the record's own field list, each visited
 * field taking what comes next. Entity classes, actions and conditions come with a token count, so
 * that one which is unknown, changed or damaged can be passed over while the rest is still read.
 * Damage outside such counted members ends the whole read, and CVReadTokens returns false. The
 * methods share the stream's position: each has to leave it just behind what was written for its
 * field.
 */
#include "Quessa/Kernel/ByteReader.h"
#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/RecordTokens.h"

namespace {

class RecordReader : public CVFieldList {
public:
    explicit RecordReader(CVTokenStream& stream) : m_xStream(stream) {}

    void Reject(const char* why) override { throw qkDamagedData(why); }

protected:
    void Int(int32_t& value) override { value = m_xStream.ReadInt(); }
    void Hash(uint32_t& value) override { value = m_xStream.ReadHash(); }
    void Float(float& value) override { value = m_xStream.ReadFloat(); }
    void Text(std::string& text, size_t size) override {
        text = m_xStream.ReadToken();
        // A size of 0 sets no limit. With size 16, a text of 20 characters is cut to 15.
        if (size > 0 && text.size() >= size) text.resize(size - 1);
    }
    void Class(ECClassRef& record) override { record = ReadEntityClass(); }
    void RowClass(ECRowClass& header) override;
    void RowValues(const ECRowClass& header, ECRowValues& values) override;
    void Actions(CVActionList& actions) override;
    void Condition(Ref<CVConditionParms>& condition) override;

    // The check holds up to depth 199 and fails at 200, which keeps damaged data from driving the
    // recursion on without end.
    void Enter() override { ByteReader::Check(++m_iDepth < 200, "nested too deeply"); }
    void Leave() override { --m_iDepth; }
    int32_t Count(int32_t) override { return ItemCount(m_xStream.ReadInt()); }
    int32_t ItemCount(int32_t count) override {
        // A damaged count could otherwise ask for billions of items. With 50 bytes left, 50 passes
        // and 51 is refused.
        ByteReader::Check(count >= 0 && size_t(count) <= m_xStream.GetBytesLeft(), "more items than bytes");
        return count;
    }

private:
    // The members of a record whose number of tokens is known. When they take another number, the record has been
    // damaged or belongs to another program: it is passed over.
    bool ReadMembers(CVRecord& record, int32_t tokens) {
        CVTokenStream::Place begin = m_xStream.GetPlace();
        int depth = m_iDepth;
        try {
            Enter();
            record.Fields(*this);
            Leave();
            // Beginning at token 40 with 12 tokens, the members must end at 52. Taking too few is
            // damage as much as taking too many.
            if (m_xStream.GetPlace().m_iToken == begin.m_iToken + tokens) return true;
        } catch (const qkDamagedData&) {
            // The throw has jumped over the Leave calls of the levels that were open.
            m_iDepth = depth;
        }
        // The record may be half filled by now, so the callers drop it and make a new one. What
        // the skip throws isn't caught here.
        m_xStream.SetPlace(begin);
        m_xStream.SkipTokens(tokens);
        return false;
    }

    ECClassRef ReadEntityClass();

    // Makes a record and reads its values. What doesn't fit keeps its defaults.
    Ref<CECEntityClass> ReadValues(const ECClass& type, uint32_t schema, int32_t tokens);

    template <class T>
    Ref<T> ReadCall(const CVScriptFunctionEntry& function, int32_t tokens);

    CVTokenStream& m_xStream;
    int m_iDepth = 0;
};

ECClassRef RecordReader::ReadEntityClass() {
    std::string name = m_xStream.ReadToken();
    if (name == "<noentclass>") return {};
    int32_t use = m_xStream.ReadInt();
    uint32_t nodeClass = m_xStream.ReadHash(), schema = m_xStream.ReadHash();
    int32_t tokens = m_xStream.ReadInt();

    auto& registry = CECEntityClassRegistry::Get();
    const ECClass* type = registry.Find(Name(name));
    // Without the class there is no list to read the values by, so the count alone leads past
    // them. m_bMissing tells this case from a record written without a class.
    if (!type) {
        m_xStream.CountError();
        m_xStream.SkipTokens(tokens);
        return {.m_bMissing = true};
    }
    ECClassRef record;
    record.m_eUse = use == 1 || use == 2 ? ECClassRef::Use(use) : ECClassRef::Use::Shared;
    bool hasValues = record.m_eUse != ECClassRef::Use::Shared;
    record.m_pxValues = hasValues ? ReadValues(*type, schema, tokens) : registry.CreateDefault(*type);
    record.m_pxValues->m_xNodeClass = ClassName::FromHash(nodeClass);
    return record;
}

Ref<CECEntityClass> RecordReader::ReadValues(const ECClass& type, uint32_t schema, int32_t tokens) {
    auto& registry = CECEntityClassRegistry::Get();
    Ref<CECEntityClass> values = registry.CreateDefault(type);
    // With another schema the tokens belong to a different list, and even a matching count would
    // not make them fit.
    if (schema != type.m_xInfo.m_iSchema) {
        m_xStream.CountError();
        m_xStream.SkipTokens(tokens);
    } else if (!ReadMembers(*values, tokens)) {
        m_xStream.CountError();
        return registry.CreateDefault(type);
    }
    return values;
}

// The class stands once, ahead of the items, whose values follow one by one in RowValues. The use
// is kept even when the class is unknown, because RowValues needs it to know whether the items
// have tokens to pass over.
void RecordReader::RowClass(ECRowClass& header) {
    header = {};
    std::string name = m_xStream.ReadToken();
    if (name == "<noentclass>") return;
    header.m_eUse = m_xStream.ReadInt() == 1 ? ECRowClass::Use::Own : ECRowClass::Use::Shared;
    header.m_pxClass = CECEntityClassRegistry::Get().Find(Name(name));
    if (!header.m_pxClass) m_xStream.CountError();
    m_xStream.SkipTokens(2);  // of a node that there isn't, and the schema, which each item has
    m_xStream.SkipTokens(m_xStream.ReadInt());
}

void RecordReader::RowValues(const ECRowClass& header, ECRowValues& values) {
    values.m_pxValues = nullptr;
    // Shared values take nothing from the stream. LinkNodes later replaces them with those that
    // the world shares.
    if (header.m_eUse == ECRowClass::Use::Shared && header.m_pxClass)
        values.m_pxValues = CECEntityClassRegistry::Get().GetShared(*header.m_pxClass, nullptr);
    if (header.m_eUse != ECRowClass::Use::Own) return;
    uint32_t nodeClass = m_xStream.ReadHash(), schema = m_xStream.ReadHash();
    int32_t tokens = m_xStream.ReadInt();
    if (!header.m_pxClass) return m_xStream.SkipTokens(tokens);
    values.m_pxValues = ReadValues(*header.m_pxClass, schema, tokens);
    values.m_pxValues->m_xNodeClass = ClassName::FromHash(nodeClass);
}

// The tokens count the schema as well.
template <class T>
Ref<T> RecordReader::ReadCall(const CVScriptFunctionEntry& function, int32_t tokens) {
    Ref<T> call = CVMakeCall<T>(function);
    bool isKnown = m_xStream.ReadHash() == function.m_xInfo.m_iSchema;
    // The schema has been read, so of 7 tokens 6 are left for the members. A failed ReadMembers
    // has already passed over them; only an unknown schema needs the skip below.
    if (isKnown && ReadMembers(*call, tokens - 1)) return call;
    if (!isKnown) m_xStream.SkipTokens(tokens - 1);
    if (std::same_as<T, CVConditionParms>) m_xStream.CountError();  // a script goes on with other actions
    return CVMakeCall<T>(function);
}

void RecordReader::Actions(CVActionList& actions) {
    actions.m_apxEntries.clear();
    for (int32_t left = Count(0); left > 0; --left) {
        Name name = Name::FromHash(m_xStream.ReadHash());
        CVActionTiming timing;
        timing.Fields(*this);
        // The timing stands before this count and isn't part of it, so it is read even when the
        // action turns out to be unknown.
        int32_t tokens = m_xStream.ReadInt();
        const CVScriptFunctionEntry* function = CVScriptTables::Get().FindAction(name);
        if (!function) {
            m_xStream.SkipTokens(tokens);
            continue;
        }
        auto entry = ReadCall<CVActionListEntry>(*function, tokens);
        entry->m_xTiming = timing;
        actions.m_apxEntries.push_back(entry);
    }
    actions.ResetTimers();
}

void RecordReader::Condition(Ref<CVConditionParms>& condition) {
    Name name = Name::FromHash(m_xStream.ReadHash());
    int32_t tokens = m_xStream.ReadInt();
    const CVScriptFunctionEntry* function = CVScriptTables::Get().FindCondition(name);
    condition = function ? ReadCall<CVConditionParms>(*function, tokens) : nullptr;
    if (function) return;
    m_xStream.CountError();
    m_xStream.SkipTokens(tokens);
}

}  // namespace

bool CVReadTokens(CVTokenStream& stream, CVMember record) {
    RecordReader reader(stream);
    try {
        reader("", {record});
        return true;
    } catch (const qkDamagedData&) {
        // Damage caught in ReadMembers doesn't get this far. Here the place in the stream can't be
        // recovered, and the record may be partly filled.
        stream.CountError();
        return false;
    }
}
