// References to the nodes and sectors of a world: by name in the template, to the thing itself once they are linked.
#pragma once

#include "Veltra/Core/Ref.h"
#include "Veltra/Records/Members.h"

class CVSector;
class CVWorldNode;

// Each node has one, which outlives it: whoever refers to the node finds null here once it is gone.
struct CVNodeHandle : CVCounted {
    CVWorldNode* m_pxNode = nullptr;
};

struct ECNodeRef {
    Name m_iName;
    Ref<CVNodeHandle> m_pxHandle;

    CVWorldNode* Get() const { return m_pxHandle ? m_pxHandle->m_pxNode : nullptr; }
    CVWorldNode* operator->() const { return Get(); }
    explicit operator bool() const { return Get(); }

    // Templates name any node anywhere: null when it is none of the class.
    template <class T>
    T* As() const {
        return dynamic_cast<T*>(Get());
    }
};

struct CVSectorHandle : CVCounted {
    CVSector* m_pxSector = nullptr;
};

struct ECSectorRef {
    Name m_iName;
    Ref<CVSectorHandle> m_pxHandle;

    CVSector* Get() const { return m_pxHandle ? m_pxHandle->m_pxSector : nullptr; }
    CVSector* operator->() const { return Get(); }
    explicit operator bool() const { return Get(); }
    void Set(CVSector* sector);  // or to none
};

// What a world answers while it links its records.
class CVNodeFinder {
public:
    virtual Ref<CVNodeHandle> FindNodeHandle(Name name) const = 0;
    virtual CVSector* FindSector(Name name) const = 0;

protected:
    ~CVNodeFinder() = default;
};
