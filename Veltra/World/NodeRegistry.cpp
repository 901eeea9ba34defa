/*
 * Makes a node through its class's function and gives it its class and record, which Load needs
 * later.
 */
#include "Veltra/World/NodeRegistry.h"

std::unique_ptr<CVWorldNode> CVWorldNodeRegistry::CreateNode(const CVNodeClass& type, const Ref<CVNodeRecord>& record) {
    std::unique_ptr<CVWorldNode> node = type.m_fnCreateNode();
    node->m_pxClass = &type;
    // A given record is shared, not copied.
    node->m_pxRecord = record ? record : type.MakeRecord();
    return node;
}
