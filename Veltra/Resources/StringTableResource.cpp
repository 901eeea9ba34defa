/*
 * Finds the table of texts for the player's language in a package and looks up single texts in it.
 * The class holds only a plain pointer to the table, which Unload clears.
 */
#include "Veltra/Resources/StringTableResource.h"

#include "Quessa/Kernel/Language.h"

// In English when the player's language lacks it.
bool CVStringTableResource::Load(const qkPackage& package) {
    constexpr int English = 0;
    // The order matters: English is tried only after the player's own language has failed.
    for (int language : {qkGetLanguage(), English}) {
        Name name = qkCRCAppendLanguage(GetId(), language);
        m_pxTable = qkFindResource<qkStringTable>(qkResourceKind::StringTable, name, &package, qkAnyUserTag, true);
        if (m_pxTable) return true;
    }
    return false;
}

const std::u16string* CVStringTableResource::FindString(Name key, size_t following) const {
    return m_pxTable ? qkFindString(*m_pxTable, key, following) : nullptr;
}

const std::u16string& CVStringTableResource::GetString(Name key, size_t following) const {
    // Static, because the caller gets a reference that must outlast the call.
    static const std::u16string s_sMissing = u"NO STRING";
    const std::u16string* text = FindString(key, following);
    return text ? *text : s_sMissing;
}
