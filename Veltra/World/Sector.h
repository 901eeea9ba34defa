// A part of a world with nodes of its own, an atmosphere, and a package that can come and go while the world runs.
#pragma once

#include <array>
#include <deque>
#include <optional>

#include "Veltra/Resources/Resource.h"
#include "Veltra/World/NodeAdvanced.h"
#include "Veltra/World/NodeList.h"
#include "Veltra/World/SectorSettings.h"

class CVPackage;
class CVRenderList;
struct CVSectorRecord;
struct qcRayResult;

class CVSector : public CVResource, public CVSectorSettings {
public:
    CVSector(CVMode_World& world, std::string_view name, const Ref<CECEntityClass>& entityClass);
    ~CVSector() override;

    const std::string& GetName() const { return m_sName; }
    CVMode_World& GetWorld() const { return m_xWorld; }
    CECEntityClass* GetEntityClass() const { return m_pxEntityClass.Get(); }

    const Ref<CVSectorHandle>& GetHandle() const { return m_pxHandle; }  // finds null here once it is gone

    // ---- Nodes

    const std::vector<std::unique_ptr<CVWorldNode>>& GetNodes() const { return m_apxNodes; }  // the top ones
    CVWorldNode* FindNode(Name name) const;

    // Adds a node below the parent or at the top: at the end, or right behind the previous one.
    CVWorldNode& AddNode(std::unique_ptr<CVWorldNode> node, CVWorldNode* parent = nullptr,
                         const CVWorldNode* previous = nullptr);

    // Calls "visit" for all nodes of a type, wherever they stand in the tree. Nodes may come and go meanwhile.
    template <class Visit>
    void ForEach(CVNodeType type, Visit visit) {
        m_axNodesOfType[size_t(type)].ForEach(visit);
    }
    // Calls it for the nodes of all types that can be drawn and moved.
    template <class Visit>
    void ForEachAdvanced(Visit visit) {
        for (size_t type = 0; type < CVAdvancedTypeCount; ++type) {
            m_axNodesOfType[type].ForEach([&](CVWorldNode& node) { visit(static_cast<CVWorldNodeAdvanced&>(node)); });
        }
    }

    // All nodes, parents before their children.
    std::vector<CVWorldNode*> ListNodes() const;

    // From now on conditions of a higher priority are checked first. Not during their pass.
    void SortConditionNodes();

    // ---- Its life

    void Configure(const CVSectorRecord& record);
    void CopyTo(CVSector& target) const;  // its settings, not its nodes
    void Activate();
    void ResolveNodes(int pass);
    void OnWorldLoaded();
    void Deactivate();
    void UnresolveNodes(int pass);

    // ---- The passes of a frame

    void UpdateNodes();
    void EvaluateConditions(int pass);
    void ApplyVelocities();
    void UpdateSimulation();

    using RayFilter = std::function<bool(const qcRayResult& hit)>;

    // The nearest body that the line meets, and where; or nothing. "accepts" says which ones count. A sector without a
    // simulation asks the global one, in which its things are then.
    std::optional<qcRayResult> RayCast(const qmVector& start, const qmVector& delta,
                                       const CVWorldNode* ignored = nullptr, const RayFilter& accepts = nullptr);

    // Adds what the camera sees of the sector. The second one is for worlds with rooms, and asks each of their views.
    void FillRenderList(CVRenderList& list);
    void FillRenderListWithPortalViews(CVRenderList& list, const std::deque<CVPortalView>& views);

    // ---- Its package

    // In a world whose sectors have no packages of their own each one counts as loaded.
    bool IsLoaded() const;
    void SetStreamedIn(bool on);
    void RequestPackage();

    // On: the sector stays streamed in, whichever room is current.
    void SetAlwaysStreamed(bool on);

    void BuildPackageName();
    Name GetOwnPackage() const { return m_sPackageName; }
    CVPackage* m_pxPackage = nullptr;  // null while the package isn't claimed

    // ---- What it is like, beside its settings

    ECNodeRef m_xLightMatrix;
    qmVector m_xBoundsMinimum, m_xBoundsMaximum;
    uint32_t m_iSimulatedFrame = 0;  // the last one in which its nodes were moved

    bool m_bDrawn = true;  // whether the last drawing showed the sector: it may be hidden behind portals
    bool IsSeen() const { return m_bShown && m_bDrawn; }

protected:
    bool Load(const qkPackage& package) override;
    void Unload() override;

private:
    friend class CVWorldNode;

    bool IsUpdated(const CVWorldNode& node) const;
    template <class Add>
    void ForEachDrawn(Add add);
    void AddThroughPortals(CVRenderList& list, CVWorldNodeAdvanced& node, const std::deque<CVPortalView>& views) const;
    void ReleasePackage();
    Name GetSlotGroup() const;
    void TellLoaded();
    void LinkNode(CVWorldNode& node);
    void UnlinkNode(CVWorldNode& node);

    CVMode_World& m_xWorld;
    Ref<CVSectorHandle> m_pxHandle = new CVSectorHandle;
    std::string m_sName, m_sPackageName;
    Ref<CECEntityClass> m_pxEntityClass;
    std::array<CVNodeList, CVNodeTypeCount> m_axNodesOfType;
    std::vector<std::unique_ptr<CVWorldNode>> m_apxNodes;
};
