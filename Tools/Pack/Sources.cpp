/*
 * Turns a folder into the entries of a package. ReadPackageFolder lists the files, finds the
 * settings of each and passes both to ReadSource, which picks a reader by the ending of the name
 * and, for many kinds, tries the result with the game's own loader. Settings may come from this
 * package or from the one where a linked file really lies. Failures travel as exceptions, and
 * NameErrors puts the path in front, so the readers needn't mention it. Names are compared by
 * their hashes, first within the folder and then against the packages that "with" brings in.
 */
#include "Tools/Pack/Sources.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <map>
#include <stdexcept>

#include "Console/Font.h"
#include "Console/Png.h"
#include "Quessa/Display/LightMatrix.h"
#include "Quessa/Display/Text/Font.h"
#include "Quessa/Kernel/StringTable.h"
#include "Quessa/Physics/SystemData.h"
#include "Quessa/Sound/LipSync.h"
#include "Quessa/Sound/SoundBank.h"
#include "Tools/Pack/ActorWriter.h"
#include "Tools/Pack/BodiesSource.h"
#include "Tools/Pack/FontWriter.h"
#include "Tools/Pack/GltfActor.h"
#include "Tools/Pack/GltfCollision.h"
#include "Tools/Pack/LightMatrixWriter.h"
#include "Tools/Pack/Season.h"
#include "Tools/Pack/SetGridWriter.h"
#include "Tools/Pack/Settings.h"
#include "Tools/Pack/SoundSources.h"
#include "Tools/Pack/SubtitleWriter.h"
#include "Tools/Pack/TextSource.h"
#include "Tools/Pack/TextureWriter.h"

namespace fs = std::filesystem;

static Console::Picture ReadPng(const fs::path& path) {
    auto picture = Console::ReadPng(path);
    if (!picture) throw std::runtime_error("not a PNG picture");
    return std::move(*picture);
}

static std::vector<uint8_t> ReadPicture(const fs::path& path, Settings& settings) {
    return WriteTexture(ReadPng(path), ReadTextureSettings(settings));
}

static std::vector<uint8_t> ReadActor(const fs::path& path, Settings& settings) {
    auto imported = ReadGltfActor(path);
    ApplySeason(*imported, settings);
    const qaActorData& actor = imported->m_xActor;
    // Geometry may sit in a skin, in segments or in the mesh of a node; any one of them is enough.
    bool isEmpty = !actor.m_pxSkin && actor.m_axSegments.empty() &&
                   std::ranges::none_of(actor.m_axNodes, [](const qaActorNode& node) { return bool(node.m_pxMesh); });
    if (isEmpty) throw std::runtime_error("an empty model");
    return WriteActor(actor);
}

// Along x, y and z.
static std::vector<uint8_t> ReadSet(const fs::path& path, Settings& settings) {
    // The same numbers go to the cutting and to the writing, which must agree on the grid. Without
    // a setting there are 4 * 1 * 4 = 16 cells.
    auto cells = settings.Get("cells", std::array<int, 3>{4, 1, 4});
    return WriteSetGrid(CutIntoCells(ReadGltfActor(path)->m_xActor, cells), cells);
}

static std::vector<uint8_t> ReadCollision(const fs::path& path, Settings& settings) {
    // Reader and writer both need to know this, so it is asked for once and given to both.
    bool pieces = settings.Get("follows nodes", false);
    return WriteCollisionMesh(ReadGltfCollision(path, pieces), pieces);
}

// A finished package goes in byte for byte; binary mode keeps the bytes from being translated as
// text.
static std::vector<uint8_t> ReadPackage(const fs::path& path, Settings&) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The font file, the size, and the characters beside those of ASCII.
static std::vector<uint8_t> ReadFont(const fs::path& path, Settings&) {
    constexpr int LargestSize = 200;
    Settings font(YAML::LoadFile(path));
    // Goes to RenderFont as it is written, not joined to the folder of the YAML file.
    auto file = font.Get("font", std::string());
    int size = font.Get("size", 0);
    // The substitute and the no-break space are added to each font, whether its file asks for them
    // or not.
    std::u16string characters = WideText(font.Get("characters", std::string())) + qdSubstitute + NoBreakSpace;
    // Stands before the test of the size, so that a misspelt "size" is reported as an unknown key
    // and not as a size of 0.
    font.CheckAllKnown();
    if (size < 1 || size > LargestSize) throw std::runtime_error("a font has a size of 1 to 200 pixels");
    // From space to "~", 95 characters.
    for (char16_t character = ' '; character <= '~'; ++character) characters += character;
    auto page = Console::RenderFont(file, size, characters);
    if (!page) throw std::runtime_error("not a font: " + file);
    return WriteFont(*page);
}

