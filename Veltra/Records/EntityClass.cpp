#include "Veltra/Records/EntityClass.h"

void CECEntityClassRegistry::Add(const ECClass& type) {
    m_axClasses.emplace(Name(type.m_xInfo.m_sName), type);
}

const ECClass* CECEntityClassRegistry::Find(Name name) const {
    auto place = m_axClasses.find(name);
    return place == m_axClasses.end() ? nullptr : &place->second;
}

Ref<CECEntityClass> CECEntityClassRegistry::Create(const ECClass& type) const {
    Ref<CECEntityClass> record = static_cast<CECEntityClass*>(type.m_xRecord.m_fnMake());
    record->m_pxClass = &type;
    std::string_view nodeClass = type.m_xInfo.m_sNodeClass;
    record->m_xNodeClass = nodeClass;
    return record;
}

Ref<CECEntityClass> CECEntityClassRegistry::GetShared(const ECClass& type) {
    Ref<CECEntityClass>& shared = m_apxShared[&type];
    if (!shared) shared = Create(type);
    return shared;
}

Ref<CECEntityClass> CECEntityClassRegistry::CloneOrShare(const Ref<CECEntityClass>& record) const {
    if (!record) return nullptr;
    auto shared = m_apxShared.find(record->m_pxClass);
    if (shared != m_apxShared.end() && shared->second == record) return record;
    return static_cast<CECEntityClass*>(record->m_pxClass->m_xRecord.m_fnCopy(*record));
}

Ref<CECEntityClass> ECClassRef::Take() const {
    if (!m_pxValues || m_eUse == Use::Own) return m_pxValues;
    const ECClass& type = m_pxValues->GetClass();
    Ref<CECEntityClass> shared = CECEntityClassRegistry::Get().GetShared(type);
    if (m_eUse == Use::ChangeShared) {
        type.m_xRecord.m_fnAssign(*shared, *m_pxValues);
        shared->RenewResources();
    }
    shared->m_xNodeClass = m_pxValues->m_xNodeClass;
    return shared;
}
