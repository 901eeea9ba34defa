// The base of every record of a world template.
#pragma once

#include "Veltra/Records/FieldList.h"
#include "Veltra/Records/NodeRef.h"

class CVMode;

struct CVRecord : CVCounted {
    virtual void Fields(CVFieldList&) {}

    // Finds the nodes and sectors that the record names. Null: forgets them.
    void LinkNodes(const CVNodeFinder* world);

    // Requests the resources that the record names. Nodes may share a record, also those of different worlds: its
    // resources belong to the world that asked first, and when that lets go, they come from the next one's packages.
    void AcquireResources(CVMode* owner, Name worldPackage, Name sectorPackage);
    void ReleaseResources(const CVMode* owner);
    void RenewResources();  // after its members were given other values

    CVRecord() = default;
    CVRecord(const CVRecord&) : CVRecord() {}  // a copy is acquired by nobody yet
    CVRecord& operator=(const CVRecord&) { return *this; }

private:
    struct Holder {
        CVMode* m_pxOwner;
        Name m_xWorldPackage, m_xSectorPackage;
        int m_iCount;
    };
    std::vector<Holder> m_axHolders;
};

// How records of a class are made and copied.
struct CVRecordType {
    CVRecord* (*m_fnMake)();
    CVRecord* (*m_fnCopy)(const CVRecord& record);
    void (*m_fnCopyFrom)(CVRecord& to, const CVRecord& from);
};
template <class T>
constexpr CVRecordType CVRecordTypeOf = {
    []() -> CVRecord* { return new T; },
    [](const CVRecord& record) -> CVRecord* { return new T(static_cast<const T&>(record)); },
    [](CVRecord& to, const CVRecord& from) { static_cast<T&>(to) = static_cast<const T&>(from); },
};