static std::vector<uint8_t> ReadSubtitles(const fs::path& path, Settings&) {
    std::vector<qdSubtitleEvent> subtitles;
    for (const YAML::Node& node : YAML::LoadFile(path)) {
        Settings subtitle(node);
        auto colour = subtitle.Get("colour", std::vector<int>{0, 0, 0, 0});
        // Must come before the four parts are taken, as the indexing below checks nothing.
        if (colour.size() != 4) throw std::runtime_error("a colour has four parts");
        subtitles.push_back({subtitle.Get("at", 0.f) * 1000,
                             subtitle.Get("for", 0.f) * 1000,
                             {uint8_t(colour[0]), uint8_t(colour[1]), uint8_t(colour[2]), uint8_t(colour[3])},
                             subtitle.Get("text", std::string()),
                             subtitle.Get("second", std::string())});
        subtitle.CheckAllKnown();
    }
    return WriteSubtitles(subtitles);
}

static std::vector<uint8_t> ReadLight(const fs::path& path, Settings& settings) {
    return WriteLightMatrix(ReadPng(path), settings.Get("floors", 1));
}

static std::vector<uint8_t> ReadBodies(const fs::path& path, Settings&) {
    return ReadBodiesSource(path);
}

struct SourceKind {
    std::string_view m_sEnding;
    qkResourceKind m_eKind;
    std::vector<uint8_t> (*m_pfnRead)(const fs::path&, Settings&);
    qkResourceLoader m_pfnLoad;     // the game's own, as the last check; null: it needs a running console
    std::string_view m_sKept = "";  // the part of the ending that belongs to the entry's name
};
// The first ending that fits wins, so a longer one must stand before the shorter one that it ends
// with: ".set.glb" before ".glb", ".light.png" before ".png", ".stream.wav" before ".wav".
// Otherwise park.set.glb would become an actor "park.set".
static constexpr SourceKind s_axKinds[] = {
    {".splash.png", qkResourceKind::Splash, ReadPicture, qdLoadTexture},
    {".set.glb", qkResourceKind::Set, ReadSet, qaLoadSetGrid},
    {".collision.glb", qkResourceKind::CollisionMesh, ReadCollision, qcLoadCollisionMesh},
    {".glb", qkResourceKind::Actor, ReadActor, qaLoadActorResource},
    {".light.png", qkResourceKind::LightMatrix, ReadLight, qdLoadLightMatrix},
    {".png", qkResourceKind::Texture, ReadPicture, qdLoadTexture},
    {".font.yaml", qkResourceKind::Font, ReadFont, qdLoadFont},
    {".text.yaml", qkResourceKind::StringTable, ReadTextSource, qkLoadStringTable},
    {".subtitles.yaml", qkResourceKind::Subtitles, ReadSubtitles, qdLoadSubtitles},
    {".stream.wav", qkResourceKind::AudioStream, ReadStreamSource, nullptr, ".wav"},
    {".wav", qkResourceKind::Sample, ReadSampleSource, nullptr, ".wav"},
    {".bank.yaml", qkResourceKind::SoundBank, ReadSoundBankSource, qsLoadSoundBank},
    {".bodies.yaml", qkResourceKind::SimulationData, ReadBodies, qcLoadSimulationData},
    {".lips.yaml", qkResourceKind::LipSync, ReadLipSyncSource, qsLoadLipSync, ".wav"},
    {".gcp", qkResourceKind::Any, ReadPackage, nullptr, ".gcp"},
};

static PackedEntry ReadSource(const fs::path& path, std::string name, const YAML::Node& settingsOfFile) {
    auto kind = std::ranges::find_if(s_axKinds, [&](const SourceKind& k) { return name.ends_with(k.m_sEnding); });
    if (kind == std::end(s_axKinds)) throw std::runtime_error("no kind of file that belongs on the disc");
    // Swaps the ending for the part that is kept: "song.stream.wav" becomes "song.wav", "bell.wav"
    // stays as it is, and "girl.glb" becomes "girl".
    name.replace(name.size() - kind->m_sEnding.size(), kind->m_sEnding.size(), kind->m_sKept);
    Settings settings(settingsOfFile);
    PackedEntry entry{HashOfName(name), kind->m_eKind, kind->m_pfnRead(path, settings)};
    // Only after the reader has run, because the reader is what asks for the settings.
    settings.CheckAllKnown();
    // Reads the finished bytes back, so a writer and a loader that disagree show up while packing
    // and not in the game.
    if (kind->m_pfnLoad && !kind->m_pfnLoad(ByteReader(entry.m_axData), {})) {
        throw std::runtime_error("the game cannot read what became of it");
    }
    return entry;
}

// The "*" of a pattern stands for anything without a dot.
static bool Fits(const std::string& pattern, const std::string& name) {
    // "tree_*.glb" fits "tree_oak.glb": the star is at 5 and the first dot at 8, "tree_" is the
    // same in both, and so is the ".glb" after them. It doesn't fit "tree_oak.set.glb", where
    // ".set.glb" is left. The star may stand for nothing, as in "tree_.glb", and also for a
    // folder: "*.png" fits "ui\icon.png".
    size_t star = pattern.find('*'), dot = name.find('.');
    return star != pattern.npos && star <= dot && name.substr(0, star) == pattern.substr(0, star) &&
           name.substr(dot) == pattern.substr(star + 1);
}

