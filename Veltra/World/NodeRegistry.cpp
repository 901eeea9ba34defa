#include "Veltra/World/NodeRegistry.h"

#include "Veltra/World/NodeAdvanced.h"
#include "Veltra/World/Nodes/Camera.h"
#include "Veltra/World/Nodes/Controller.h"
#include "Veltra/World/Nodes/DataTable.h"
#include "Veltra/World/Nodes/Dummy.h"
#include "Veltra/World/Nodes/Group.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/Nodes/Prop.h"
#include "Veltra/World/Nodes/RefPoint.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/Nodes/TextHolder.h"

CVNodeRegistry::CVNodeRegistry() {
    RegisterKeyword<CVWorldNode>("node");
    RegisterKeyword<CVWorldNodeAdvanced>("advancednode");
    RegisterKeyword<CVWorldNodeCamera>("camera");
    RegisterKeyword<CVWorldNodeController>("controller");
    RegisterKeyword<CVWorldNodeDataTable>("datatable");
    RegisterKeyword<CVWorldNodeDummy>("dummy");
    RegisterKeyword<CVWorldNodeLight>("dynamic_light");
    RegisterKeyword<CVWorldNodeGroup>("group");
    RegisterKeyword<CVWorldNodeProp>("prop");
    RegisterKeyword<CVWorldNodeRefPoint>("refpoint");
    RegisterKeyword<CVWorldNodeRoom>("room");

    RegisterClass<CVWorldNodeCamera>("CVWorldNodeCamera");
    RegisterClass<CVWorldNodeDataTable>("CVWorldNodeDataTable");
    RegisterClass<CVWorldNodeLight>("CVWorldNodeLight");
    RegisterClass<CVWorldNodeTextHolderRefPoint>("CVWorldNodeTextHolderRefPoint");
}

std::unique_ptr<CVWorldNode> CVNodeRegistry::MakeNode(const CVNodeClass& type) {
    std::unique_ptr<CVWorldNode> node = type.m_fnMakeNode();
    node->m_pxClass = &type;
    return node;
}
