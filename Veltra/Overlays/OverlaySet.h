// Draws the overlays below it in the tree, by priority: on the screen, or on a board that stands in the world.
#pragma once

#include "Veltra/Overlays/Overlay.h"
#include "Veltra/World/NodeAdvanced.h"
#include "Veltra/World/NodeList.h"

// Off hides every overlay, as for a photograph.
inline bool g_bOverlaysEnabled = true;

struct CVOverlaySetRecord : CVAdvancedNodeRecord {
    float m_fWidth = 640, m_fHeight = 480, m_fPivotX = 0.5f, m_fPivotY = 0.5f;
    bool m_bClips = false;
    ECChoice<"screen, in world, facing camera"> m_iDisplayMode;

    void Fields(CVFieldList& list) override {
        CVAdvancedNodeRecord::Fields(list);
        LIST(m_fWidth, m_fHeight, m_fPivotX, m_fPivotY, m_bClips, m_iDisplayMode);
    }
};

class CVWorldNodeOverlaySet : public CVWorldNodeAdvanced {
public:
    using Record = CVOverlaySetRecord;

    enum class Display { Screen, InWorld, FacingCamera };

    CVWorldNodeOverlaySet();

    void Load(CVNodeRecord& record) override;
    void Update() override;
    void CopyTo(CVWorldNode& target) const override;
    bool CullTest(const CVViewVolume& volume, const CVPortalView* view) override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    // Puts the overlay in front of those of the same priority. Overlays call this themselves for the set above them.
    void AddOverlay(CVWorldNodeOverlay& overlay, CVWorldNodeOverlay* above);
    void RemoveOverlay(CVWorldNodeOverlay& overlay);

    // An overlay that holds all others: who moves, fades or scales it does so with the whole set.
    CVWorldNodeOverlay& GetContainer() { return m_xContainer; }

    Display GetDisplay() const { return m_eDisplay; }

private:
    friend class CVWorldNodeOverlay;

    void PlaceContainer();  // where the set stands on the screen, in full colour
    void SetBounds();
    void SortOverlays();
    qmMatrix GetBaseMatrix() const;

    CVWorldNodeOverlay m_xContainer;
    Display m_eDisplay = Display::Screen;
    CVNodeList m_axOverlays;
    bool m_bSorted = true;
    uint32_t m_iDrawing = 0;
};