// Without a file the settings are empty and the defaults hold.
static YAML::Node ReadPackageSettings(const fs::path& file) {
    if (!fs::exists(file)) return {};
    YAML::Node settings = YAML::LoadFile(file);
    for (const auto& entry : settings) {
        std::string name = entry.first.as<std::string>(), place = name;
        // Keys are written with "\" like the names of entries, but the file system wants "/".
        std::ranges::replace(place, '\\', '/');
        // Catches misspelt names, whose settings would otherwise go to no file. Exact names are
        // looked for in this folder only, so files that come through "like" are reached with a
        // pattern.
        if (name == "like" || name == "with" || name.find('*') != name.npos || fs::exists(file.parent_path() / place))
            continue;
        throw std::runtime_error("there is no file " + name);
    }
    return settings;
}

// Those of the package; else those of the package where the file lies, and what its own says of all with such names.
static YAML::Node FindSettings(const YAML::Node& package, const std::string& name, const fs::path& file) {
    // An exact name decides alone: neither patterns nor the package of the source add anything to
    // it.
    if (package[name]) return package[name];
    YAML::Node settings;
    // canonical follows links, so this is the folder where the file really lies and the name that
    // it has there.
    fs::path source = fs::canonical(file), settingsOfSource = source.parent_path() / "package.yaml";
    if (fs::exists(settingsOfSource))
        settings = YAML::Clone(YAML::LoadFile(settingsOfSource)[source.filename().string()]);
    for (const auto& entry : package) {
        if (!Fits(entry.first.as<std::string>(), name)) continue;
        // Overwrites single keys and leaves the others. If the source says {loop: true, loudness:
        // 0.5} and a pattern {loudness: 0.8}, the file gets loop: true and loudness: 0.8. Of
        // several patterns that fit, the last one wins.
        for (const auto& setting : entry.second) settings[setting.first.as<std::string>()] = setting.second;
    }
    return settings;
}

// Runs what reads a file; errors begin with its name.
template <class Read>
static auto NameErrors(const fs::path& file, Read read) {
    // std::out_of_range has to be caught first, since it is a std::exception too and its own text
    // would mean little to whoever wrote the file. A read that returns nothing works as well.
    try {
        return read();
    } catch (const std::out_of_range&) {
        throw std::runtime_error(file.string() + ": it speaks of something that it doesn't have");
    } catch (const std::exception& error) {
        throw std::runtime_error(file.string() + ": " + error.what());
    }
}

// By their names. Several packages may hold the same file: a link keeps the name that it has here.
static std::map<std::string, fs::path> ListPackageFiles(const fs::path& folder) {
    // Sorted by name, so the order of the entries doesn't depend on the order in which the file
    // system lists them.
    std::map<std::string, fs::path> files;
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(folder)) {
        std::string name = file.path().lexically_relative(folder), ownName = file.path().filename();
        // A file like texts.uk+shops.text.yaml is no entry of its own; its texts go into the table
        // texts.uk.
        bool addsToTable = ownName.ends_with(TextEnding) && ownName.find('+') != ownName.npos;  // which reads it
        if (file.is_directory() || name == "package.yaml" || addsToTable) continue;
        std::ranges::replace(name, '/', '\\');
        files[name] = file.path();
    }
    return files;
}

std::vector<PackedEntry> ReadPackageFolder(const fs::path& folder) {
    fs::path settingsFile = folder / "package.yaml";
    YAML::Node settings = NameErrors(settingsFile, [&] { return ReadPackageSettings(settingsFile); });
    std::map<std::string, fs::path> files = ListPackageFiles(folder);
    // merge keeps what is already there, so a file of this folder replaces the one with the same
    // name in the other. Only files are taken over; a "like" or "with" of that package isn't
    // followed.
    if (const YAML::Node& like = settings["like"])
        files.merge(ListPackageFiles(folder.parent_path() / like.as<std::string>()));
    std::vector<PackedEntry> entries;
    std::map<uint32_t, std::string> names;  // of their entries
    for (const auto& [name, file] : files) {
        NameErrors(file, [&] {
            entries.push_back(ReadSource(file, name, FindSettings(settings, name, file)));
            // The kind doesn't count: girl.glb and girl.png both become "girl" and can't be in one
            // package.
            auto [other, isNew] = names.emplace(entries.back().m_iNameHash, name);
            if (!isNew) throw std::runtime_error("it has the same name as " + other->second);
        });
    }
    // These packages are read with their own settings, including their own "like" and "with".
    // Unlike above, a name that is taken is no error: this package's entry stays, and among the
    // others the one listed first.
    for (const YAML::Node& other : settings["with"]) {
        for (PackedEntry& entry : ReadPackageFolder(folder.parent_path() / other.as<std::string>())) {
            if (names.emplace(entry.m_iNameHash, "").second) entries.push_back(std::move(entry));
        }
    }
    return entries;
}
