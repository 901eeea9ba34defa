/*
 * Reads a world from YAML into a WorldFile, checks it, and writes it as a binary template.
 * ReadWorld fills the records and gathers the names they mention on the way; these can be checked
 * only afterwards, since a node may mention one that comes later. WriteWorld writes only what has
 * passed these checks.
 */
#include "Tools/Worlds/WorldSource.h"

#include <set>

#include "Tools/Pack/PackageWriter.h"
#include "Tools/Worlds/DiscNames.h"
#include "Tools/Worlds/SourceTree.h"
#include "Veltra/Records/RecordTokens.h"
#include "Veltra/World/WorldTemplate.h"

namespace {

void CollectNames(const std::vector<CVNodeTemplate>& nodes, std::set<uint32_t>& names) {
    for (const CVNodeTemplate& node : nodes) {
        names.insert(HashOfName(node.m_sName));
        if (node.m_axChildren) CollectNames(*node.m_axChildren, names);
    }
}

void CheckNodes(const WorldFile& world, const std::vector<Mention>& mentions) {
    std::set<uint32_t> names = {0};  // "" mentions nothing
    for (const CVSectorRecord& sector : world.m_axSectors) {
        names.insert(HashOfName(sector.m_sName));
        if (sector.m_axNodes) CollectNames(*sector.m_axNodes, names);
    }
    for (const Mention& mention : mentions) {
        // Names are compared by their hashes. The other kinds of mention are skipped here.
        if (mention.m_eKind != Mention::Node || names.contains(HashOfName(mention.m_sName))) continue;
        FailAt(mention.m_sFile, mention.m_iLine, "no node or sector is called \"" + mention.m_sName + "\"");
    }
}

}  // namespace

WorldFile ReadWorld(const std::string& file, const YAML::Node& source) {
    WorldFile world;
    std::vector<Mention> mentions;
    ReadRecordSource(file, source, world, mentions);
    if (world.m_axSectors.empty()) FailAt(file, 1, "a world has a sector at least");
    CheckNodes(world, mentions);
    CheckDiscNames(world, file, mentions);
    // Counted from the list, so a number written in the source has no effect.
    world.m_xSettings.m_iSectorCount = int32_t(world.m_axSectors.size());
    return world;
}

std::vector<uint8_t> WriteWorld(const std::string& file, const YAML::Node& source) {
    WorldFile world = ReadWorld(file, source);
    std::vector<uint8_t> bytes;
    // The template is a plain sequence, so the order of these calls is its format: header, world,
    // shared classes if there are any, each sector behind its own section name, and the end.
    auto write = [&](CVMember record) { CVWriteTokens(bytes, CVTokenForm::Binary, record); };
    CVTemplateHeader header;
    header.m_iHeapSize = world.m_iHeapSize;
    std::string worldSection = "world", classSection = "globalclasses", sectorSection = "sector", end = "end";
    write(header);
    write(worldSection);
    write(world.m_xSettings);
    if (!world.m_axSharedClasses.empty()) {
        ECClassRef none;
        write(classSection);
        for (ECClassRef& record : world.m_axSharedClasses) {
            // Set for each one, however it was written in the source, because this section exists
            // to change the shared classes.
            record.m_eUse = ECClassRef::Use::ChangeShared;
            write(record);
        }
        // An empty reference closes the list, as no count is written before it.
        write(none);
    }
    for (CVSectorRecord& sector : world.m_axSectors) {
        write(sectorSection);
        write(sector);
    }
    write(end);
    return bytes;
}
