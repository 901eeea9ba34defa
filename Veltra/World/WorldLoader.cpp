/*
 * Loads a world as a row of small steps, which Work repeats until its time is up or the world is
 * complete. The sections of the template first become records in m_axSections; then come the
 * passes that build the sectors with their nodes, activate them and resolve them. m_ePhase and
 * m_iNext hold the place between two calls, while the number of the resolve pass is kept in the
 * world. Damage is reported by an exception, which passes through Work to the caller.
 */
#include "Veltra/World/WorldLoader.h"

#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/Timer.h"
#include "Veltra/Records/RecordTokens.h"
#include "Veltra/View/DisplayContext.h"
#include "Veltra/World/NodeRegistry.h"
#include "Veltra/World/Nodes/SpriteBatches.h"
#include "Veltra/World/WorldMode.h"

CVWorldLoader::CVWorldLoader(CVMode_World& world, std::vector<uint8_t> data)
    : m_xWorld(world), m_axData(std::move(data)), m_xStream(m_axData) {}

bool CVWorldLoader::Work(float milliseconds) {
    qkTicks start = qkGetTicks();
    while (Step()) {
        // The clock is read after a step, so one long step can exceed the budget, and a budget of
        // 0 still gets one step done.
        if (qkTicksToMilliseconds(qkGetTicks() - start) >= milliseconds) return false;
    }
    return true;
}

bool CVWorldLoader::Step() {
    switch (m_ePhase) {
        case Phase::BeginTemplate:
            BeginTemplate();
            Begin(Phase::ReadSections);
            break;
        case Phase::ReadSections:
            if (!ReadSection()) Begin(Phase::Build);
            break;
        case Phase::Build:
            if (m_iNext < m_axSections.size()) {
                BuildSection(m_axSections[m_iNext++]);
            } else {
                // The records have all been used by now. All sectors stand before the first one is
                // activated.
                m_axSections.clear();
                Begin(Phase::Activate);
            }
            break;
        case Phase::Activate:
            if (m_iNext < m_xWorld.GetSectors().size()) {
                m_xWorld.ActivateSector(m_iNext++);
            } else {
                Begin(Phase::Resolve);
            }
            break;
        case Phase::Resolve:
            return ResolveStep();
    }
    return true;
}

void CVWorldLoader::Begin(Phase phase) {
    m_ePhase = phase;
    // The phases share this counter, so a new one has to start again at the first section or
    // sector.
    m_iNext = 0;
}

// ---- Reading

void CVWorldLoader::Read(CVMember record) {
    ByteReader::Check(CVReadTokens(m_xStream, record), "unreadable");
}

void CVWorldLoader::BeginTemplate() {
    CVTemplateHeader header;
    Read(header);
    ByteReader::Check(header.m_iVersion == CVTemplateHeader::Version, "another version of the template format");
    if (header.m_iKind == CVTemplateHeader::World) return;
    // A striking colour, for one frame, tells whoever makes worlds that this template holds none.
    if (const Ref<CVDisplayContext>& display = m_xWorld.m_pxDisplayContext) {
        const qColour before = display->GetClearColour();
        display->SetClearColour({0, 255, 128, 127});
        display->SetClearColour(before, CVRampKind::Linear, 1);
    }
    // This check fails on purpose and ends the loading, which is why the colour is set before it.
    ByteReader::Check(false, "not the template of a world");
}

// Handles one section per call. An unknown keyword does nothing by itself, and the next call goes
// on with the token behind it; "end" finishes the phase.
bool CVWorldLoader::ReadSection() {
    std::string keyword = m_xStream.ReadToken();
    if (keyword == "world") ReadWorldHeader();
    if (keyword == "sector") ReadSector();
    if (keyword == "globalclasses") ReadGlobalClasses();
    return keyword != "end";
}

void CVWorldLoader::ReadWorldHeader() {
    ByteReader::Check(!m_bHasWorld, "a second section \"world\"");
    m_bHasWorld = true;
    // Unlike the sectors, the settings go straight into the world, before anything is built.
    Read(m_xWorld.m_xSettings);
}

