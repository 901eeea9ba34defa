#include "Tools/Worlds/WorldSource.h"

#include <set>

#include "Tools/Pack/PackageWriter.h"
#include "Tools/Worlds/SourceTree.h"
#include "Veltra/Overlays/TextureOverlay.h"
#include "Veltra/Records/RecordTokens.h"
#include "Veltra/World/Nodes/Prop.h"
#include "Veltra/World/WorldTemplate.h"

namespace fs = std::filesystem;

namespace {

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

// ---- Models and their movements must be in one of the packages that are there with the world.

void CheckModels(const std::vector<CVNodeTemplate>& nodes, const std::string& file, const std::set<uint32_t>& models) {
    for (const CVNodeTemplate& node : nodes) {
        if (node.m_axChildren) CheckModels(*node.m_axChildren, file, models);
        const auto* picture = dynamic_cast<const CVPictureRecord*>(node.m_pxRecord.Get());
        if (picture && !picture->m_sTexture.empty() && !models.contains(HashOfName(picture->m_sTexture + ".png")))
            FailAt(
                file, 1,
                "no package of this world has the picture \"" + picture->m_sTexture + "\" of \"" + node.m_sName + "\"");
        const auto* record = dynamic_cast<const CVModelRecord*>(node.m_pxRecord.Get());
        if (!record) continue;
        std::vector<std::string> names = {record->m_sAnimData};
        for (const CVModelRecord::Mesh& mesh : record->m_axMeshes) names.push_back(mesh.m_sName);
        for (const std::string& name : names) {
            if (models.contains(HashOfName(name))) continue;
            FailAt(file, 1, "no package of this world has the model \"" + name + "\" of \"" + node.m_sName + "\"");
        }
    }
}

void CheckModels(const WorldFile& world, const std::string& file) {
    fs::path folder = fs::absolute(file).parent_path().parent_path() / "Packages";
    if (!fs::exists(folder)) return;
    const std::string own = fs::path(file).stem();
    std::vector<std::string> packages = {own, "common", "figures", "petparts"};  // the last three are always there
    for (const CVSectorRecord& sector : world.m_axSectors) packages.push_back(own + "_" + sector.m_sName);
    std::set<uint32_t> models = {HashOfName("<nomesh>")};
    for (size_t i = 0; i < packages.size(); ++i) {
        const fs::path package = folder / packages[i], settings = package / "package.yaml";
        if (!fs::exists(package)) continue;
        const YAML::Node all = fs::exists(settings) ? YAML::LoadFile(settings) : YAML::Node();
        if (all["like"]) packages.push_back(all["like"].as<std::string>());
        for (const YAML::Node& other : all["with"]) packages.push_back(other.as<std::string>());
        for (const auto& entry : fs::directory_iterator(package)) {
            if (entry.path().extension() == ".glb") models.insert(HashOfName(entry.path().stem().string()));
            if (entry.path().extension() == ".png") models.insert(HashOfName(entry.path().filename().string()));
        }
    }
    for (const CVSectorRecord& sector : world.m_axSectors) {
        if (sector.m_axNodes) CheckModels(*sector.m_axNodes, file, models);
    }
}

}  // namespace

WorldFile ReadWorld(const std::string& file, const YAML::Node& source) {
    WorldFile world;
    std::vector<NodeMention> mentions;
    ReadRecordSource(file, source, world, mentions);
    if (world.m_axSectors.empty()) FailAt(file, 1, "a world has a sector at least");
    CheckMentions(world, mentions);
    CheckModels(world, file);
    world.m_xSettings.m_iSectorCount = int32_t(world.m_axSectors.size());
    return world;
}

std::vector<uint8_t> WriteWorld(const std::string& file, const YAML::Node& source) {
    WorldFile world = ReadWorld(file, source);
    std::vector<uint8_t> bytes;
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
