#include "Veltra/Resources/StringTableResource.h"

#include "Quessa/Kernel/Language.h"

bool CVStringTableResource::Load(const qkPackage& package) {
    m_pxTable = qkFindResource<qkStringTable>(qkResourceKind::StringTable, qkCRCAppendLanguage(GetNameHash()), &package,
                                              qkAnyUserTag, true);
    return m_pxTable;
}

const std::u16string* CVStringTableResource::FindString(uint32_t keyHash, size_t following) const {
    return m_pxTable ? qkFindStringByCRC(*m_pxTable, keyHash, following) : nullptr;
}

const std::u16string& CVStringTableResource::GetString(uint32_t keyHash, size_t following) const {
    static const std::u16string s_sMissing = u"NO STRING";
    const std::u16string* text = FindString(keyHash, following);
    return text ? *text : s_sMissing;
}

const std::u16string& CVStringTableResource::GetStringByName(std::string_view key, size_t following) const {
    return GetString(qkStringCRCNoCase(key), following);
}
