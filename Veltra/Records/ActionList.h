// The steps that a node, a room or an entity class takes one after another, or all at once.
#pragma once

#include "Veltra/Records/ScriptTables.h"

class CVActionList {
public:
    CVActionList() = default;
    CVActionList(CVActionList&&) = default;
    CVActionList(const CVActionList& other);  // the copy has steps of its own
    CVActionList& operator=(CVActionList other) {
        m_apxEntries.swap(other.m_apxEntries);
        return *this;
    }

    // Once in each frame: takes the steps that are due. A blocking step holds up those behind it until it is done. True
    // when nothing is left to do.
    bool Run();

    // From the beginning again.
    void ResetTimers();

    // Every step once, now, whatever its timing says.
    void ExecuteAll() const;

    // Finds the nodes that the steps name, as CVRecord::LinkNodes does.
    void LinkNodes(const CVNodeFinder* world) const;
    void AcquireResources(CVMode* owner, Name worldPackage, Name sectorPackage) const;
    void ReleaseResources(const CVMode* owner) const;

    std::vector<Ref<CVActionListEntry>> m_apxEntries;
};
