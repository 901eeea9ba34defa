#include "Veltra/Records/Record.h"

#include "Veltra/Records/DeepWalk.h"

namespace {

class NodeLinker : public CVDeepWalk {
public:
    explicit NodeLinker(const CVNodeFinder* world) : m_pxWorld(world) {}

protected:
    void Node(ECNodeRef& node) override {
        if (m_pxWorld && !node.m_iName) return;  // what code has put there may have no name
        node.m_pxHandle = m_pxWorld ? m_pxWorld->FindNodeHandle(node.m_iName) : nullptr;
    }
    void Sector(ECSectorRef& sector) override {
        sector.Set(m_pxWorld ? m_pxWorld->FindSector(sector.m_iName) : nullptr);
    }
    // Items without values of their own have those that this world shares.
    void RowValues(const ECRowClass& header, ECRowValues& values) override {
        if (header.m_eUse == ECRowClass::Use::Shared && header.m_pxClass)
            values.m_pxValues = CECEntityClassRegistry::Get().GetShared(*header.m_pxClass, m_pxWorld);
        if (values.m_pxValues) values.m_pxValues->Fields(*this);
    }

private:
    const CVNodeFinder* m_pxWorld;
};

}  // namespace

void CVRecord::LinkNodes(const CVNodeFinder* world) {
    NodeLinker linker(world);
    Fields(linker);
}
