/*
 * Walks the members of a record one by one and breaks compound ones down to a few basic kinds,
 * which a walk overrides. The basic calls take references, so the same code serves reading and
 * writing: the value goes in, and whatever the walk leaves there is stored back.
 */
#include "Veltra/Records/FieldList.h"

#include "Veltra/Records/ConditionTree.h"
#include "Veltra/Records/NodeRef.h"
#include "Veltra/Records/ResourceRef.h"

void CVFieldList::operator()(const char* names, std::initializer_list<CVMember> members) {
    size_t place = 0;
    for (const CVMember& member : members) {
        m_sNames = names, m_iMember = place++;  // walks of what the member holds change them
        member.m_fnWalk(*this, member.m_pxMember);
    }
}

std::string_view CVFieldList::GetMemberName() const {
    std::string_view names = m_sNames;
    // In "m_fForce, m_pxController" member 1 is found by dropping 8 letters, the comma and the
    // blank. The preprocessor makes one blank of any space or line break between the names, but
    // adds none, so a LIST needs one after each comma.
    for (size_t i = 0; i < m_iMember; ++i) names.remove_prefix(names.find(',') + 2);  // and the blank after it
    return names.substr(0, names.find(','));
}

static uint32_t ReverseBits(uint32_t word) {
    uint32_t reversed = 0;
    for (int bit = 0; bit < 32; ++bit) reversed |= (word >> bit & 1) << (31 - bit);
    return reversed;
}

void CVFieldList::BitSet(ECBitSet& set) {
    // Bit 0 is walked as bit 31. Reversing a second time gives the old bits back if the walk
    // changed nothing.
    uint32_t written = ReverseBits(set.m_iBits);
    Hash(written);
    set.m_iBits = ReverseBits(written);
}

void CVFieldList::TextKey(ECTextRef& text) {
    AnyName(text.m_iTable);
    AnyName(text.m_iKey);
}

void CVFieldList::Node(ECNodeRef& node) {
    AnyName(node.m_iName);
}

void CVFieldList::Sector(ECSectorRef& sector) {
    AnyName(sector.m_iName);
}

void CVFieldList::Resource(ECResourceRef& resource) {
    auto source = int32_t(resource.m_eSource);
    AnyName(resource.m_iName);
    Int(source);
    resource.m_eSource = CVResourceSource(source);
}

void CVFieldList::Time(CVActionTime& time) {
    time.m_bFrames = Switch(time.m_bFrames);
    Int(time.m_iTime);
}

void CVFieldList::Conditions(CVConditionTree& tree) {
    Enter();
    tree.Fields(*this);
    Leave();
}

bool CVFieldList::Present(bool present) {
    int32_t number = present;
    Int(number);
    return number != 0;
}

bool CVFieldList::Switch(bool on) {
    int32_t number = on;
    Int(number);
    // Only the lowest bit counts, so a 2 is off here, while Present takes it as there.
    return number & 1;
}

void CVFieldList::Field(qColour& colour) {
    Kind(CVKind::Colour);
    Enter();
    for (uint8_t* part : {&colour.r, &colour.g, &colour.b, &colour.a}) Part(*part);
    Leave();
}

void CVFieldList::Field(qmVector& vector) {
    Kind(CVKind::Vector);
    Enter();
    for (float* part : {&vector.x, &vector.y, &vector.z}) Float(*part);
    // It is not walked, so it is set here and keeps no older value.
    vector.w = 1;
    Leave();
}
