#include "Tools/Pack/Sources.h"

#include <algorithm>
#include <locale>
#include <stdexcept>

#include "Console/Png.h"
#include "Tools/Pack/Settings.h"
#include "Tools/Pack/SoundSources.h"
#include "Tools/Pack/StringTableWriter.h"
#include "Tools/Pack/TextureWriter.h"

namespace fs = std::filesystem;

static std::vector<uint8_t> ReadPicture(const fs::path& path, Settings& settings) {
    auto picture = Console::ReadPng(path);
    if (!picture) throw std::runtime_error("not a PNG picture");
    return WriteTexture(*picture, ReadTextureSettings(settings));
}

static std::u16string WideText(std::string_view text) {
    std::u16string wide(text.size(), u' ');
    auto& converter = std::use_facet<std::codecvt<char16_t, char8_t, std::mbstate_t>>(std::locale::classic());
    auto* begin = reinterpret_cast<const char8_t*>(text.data());
    const char8_t* read = nullptr;
    char16_t* written = nullptr;
    std::mbstate_t state{};
    auto result =
        converter.in(state, begin, begin + text.size(), read, wide.data(), wide.data() + wide.size(), written);
    if (result != std::codecvt_base::ok) throw std::runtime_error("not UTF-8: " + std::string(text));
    wide.resize(size_t(written - wide.data()));
    return wide;
}

static std::vector<uint8_t> ReadTexts(const fs::path& path, Settings&) {
    std::vector<PackedText> texts;
    for (const auto& text : YAML::LoadFile(path)) {
        texts.push_back({HashOfName(text.first.as<std::string>()), WideText(text.second.as<std::string>())});
    }
    return WriteStringTable(texts);
}

struct SourceKind {
    std::string_view m_sEnding;
    qkResourceKind m_eKind;
    std::vector<uint8_t> (*m_pfnRead)(const fs::path&, Settings&);
    std::string_view m_sKept = "";  // the part of the ending that belongs to the entry's name
};
static constexpr SourceKind s_axKinds[] = {
    {".png", qkResourceKind::Texture, ReadPicture},
    {".text.yaml", qkResourceKind::StringTable, ReadTexts},
    {".stream.wav", qkResourceKind::AudioStream, ReadStreamSource, ".wav"},
    {".wav", qkResourceKind::Sample, ReadSampleSource, ".wav"},
    {".bank.yaml", qkResourceKind::SoundBank, ReadSoundBankSource},
    {".lips.yaml", qkResourceKind::LipSync, ReadLipSyncSource, ".wav"},
};

static PackedEntry ReadSource(const fs::path& path, const YAML::Node& settingsOfFile) {
    std::string name = path.filename();
    auto kind = std::ranges::find_if(s_axKinds, [&](const SourceKind& k) { return name.ends_with(k.m_sEnding); });
    if (kind == std::end(s_axKinds)) throw std::runtime_error("no kind of file that belongs on the disc");
    name.replace(name.size() - kind->m_sEnding.size(), kind->m_sEnding.size(), kind->m_sKept);
    Settings settings(settingsOfFile);
    PackedEntry entry{HashOfName(name), kind->m_eKind, kind->m_pfnRead(path, settings)};
    settings.CheckAllKnown();
    return entry;
}

std::vector<PackedEntry> ReadPackageFolder(const fs::path& folder) {
    fs::path settingsFile = folder / "package.yaml";
    YAML::Node settings = fs::exists(settingsFile) ? YAML::LoadFile(settingsFile) : YAML::Node();
    std::vector<PackedEntry> entries;
    for (const fs::directory_entry& file : fs::directory_iterator(folder)) {
        if (file.path() == settingsFile) continue;
        try {
            entries.push_back(ReadSource(file.path(), settings[file.path().filename().string()]));
        } catch (const std::exception& error) {
            throw std::runtime_error(file.path().string() + ": " + error.what());
        }
    }
    return entries;
}
