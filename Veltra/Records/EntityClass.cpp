/*
 * Keeps the entity classes by name and by node class, and the records that nodes share, one for
 * each class and world. A shared record is made on first use: the one without a world from the
 * defaults, the others as copies of it. Take decides whether a node gets values of its own or the
 * shared record.
 */
#include "Veltra/Records/EntityClass.h"

void CECEntityClassRegistry::Add(const ECClass& type) {
    // If the name is taken, the first class stays. Map entries keep their address when others are
    // added, so m_apxForNodes may point to them.
    const ECClass& added = m_axClasses.emplace(Name(type.m_xInfo.m_sName), type).first->second;
    if (*type.m_xInfo.m_sNodeClass) m_apxForNodes.emplace(type.m_xInfo.m_sNodeClass, &added);
}

const ECClass* CECEntityClassRegistry::Find(Name name) const {
    auto place = m_axClasses.find(name);
    return place == m_axClasses.end() ? nullptr : &place->second;
}

const ECClass* CECEntityClassRegistry::FindForNode(ClassName nodeClass) const {
    auto place = m_apxForNodes.find(nodeClass);
    return place == m_apxForNodes.end() ? nullptr : place->second;
}

Ref<CECEntityClass> CECEntityClassRegistry::CreateDefault(const ECClass& type) const {
    Ref<CECEntityClass> record = static_cast<CECEntityClass*>(type.m_xRecord.m_fnMake());
    record->m_pxClass = &type;
    std::string_view nodeClass = type.m_xInfo.m_sNodeClass;
    record->m_xNodeClass = nodeClass;
    return record;
}

Ref<CECEntityClass> CECEntityClassRegistry::GetShared(const ECClass& type, const CVNodeFinder* world) {
    Ref<CECEntityClass>& shared = m_apxShared[&type][world];
    if (shared) return shared;
    shared = world ? Copy(*GetShared(type, nullptr)) : CreateDefault(type);
    shared->m_bShared = true;
    return shared;
}

void CECEntityClassRegistry::ChangeShared(const CECEntityClass& values) {
    const ECClass& type = values.GetClass();
    // Makes the record without a world if there is none yet, so that worlds that come later copy
    // the new values as well.
    GetShared(type, nullptr);
    for (const auto& [world, record] : m_apxShared[&type]) {
        type.m_xRecord.m_fnCopyFrom(*record, values);
        // Set again, because the values just copied over the record may come from one that is not
        // shared.
        record->m_bShared = true;
        if (!world) continue;
        record->LinkNodes(world);
        record->RenewResources();
    }
}

void CECEntityClassRegistry::ForgetWorld(const CVNodeFinder& world) {
    // Worlds are told apart by address alone: a later one at the same address would otherwise get
    // these records.
    for (auto& [type, records] : m_apxShared) records.erase(&world);
}

Ref<CECEntityClass> CECEntityClassRegistry::Copy(const CECEntityClass& record) {
    return static_cast<CECEntityClass*>(record.m_pxClass->m_xRecord.m_fnCopy(record));
}

Ref<CECEntityClass> CECEntityClassRegistry::CloneOrShare(const Ref<CECEntityClass>& record) {
    if (!record || record->m_bShared) return record;
    return Copy(*record);
}

Ref<CECEntityClass> ECClassRef::Take(const CVNodeFinder* world) const {
    if (!m_pxValues || m_eUse == Use::Own) return m_pxValues;
    CECEntityClassRegistry& registry = CECEntityClassRegistry::Get();
    if (m_eUse == Use::ChangeShared) registry.ChangeShared(*m_pxValues);
    Ref<CECEntityClass> shared = registry.GetShared(m_pxValues->GetClass(), world);
    shared->m_xNodeClass = m_pxValues->m_xNodeClass;
    return shared;
}
