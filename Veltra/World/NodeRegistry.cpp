#include "Veltra/World/NodeRegistry.h"

std::unique_ptr<CVWorldNode> CVNodeRegistry::MakeNode(const CVNodeClass& type) {
    std::unique_ptr<CVWorldNode> node = type.m_fnMakeNode();
    node->m_pxClass = &type;
    return node;
}
