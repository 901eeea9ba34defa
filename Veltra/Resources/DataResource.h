// The plain bytes of a package's entry, such as a world template.
#pragma once

#include "Veltra/Resources/Resource.h"

// Keeps its own copy of a package entry's bytes between Load and Unload; Load fails when the entry
// can't be had, while an empty entry counts as loaded.
class CVDataResource : public CVResource {
public:
    CVDataResource(Name package, Name name) : CVResource(CVResourceType::Data, package, name) {}
    // Carries over the package and name but not the bytes.
    Ref<CVDataResource> Clone() const { return new CVDataResource(GetPackage(), GetId()); }

    const std::vector<uint8_t>& GetBytes() const { return m_axBytes; }

protected:
    bool Load(const qkPackage& package) override {
        auto bytes = qkLoadPackageEntry(package, GetId());
        if (bytes) m_axBytes = std::move(*bytes);
        return bytes.has_value();
    }
    void Unload() override { m_axBytes = {}; }

private:
    std::vector<uint8_t> m_axBytes;
};
