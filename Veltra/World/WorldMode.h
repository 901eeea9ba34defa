// A mode that shows a world: loads it from its template over several frames, runs its nodes, and draws them.
#pragma once

#include <array>
#include <map>

#include "Quessa/Display/VertexBuffer.h"
#include "Veltra/Modes/Mode.h"
#include "Veltra/Records/NodeRef.h"
#include "Veltra/World/NodeIndex.h"
#include "Veltra/World/NodeList.h"
#include "Veltra/World/PortalView.h"
#include "Veltra/World/RenderCallbacks.h"
#include "Veltra/World/RenderList.h"
#include "Veltra/World/Sector.h"
#include "Veltra/World/WorldLighting.h"
#include "Veltra/World/WorldTemplate.h"

class CVCamera;
class CVDataResource;
class CVPackage;
struct CVPackageSlotGroup;
class CVWorldLoader;
class CVWorldNodeCamera;

enum class CVLoadState { NoTemplate, Loading, RunningWithErrors, Failed, Running, WaitingForPackages };

// Nodes are resolved, and unresolved at their end, in so many passes.
constexpr int CVResolvePasses = 3, CVUnresolvePasses = 2;

class CVMode_World : public CVMode, public CVNodeFinder {
public:
    explicit CVMode_World(std::string_view className = "CVMode_World", bool renders = true);
    ~CVMode_World() override;

    // Shows a world in a new mode. The last part of the path is the world's name, the rest the folder of its packages.
    static void Start(std::string path);

    void Activate() override;
    void OnRemoved() override;
    void Update() override;
    void Render() override;
    void OnServicesGained(uint32_t services) override;
    void OnServicesLost(uint32_t services) override;

    // ---- Loading

    // Before the mode goes onto the stack: which world, and the folder of its packages.
    void SetWorldName(std::string_view name, std::string_view folder = "");
    void SetPackagePath(std::string_view folder);

    // Its sectors' packages take turns in slots of that name. Unless this says otherwise it is the world's own.
    void SetSectorPackageName(std::string_view name) { m_sSectorSlotGroup = name; }

    std::string m_sExtraPackage;  // one more that the world needs, and waits for

    const std::string& GetWorldName() const { return m_sWorldName; }
    const std::string& GetPackagePath() const { return m_sPackagePath; }  // with a backslash at its end

    CVLoadState GetLoadState() const { return m_eLoadState; }
    bool IsRunning() const {
        return m_eLoadState == CVLoadState::Running || m_eLoadState == CVLoadState::RunningWithErrors;
    }
    const CVWorldRecord& GetSettings() const { return m_xSettings; }
    Name GetGlobalPackage() const;

    // ---- Finding things by name. Letter case does not count.

    // The first node of that name, or null.
    CVWorldNode* FindNode(Name name) const { return m_xNodes.Find(name); }
    Ref<CVNodeHandle> FindNodeHandle(Name name) const override;

    CVSector* FindSector(Name name) const override;

    const std::vector<Ref<CVSector>>& GetSectors() const { return m_apxSectors; }
    CVSector* GetGlobalSector() const { return m_pxGlobalSector; }  // the one named "World"

    // The nodes whose entity class is exactly this one, in the order in which they came.
    CVNodeList& GetNodesOfClass(const ECInfo& entityClass) { return m_axNodesOfClass[entityClass.m_iType]; }

    // ---- Where it plays now: what becomes current brings its atmosphere. False when it was current already.

    virtual bool SetCurrentSector(CVSector* sector);
    virtual bool SetCurrentRoom(CVWorldNodeRoom* room);
    CVSector* GetCurrentSector() const { return m_pxCurrentSector; }
    CVWorldNodeRoom* GetCurrentRoom() const;

    // ---- Views: up to eight, each with a camera and a part of the screen. While there is none the world is drawn
    // once, from the mode's own camera.

    static constexpr size_t ViewCount = 8;
    CVDisplayContext& GetViewDisplayContext(size_t view);  // also shows the view
    void ShowView(size_t view, bool show);
    void SetViewCamera(CVWorldNodeCamera* node, size_t view);
    uint32_t GetCurrentViewBit() const { return 1u << m_iCurrentView; }

    CVWorldLighting m_xLighting{*this};
    CVRenderCallbacks m_xRenderCallbacks;
    uint32_t GetFrame() const { return m_iFrame; }

    // ---- Vertices that nodes make anew in each frame: who locks them gets an empty buffer, fills it and draws them at
    // once, all or one part after the other.

    static qdVertexBuffer<qdVertex2D>& LockVerts2D();
    static qdVertexBuffer<qdVertex>& LockVerts3D();
    static void DrawVerts2D(size_t count, qdPrimitiveType type);
    static void DrawVerts3D(size_t count, qdPrimitiveType type);

    // ---- Nodes that code creates

