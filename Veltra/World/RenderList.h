// What a view shows of a world, in the order in which it is drawn.
#pragma once

#include <vector>

#include "Quessa/Maths/Vector.h"
#include "Veltra/View/ViewVolume.h"

class CVWorldNodeAdvanced;
enum CVPass : uint8_t;
struct CVPortalView;

struct CVRenderEntry {
    int m_iPriority;
    float m_fKey;  // within a priority
    CVWorldNodeAdvanced* m_pxNode;
    CVPass m_ePass;
    const CVPortalView* m_pxView;  // null: it is not seen through a portal
};

class CVRenderList {
public:
    void Begin(const CVViewVolume& volume, const qmVector& eye) {
        m_xVolume = volume;
        m_xEye = eye;
        m_axEntries.clear();
    }

    const CVViewVolume& GetVolume() const { return m_xVolume; }

    // An entry for each pass in which the node draws, if the view shows it. A node may be seen in several views.
    void Add(CVWorldNodeAdvanced& node, const CVPortalView* view = nullptr);

    void Sort();
    const std::vector<CVRenderEntry>& GetEntries() const { return m_axEntries; }

private:
    CVViewVolume m_xVolume;
    qmVector m_xEye;
    std::vector<CVRenderEntry> m_axEntries;
};
