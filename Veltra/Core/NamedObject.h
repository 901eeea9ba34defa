// The base of everything that is created by the name of its class: modes, cameras, contexts and controllers.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/Ref.h"

class CVNamedObject : public CVCounted {
public:
    explicit CVNamedObject(std::string_view name) : m_sName(name), m_xName(name) {}

    const std::string& GetName() const { return m_sName; }
    Name GetId() const { return m_xName; }

private:
    std::string m_sName;
    Name m_xName;
};