    struct NewNode {
        Name m_xEntityClass;
        ClassName m_xNodeClass;          // none: the one that goes with the entity class
        bool m_bOwnEntityClass = false;  // else it is shared with others
        bool m_bResolve = true;          // false: the caller resolves the node himself
        std::string_view m_sName;
        Ref<CVNodeRecord> m_pxRecord;  // of the node's class; null: its defaults
    };
    // Adds a node at the end of the parent's children, or of the sector. The node is not active yet, nor found by its
    // name. Null when there is no such class.
    CVWorldNode* CreateNodeAtRuntime(CVSector& sector, CVWorldNode* parent, const NewNode& description);

    // Runs the work after this frame's updates of the nodes: for changes of nodes that may be in the midst of their
    // update.
    void RunAfterUpdates(std::function<void()> work) { m_afnAfterUpdates.push_back(std::move(work)); }

    // ---- Ways to run it

    bool m_bPaused = false;  // its nodes stand still, but its contexts don't
    bool m_bHears = true;    // sounds are heard from its camera
    bool m_bRooms = false;   // only what can be seen through their portals is drawn, and the camera goes through them

protected:
    // ---- For modes that are more than a world

    virtual Ref<CVSector> CreateSector(std::string_view name, const Ref<CECEntityClass>& entityClass);
    virtual void ActivateSector(size_t index) { m_apxSectors[index]->Activate(); }
    virtual void ResolveSector(int pass, size_t index) { m_apxSectors[index]->ResolveNodes(pass); }
    virtual void StartLoading();  // called when all nodes are there: claims the packages that the world needs
    void WaitForPackages() { m_eLoadState = CVLoadState::WaitingForPackages; }  // wants them back after giving them up
    virtual void OnPackagesLoaded() {}  // called when all claimed packages are loaded
    virtual void OnLoadFailed() {}      // called in each frame of a world that can't be loaded

    // The world is going: its nodes have given up their resources, and then they have taken this unresolve pass.
    virtual void OnCloseBegin() {}
    virtual void OnCloseEnd(int /*pass*/) {}

    // What is drawn in place of the world.
    virtual void RenderLoadingTemplate() {}
    virtual void RenderWaitingForPackages() {}
    virtual void RenderLoadFailed() {}

    virtual void SimulationPass(const std::vector<Ref<CVSector>>& active);
    virtual void DrawRenderList();
    const CVRenderList& GetRenderList() const { return m_xRenderList; }  // of the view that is drawn
    virtual void CameraPassThroughPortal(CVCamera& camera, CVWorldNodePortal& portal, CVWorldNodeRoom& room);

private:
    struct View {
        Ref<CVDisplayContext> m_pxDisplayContext;
        ECNodeRef m_xCamera;
        bool m_bShown = false;
    };

    friend class CVSector;
    friend class CVWorldLoader;
    friend class CVWorldNode;

    std::string GetTemplateName() const { return m_sPackagePath + m_sWorldName + "_vetm"; }
    void ReleaseTemplatePackage();
    void CheckTemplateLoaded();
    void LoadStep();
    void Fail(const std::string& why);
    void AddRenderCallbacks();
    void CheckPackagesLoaded();
    void CloseWorld();
    void DeleteDestroyed();

    CVSector& AddSector(const CVSectorRecord& record);

    Name GetSlotGroup(bool global) const;
    void AddSlotGroups();

    void RunPasses();
    void UpdateNodesPass(const std::vector<Ref<CVSector>>& active);
    void ConditionPass(const std::vector<Ref<CVSector>>& active);
    static void VelocityPass(const std::vector<Ref<CVSector>>& active);
    void RenderViews();
    bool HasViews() const;
    void RenderThrough(const View& view);
    void RenderView();
    void BuildRenderList(const CVCamera* camera);
    void TrackCameraThroughPortals();

    std::string m_sWorldName, m_sPackagePath;
    std::string m_sGlobalSlotGroup, m_sSectorSlotGroup;
    CVLoadState m_eLoadState = CVLoadState::NoTemplate;
    Ref<CVDataResource> m_pxTemplate;
    std::unique_ptr<CVWorldLoader> m_pxLoader;
    CVWorldRecord m_xSettings;
    std::vector<CVPackageSlotGroup*> m_apxSlotGroups;
    const CVPackage* m_pxExtraPackage = nullptr;
    bool m_bHasErrors = false;
    bool m_bRenders;

    std::vector<Ref<CVSector>> m_apxSectors;
    CVSector* m_pxGlobalSector = nullptr;
    CVSector* m_pxCurrentSector = nullptr;
    ECNodeRef m_xCurrentRoom;
    int m_iResolvePass = 0;  // the step of CVResolveStep that the nodes are in
    uint32_t m_iFrame = 0;   // counts the frames in which the world was updated

    CVNodeIndex m_xNodes;
    std::map<int, CVNodeList> m_axNodesOfClass;  // by type of entity class
    std::vector<std::function<void()>> m_afnAfterUpdates;
    std::vector<std::unique_ptr<CVWorldNode>> m_apxDestroyed;  // deleted after the passes

    std::array<View, ViewCount> m_axViews;
    size_t m_iCurrentView = 0;
    CVRenderList m_xRenderList;
    CVPortalWalk m_xPortalWalk;
    std::optional<qmVector> m_xLastEye;  // of the frame before
};
