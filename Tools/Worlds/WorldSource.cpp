#include "Tools/Worlds/WorldSource.h"

#include <set>

#include "Tools/Pack/PackageWriter.h"
#include "Tools/Worlds/SourceTree.h"
#include "Veltra/Records/RecordTokens.h"
#include "Veltra/World/WorldTemplate.h"

namespace {

struct WorldFile {
    int32_t m_iHeapSize = 0;
    CVWorldRecord m_xSettings;
    std::vector<std::string> m_asPackages;
    std::vector<ECClassRef> m_axSharedClasses;
    std::vector<CVSectorRecord> m_axSectors;

    void Fields(CVFieldList& list) {
        LIST(m_iHeapSize);
        m_xSettings.Fields(list);
        LIST(m_asPackages, m_axSharedClasses, m_axSectors);
    }
};

void CollectNames(const std::vector<CVNodeTemplate>& nodes, std::set<uint32_t>& names) {
    for (const CVNodeTemplate& node : nodes) {
        names.insert(HashOfName(node.m_sName));
        if (node.m_axChildren) CollectNames(*node.m_axChildren, names);
    }
}

void CheckMentions(const WorldFile& world, const std::vector<NodeMention>& mentions) {
    std::set<uint32_t> names = {0};  // "" mentions nothing
    for (const CVSectorRecord& sector : world.m_axSectors) {
        names.insert(HashOfName(sector.m_sName));
        if (sector.m_axNodes) CollectNames(*sector.m_axNodes, names);
    }
    for (const NodeMention& mention : mentions) {
        if (names.contains(HashOfName(mention.m_sName))) continue;
        FailAt(mention.m_sFile, mention.m_iLine, "no node or sector is called \"" + mention.m_sName + "\"");
    }
}

}  // namespace

std::vector<uint8_t> WriteWorld(const std::string& file, const YAML::Node& source) {
    WorldFile world;
    std::vector<NodeMention> mentions;
    std::set<std::string> names;
    ReadRecordSource(file, source, world, mentions, &names);
    if (world.m_axSectors.empty()) FailAt(file, 1, "a world has a sector at least");
    CheckMentions(world, mentions);
    world.m_xSettings.m_iSectorCount = int32_t(world.m_axSectors.size());

    std::vector<uint8_t> bytes;
    auto write = [&](CVMember record) { CVWriteTokens(bytes, CVTokenForm::Binary, record); };
    CVTemplateHeader header;
    header.m_iHeapSize = world.m_iHeapSize;
    std::string worldSection = "world", packageSection = "packages", nameSection = "names",
                classSection = "globalclasses", sectorSection = "sector", end = "end";
    write(header);
    write(worldSection);
    write(world.m_xSettings);
    if (!world.m_asPackages.empty()) {
        write(packageSection);
        write(world.m_asPackages);
    }
    std::vector<std::string> allNames(names.begin(), names.end());
    write(nameSection);
    write(allNames);
    if (!world.m_axSharedClasses.empty()) {
        ECClassRef none;
        write(classSection);
        for (ECClassRef& record : world.m_axSharedClasses) {
            record.m_eUse = ECClassRef::Use::ChangeShared;
            write(record);
        }
        write(none);
    }
    for (CVSectorRecord& sector : world.m_axSectors) {
        write(sectorSection);
        write(sector);
    }
    write(end);
    return bytes;
}
