#include "Tools/Worlds/DiscNames.h"

#include <fstream>
#include <map>
#include <set>

#include "Tools/Pack/PackageWriter.h"
#include "Tools/Pack/TextSource.h"
#include "Tools/Worlds/SourceTree.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/Overlays/TextureOverlay.h"
#include "Veltra/World/Nodes/Prop.h"

namespace fs = std::filesystem;

namespace {

class DiscNames {
public:
    DiscNames(const std::string& file, const fs::path& folder) : m_sFile(file), m_xFolder(folder) {}

    void ListModelsAndPictures(const WorldFile& world);
    void ListTextsAndSounds();
    void Check(const std::vector<CVNodeTemplate>& nodes) const;
    void Check(const Mention& mention) const;

private:
    void CheckMovement(const Mention& movement) const;

    const std::string& m_sFile;
    const fs::path& m_xFolder;
    std::map<uint32_t, fs::path> m_axFiles = {{HashOfName("<nomesh>"), {}}};
    std::set<uint32_t> m_aiTextsAndSounds = {0};
};

// These must be in one of the packages that are there with the world.
void DiscNames::ListModelsAndPictures(const WorldFile& world) {
    const std::string own = fs::path(m_sFile).stem();
    std::vector<std::string> packages = {own, "common", "figures", "petparts"};  // the last three are always there
    for (const CVSectorRecord& sector : world.m_axSectors) packages.push_back(own + "_" + sector.m_sName);
    for (size_t i = 0; i < packages.size(); ++i) {
        const fs::path package = m_xFolder / packages[i], settings = package / "package.yaml";
        if (!fs::exists(package)) continue;
        const YAML::Node all = fs::exists(settings) ? YAML::LoadFile(settings) : YAML::Node();
        if (all["like"]) packages.push_back(all["like"].as<std::string>());
        for (const YAML::Node& other : all["with"]) packages.push_back(other.as<std::string>());
        for (const auto& entry : fs::directory_iterator(package)) {
            const fs::path& path = entry.path();
            if (path.extension() == ".glb") m_axFiles.emplace(HashOfName(path.stem().string()), path);
            if (path.extension() == ".png") m_axFiles.emplace(HashOfName(path.filename().string()), path);
        }
    }
}

// These may be in any package, for some come and go.
void DiscNames::ListTextsAndSounds() {
    auto add = [this](const std::string& name) { m_aiTextsAndSounds.insert(HashOfName(name)); };
    for (const auto& entry : fs::recursive_directory_iterator(m_xFolder)) {
        const fs::path& path = entry.path();
        const std::string name = path.filename();
        const bool isEnglish = name.find(".uk") != std::string::npos;
        if (path.extension() == ".wav") add(path.stem().stem().string() + ".wav");  // also "song.stream.wav"
        if (!name.ends_with(".bank.yaml") && !(isEnglish && name.ends_with(TextEnding))) continue;
        for (const auto& item : YAML::LoadFile(path)) add(item.first.as<std::string>());
    }
}

void DiscNames::Check(const std::vector<CVNodeTemplate>& nodes) const {
    for (const CVNodeTemplate& node : nodes) {
        if (node.m_axChildren) Check(*node.m_axChildren);
        auto check = [&](const char* kind, const std::string& name, const auto& names, const std::string& ending = "") {
            if (name.empty() || names.contains(HashOfName(name + ending))) return;
            FailAt(m_sFile, 1,
                   std::string("no package of this world has the ") + kind + " \"" + name + "\" of \"" + node.m_sName +
                       "\"");
        };
        const CVNodeRecord* record = node.m_pxRecord.Get();
        if (const auto* picture = dynamic_cast<const CVPictureRecord*>(record))
            check("picture", picture->m_sTexture, m_axFiles, ".png");
        if (const auto* words = dynamic_cast<const CVStringOverlayRecord*>(record))
            check("text", words->m_sKey, m_aiTextsAndSounds);
        const auto* model = dynamic_cast<const CVModelRecord*>(record);
        if (!model) continue;
        check("model", model->m_sAnimData, m_axFiles);
        for (const CVModelRecord::Mesh& mesh : model->m_axMeshes) check("model", mesh.m_sName, m_axFiles);
    }
}

void DiscNames::Check(const Mention& mention) const {
    if (mention.m_eKind == Mention::Movement) return CheckMovement(mention);
    const bool isOfModel = mention.m_sName.starts_with("seg_") || mention.m_sName.starts_with("j_");
    if (mention.m_eKind != Mention::InFile || isOfModel) return;
    if (m_aiTextsAndSounds.contains(HashOfName(mention.m_sName))) return;
    FailAt(mention.m_sFile, mention.m_iLine, "no text and no sound is called \"" + mention.m_sName + "\"");
}

// The game also takes those whose names go on with a number.
void DiscNames::CheckMovement(const Mention& movement) const {
    const auto model = m_axFiles.find(HashOfName(movement.m_sModel));
    if (model == m_axFiles.end()) return;
    std::ifstream stream(model->second, std::ios::binary);
    const std::string description{std::istreambuf_iterator(stream), {}};
    if (description.find('"' + movement.m_sName) != std::string::npos) return;
    FailAt(movement.m_sFile, movement.m_iLine,
           "\"" + movement.m_sModel + "\" has no movement \"" + movement.m_sName + "\"");
}

}  // namespace

void CheckDiscNames(const WorldFile& world, const std::string& file, const std::vector<Mention>& mentions) {
    const fs::path folder = fs::absolute(file).parent_path().parent_path() / "Packages";
    if (!fs::exists(folder)) return;
    DiscNames disc(file, folder);
    disc.ListModelsAndPictures(world);
    disc.ListTextsAndSounds();
    for (const CVSectorRecord& sector : world.m_axSectors) {
        if (sector.m_axNodes) disc.Check(*sector.m_axNodes);
    }
    for (const Mention& mention : mentions) disc.Check(mention);
}
