// Turns a template into the sectors and nodes of a world, a little in each frame. First it reads everything into
// records, so that a damaged template leaves no half of a world.
#pragma once

#include <memory>
#include <vector>

#include "Veltra/Records/TokenStream.h"
#include "Veltra/World/WorldTemplate.h"

class CVMode_World;
class CVSector;
class CVWorldNode;

class CVWorldLoader {
public:
    // The loader keeps the data, since the package that it comes from may be unloaded meanwhile.
    CVWorldLoader(CVMode_World& world, std::vector<uint8_t> data);

    // Goes on loading for so many milliseconds, but for one step at least. True: the world is complete. A damaged
    // template throws qkDamagedData.
    bool Work(float milliseconds);

    int GetErrorCount() const { return m_xStream.GetErrorCount(); }

private:
    enum class Phase { BeginTemplate, ReadSections, Build, Activate, Resolve };
    struct Section {
        std::unique_ptr<CVSectorRecord> m_pxSector;  // null: the section has classes in its place
        std::vector<ECClassRef> m_axGlobalClasses;   // new values for what all nodes of a class share
    };

    bool Step();  // false: the world is complete
    void Begin(Phase phase);

    void BeginTemplate();
    bool ReadSection();
    void ReadWorldHeader();
    void ReadSector();
    void ReadGlobalClasses();
    void Read(CVMember record);

    void BuildSection(Section& section);
    void AddSprites(std::vector<CVSpriteBatchRecord> batches, CVSector& sector);
    Ref<CECEntityClass> TakeSettings(const CVNodeTemplate& record) const;
    void AddNodes(std::vector<CVNodeTemplate>& templates, CVSector& sector, CVWorldNode* parent);
    bool ResolveStep();

    CVMode_World& m_xWorld;
    const std::vector<uint8_t> m_axData;
    CVTokenStream m_xStream;
    std::vector<Section> m_axSections;
    Phase m_ePhase = Phase::BeginTemplate;
    size_t m_iNext = 0;  // section or sector of the phase
    bool m_bHasWorld = false;
};
