// Texts in the player's language: requested as X, found as the table of X and the language's code.
#pragma once

#include <span>
#include <string>

#include "Quessa/Kernel/StringTable.h"
#include "Veltra/Resources/Resource.h"

class CVStringTableResource : public CVResource {
public:
    CVStringTableResource(Name package, Name name) : CVResource(CVResourceType::StringTable, package, name) {}
    Ref<CVStringTableResource> Clone() const { return new CVStringTableResource(GetPackage(), GetId()); }

    // Null while it is not loaded.
    const qkStringTable* GetTable() const { return m_pxTable; }

    // The text of a key, or the one that stands "following" places behind it. Null when there is none.
    const std::u16string* FindString(Name key, size_t following = 0) const;

    // The same, or "NO STRING" when there is none.
    const std::u16string& GetString(Name key, size_t following = 0) const;

    // What its texts hold besides letters.
    std::span<const qkTextItem> GetTextItems() const {
        return m_pxTable ? std::span<const qkTextItem>(m_pxTable->m_axItems) : std::span<const qkTextItem>();
    }

protected:
    bool Load(const qkPackage& package) override;
    void Unload() override { m_pxTable = nullptr; }

private:
    const qkStringTable* m_pxTable = nullptr;
};