void CVWorldLoader::ReadSector() {
    auto sector = std::make_unique<CVSectorRecord>();
    Read(*sector);
    m_axSections.push_back({std::move(sector), {}});
}

void CVWorldLoader::ReadGlobalClasses() {
    Section section;
    // The comma reads a record first and then tests it. The list ends at a record that has neither
    // values nor the mark of a missing class; one with a missing class is kept.
    for (ECClassRef record; Read(record), record.m_pxValues || record.m_bMissing;) {
        section.m_axGlobalClasses.push_back(record);
    }
    m_axSections.push_back(std::move(section));
}

// ---- Building

void CVWorldLoader::BuildSection(Section& section) {
    // What Take returns isn't needed here: the call is made for its effect on the world. Sections
    // are built in the order of the template, so classes take effect at their place between the
    // sectors.
    for (const ECClassRef& record : section.m_axGlobalClasses) record.Take(&m_xWorld);
    if (!section.m_pxSector) return;
    CVSector& sector = m_xWorld.AddSector(*section.m_pxSector);
    if (section.m_pxSector->m_axNodes) AddNodes(*section.m_pxSector->m_axNodes, sector, nullptr);
    sector.SortConditionNodes();
    AddSprites(std::move(section.m_pxSector->m_axSpriteBatches), sector);
    // Frees the records of this sector now instead of at the end of the phase.
    section.m_pxSector = nullptr;
}

void CVWorldLoader::AddSprites(std::vector<CVSpriteBatchRecord> batches, CVSector& sector) {
    if (batches.empty()) return;
    std::unique_ptr<CVWorldNode> made =
        CVWorldNodeRegistry::CreateNode(*CVWorldNodeRegistry::Get().FindKeyword("sprite_batches"));
    // The cast to a reference throws if the registry makes another type of node for this keyword.
    auto& node = dynamic_cast<CVWorldNodeSpriteBatches&>(*made);
    node.SetName("SPR");
    node.SetBatches(std::move(batches));
    node.UpdateBounds();
    m_xWorld.m_xNodes.Add(sector.AddNode(std::move(made)));
}

// A node that a world gives no settings, or some that nobody knows, has those that its class expects.
Ref<CECEntityClass> CVWorldLoader::TakeSettings(const CVNodeTemplate& record) const {
    if (Ref<CECEntityClass> settings = record.m_xEntityClass.Take(&m_xWorld)) return settings;
    CECEntityClassRegistry& registry = CECEntityClassRegistry::Get();
    const ECClass* type = registry.FindForNode(record.GetClassName());
    return type ? registry.GetShared(*type, &m_xWorld) : nullptr;
}

void CVWorldLoader::AddNodes(std::vector<CVNodeTemplate>& templates, CVSector& sector, CVWorldNode* parent) {
    for (CVNodeTemplate& record : templates) {
        std::unique_ptr<CVWorldNode> made = CVWorldNodeRegistry::CreateNode(*record.FindClass(), record.m_pxRecord);
        made->SetName(record.m_sName);
        made->SetEntityClass(TakeSettings(record));
        made->SetFlag(CVNodeMissingClass, record.m_xEntityClass.m_bMissing);
        // The parent has to be in the sector before its children, which get a reference to it
        // through the recursion. Name, settings and flag are set earlier, the record is loaded
        // afterwards, when the node already has its place in the tree.
        CVWorldNode& node = sector.AddNode(std::move(made), parent);
        m_xWorld.m_xNodes.Add(node);
        if (record.m_pxRecord) node.Load(*record.m_pxRecord);
        if (record.m_axChildren) AddNodes(*record.m_axChildren, sector, &node);
    }
}

// Takes the next sector through the pass that all are in. False: they have taken the last one.
bool CVWorldLoader::ResolveStep() {
    if (m_iNext < m_xWorld.GetSectors().size()) {
        m_xWorld.ResolveSector(m_xWorld.m_iResolvePass, m_iNext++);
        return true;
    }
    // This step resolves no sector, it only moves on to the next pass. With 3 sectors and 2 passes
    // there are 8 steps: 3 sectors and a change, twice. The last change returns false and so ends
    // Work.
    m_iNext = 0;
    return ++m_xWorld.m_iResolvePass < CVResolvePasses;
}
