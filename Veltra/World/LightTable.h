// The nearest lights of a world that can reach a node, or all that a camera sees. The display has only a few at a time,
// so they fade in and out over several frames instead of changing at once.
#pragma once

#include <vector>

#include "Quessa/Maths/Vector.h"
#include "Veltra/Records/NodeRef.h"

class CVLightingContext;
class CVMode_World;
class CVWorldNodeAdvanced;
class CVWorldNodeLight;

class CVLightTable {
public:
    static constexpr int FullWeight = 256;

    // The step is how much of its weight a light gains or loses each time.
    explicit CVLightTable(size_t capacity, int step = 10) : m_iCapacity(capacity), m_iStep(step) {}

    // The lights that are chosen next shine fully at once.
    void Reset();

    // Once in each frame: chooses the lights for the node, or without one for the world's current camera. Only lights
    // that share a bit with the mask count.
    void SelectLights(const CVMode_World& world, const CVWorldNodeAdvanced* node, uint32_t lightMask);

    struct Entry {
        ECNodeRef m_xLight;
        int m_iWeight;
    };
    const std::vector<Entry>& GetEntries() const { return m_axEntries; }
    bool HasRoom() const { return m_iCapacity > 0; }
    const qmVector& GetPosition() const { return m_xPosition; }
    float GetRadius() const { return m_fRadius; }

private:
    void Fade(const std::vector<CVWorldNodeLight*>& nearest);

    size_t m_iCapacity;
    int m_iStep;
    bool m_bFresh = true;
    qmVector m_xPosition;  // of what is lit, and its size
    float m_fRadius = 0;
    std::vector<Entry> m_axEntries;
};
