/*
 * Turns sounds that people write by hand, WAV files and YAML descriptions, into the bytes of
 * packed resources. Each public reader fills a plain structure and hands it to its writer in
 * another file. WAVs come in through ReadWave, which throws on a bad one, so the code after it
 * needs no checks of its own. Samples and streams take their settings from the caller, who also
 * checks them for unknown keys; banks and lip-sync carry theirs in their own YAML and check them
 * here. Nested maps each get a Settings of their own, and its CheckAllKnown comes after its last
 * Get.
 */
#include "Tools/Pack/SoundSources.h"

#include <algorithm>

#include "Tools/Pack/LipSyncWriter.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Pack/SampleWriter.h"
#include "Tools/Pack/SoundBankWriter.h"
#include "Tools/Pack/StreamWriter.h"

namespace fs = std::filesystem;

// What it returns has a rate of at least 1000 and at least one sample; ReadSlot relies on that
// when it divides by the rate.
static Console::Wave ReadWave(const fs::path& path) {
    constexpr int LowestRate = 1000;
    auto wave = Console::ReadWav(path);
    if (!wave || wave->m_iRate < LowestRate) throw std::runtime_error("not a WAV sound: " + path.string());
    if (wave->m_aiSamples.empty()) throw std::runtime_error("a sound without a sample: " + path.string());
    return *wave;
}

std::vector<uint8_t> ReadSampleSource(const fs::path& path, Settings& settings) {
    static const Words<PackedSampleFormat> formats = {
        {"adpcm", PackedSampleFormat::Adpcm}, {"pcm16", PackedSampleFormat::Pcm16}, {"pcm8", PackedSampleFormat::Pcm8}};
    static const Words<uint32_t> flags = {{"loop", qsLoop},
                                          {"restart", qsRestart},
                                          {"single", qsSingle},
                                          {"group restart", qsGroupRestart},
                                          {"group single", qsGroupSingle},
                                          {"dry", qsDry}};
    PackedSampleSettings sample;
    sample.m_eFormat = settings.Choose("format", formats, "adpcm");
    // Each word adds its bits, so [loop, dry] gives qsLoop | qsDry, and a word that is listed
    // twice changes nothing.
    for (const auto& flag : settings.Get<std::vector<std::string>>("flags", {}))
        sample.m_iFlags |= FindWord(flags, "flag", flag);
    sample.m_iGroup = settings.Get<uint16_t>("group", 0);
    return WriteSample(ReadWave(path), sample);
}

std::vector<uint8_t> ReadStreamSource(const fs::path& path, Settings& settings) {
    PackedStreamSettings stream;
    stream.m_iTracks = settings.Get("tracks", 1);
    stream.m_bLoops = settings.Get("loop", false);
    stream.m_afMarkers = settings.Get<std::vector<float>>("markers", {});
    // The limit of 1 lets a stream become quieter but not louder, which keeps the scaled samples
    // within 16 bits. The cast cuts towards zero: 1001 at a loudness of 0.5 becomes 500, and -1001
    // becomes -500.
    const float loudness = std::clamp(settings.Get("loudness", 1.0f), 0.0f, 1.0f);
    Console::Wave wave = ReadWave(path);
    for (int16_t& sample : wave.m_aiSamples) sample = int16_t(float(sample) * loudness);
    return WriteAudioStream(wave, stream);
}

// ---- Sound banks

static qsVariation ReadVariation(const std::string& text, float unit) {
    // The sign gives the direction and the rest the range. With a unit of 10, "+1.5" becomes 15
    // and Up; with a unit of 1, "-3" becomes 3 and Down, and "20" becomes 20 and Either.
    auto direction = qsVariation::Direction::Either;
    if (text.starts_with('+')) direction = qsVariation::Direction::Up;
    if (text.starts_with('-')) direction = qsVariation::Direction::Down;
    float range = 0;
    // The comparison counts as 0 or 1, so exactly the sign is skipped when there is one.
    if (!YAML::convert<float>::decode(YAML::Node(text.substr(direction != qsVariation::Direction::Either)), range))
        throw std::runtime_error("\"" + text + "\" is no number");
    // The direction already holds the sign, so the range is kept without one: "+-2" still means 2
    // and Up.
    return {int(std::round(std::abs(range) * unit)), direction};
}

// The quantity is the beginning of the keys: for "volume" it reads "volume curve" and "volume
// wave". Either may be absent, or both may be there.
static qsModulator ReadModulator(Settings& slot, const std::string& quantity) {
    static const Words<qsModulator::Shape> shapes = {{"sine", qsModulator::Shape::Sine},
                                                     {"square", qsModulator::Shape::Square},
                                                     {"saw", qsModulator::Shape::Saw},
                                                     {"triangle", qsModulator::Shape::Triangle}};
    qsModulator modulator;
    // A point needs two numbers. With fewer, at() throws std::out_of_range, which NameErrors in
    // Sources.cpp turns into a message with the file's name.
    for (const auto& point : slot.Get<std::vector<std::vector<float>>>(quantity + " curve", {})) {
        modulator.m_axCurve.push_back({point.at(0), point.at(1)});
    }
    auto node = slot.Get<YAML::Node>(quantity + " wave", {});
    // Without a map there is no wave, and the curve goes back alone. An empty map does count as a
    // wave: a sine with rate 1 and depth 1.
    if (!node.IsMap()) return modulator;
    Settings wave(node);
    modulator.m_bOscillates = true;
    modulator.m_eShape = wave.Choose("shape", shapes, "sine");
    modulator.m_fRate = wave.Get("rate", 1.f);
    modulator.m_fDepth = wave.Get("depth", 1.f);
    modulator.m_fDelay = wave.Get("delay", 0.f) * 1000;
    modulator.m_bReversed = wave.Get("reversed", false);
    modulator.m_bNegated = wave.Get("negated", false);
    modulator.m_bRectified = wave.Get("rectified", false);
    wave.CheckAllKnown();
    return modulator;
}

// The WAV is opened only for its rate and length; the slot refers to the sample by the hash of its
// name, ending included, as the sample is known in the package.
static qsSampleSlot ReadSlot(const fs::path& folder, const std::string& sample, const YAML::Node& node) {
    // The order must be that of the quantities' indices, for i also picks the variation and
    // modulator, and qsPitch has to meet "pitch".
    static const std::array<std::string, qsQuantityCount> quantities = {"volume", "pitch", "pan"};
    Console::Wave wave = ReadWave(folder / sample);
    Settings settings(node);
    qsSampleSlot slot;
    slot.m_iSampleName = HashOfName(sample);
    slot.m_iRate = wave.m_iRate;
    // Milliseconds. The samples of the channels are counted together, hence the division by both:
    // 44100 values in two channels at 22050 Hz last 1000.
    slot.m_fLength = float(wave.m_aiSamples.size()) * 1000 / float(wave.m_iRate * wave.m_iChannels);
    slot.m_iVolume = settings.Get("volume", 255);
    // Semitones become tenths, rounded: -2 is stored as -20.
    slot.m_iTransposition = int(std::round(settings.Get("pitch", 0.f) * 10));
    slot.m_iPan = settings.Get("pan", 0);
    slot.m_iPitchScale = 1;
    slot.m_bWholeSemitones = settings.Get("whole semitones", false);
    auto maybe = settings.Get<std::vector<std::string>>("maybe", {});
    for (size_t i = 0; i < qsQuantityCount; ++i) {
        const std::string& name = quantities[i];
        // Read as text, because a number would lose the "+" that ReadVariation looks for. Pitch is
        // in tenths of a semitone like the transposition; volume and pan keep their unit.
        slot.m_axVariations[i] =
            ReadVariation(settings.Get<std::string>("vary " + name, "0"), i == qsPitch ? 10.f : 1.f);
        slot.m_axModulators[i] = ReadModulator(settings, name);
        slot.m_abMaybeCurve[i] = std::ranges::count(maybe, name + " curve") > 0;
        slot.m_abMaybeWave[i] = std::ranges::count(maybe, name + " wave") > 0;
    }
    settings.CheckAllKnown();
    return slot;
}

static qsSequenceLayer ReadLayer(const YAML::Node& node) {
    Settings settings(node);
    qsSequenceLayer layer;
    // The shortest and the longest delay. A list with only one number throws std::out_of_range.
    auto delay = settings.Get<std::vector<float>>("delay", {0, 0});
    layer.m_fShortestDelay = delay.at(0) * 1000;
    layer.m_fLongestDelay = delay.at(1) * 1000;
    for (const YAML::Node& part : settings.Get<YAML::Node>("entries", {})) {
        Settings entrySettings(part);
        qsSequenceEntry& entry = layer.m_axEntries.emplace_back();
        entry.m_fTime = entrySettings.Get("time", 0.f) * 1000;
        entry.m_iSilentChoices = entrySettings.Get("silent", 0);
        for (const auto& sound : entrySettings.Get<std::vector<std::string>>("sounds", {})) {
            // Only the hash is kept, so a sequence may name a sound that comes later in the bank.
            entry.m_aiNames.push_back(HashOfName(sound));
        }
        entrySettings.CheckAllKnown();
    }
    settings.CheckAllKnown();
    return layer;
}

// Leaves the patch without a name, since it sees only the value below the name;
// ReadSoundBankSource adds the hash.
static std::unique_ptr<qsSoundPatch> ReadPatch(const fs::path& folder, const YAML::Node& node) {
    static const Words<qsExclusivity> exclusivities = {{"none", qsExclusivity::None},
                                                       {"single sound", qsExclusivity::SingleSound},
                                                       {"restart sound", qsExclusivity::RestartSound},
                                                       {"single group", qsExclusivity::SingleGroup},
                                                       {"restart group", qsExclusivity::RestartGroup}};
    Settings settings(node);
    auto patch = std::make_unique<qsSoundPatch>();
    patch->m_iUserTag = settings.Get<uint16_t>("group", 0);
    patch->m_bDry = settings.Get("dry", false);
    patch->m_eExclusivity = settings.Choose("exclusive", exclusivities, "none");
    patch->m_iPriority = settings.Get("priority", 0);
    // Here the keys are the names of WAV files, relative to the folder of the bank, and each value
    // holds the settings of one slot.
    for (const auto& sample : settings.Get<YAML::Node>("samples", {})) {
        patch->m_axSlots.push_back(ReadSlot(folder, sample.first.as<std::string>(), sample.second));
    }
    for (const YAML::Node& part : settings.Get<YAML::Node>("groups", {})) {
        Settings groupSettings(part);
        qsSequenceGroup& group = patch->m_axGroups.emplace_back();
        group.m_fStart = groupSettings.Get("start", 0.f) * 1000;
        group.m_iVolume = groupSettings.Get("volume", 255);
        for (const YAML::Node& layer : groupSettings.Get<YAML::Node>("layers", {})) {
            group.m_axLayers.push_back(ReadLayer(layer));
        }
        groupSettings.CheckAllKnown();
    }
    settings.CheckAllKnown();
    return patch;
}

std::vector<uint8_t> ReadSoundBankSource(const fs::path& path, Settings&) {
    std::vector<std::unique_ptr<qsSoundPatch>> patches;
    for (const auto& patch : YAML::LoadFile(path)) {
        patches.push_back(ReadPatch(path.parent_path(), patch.second));
        patches.back()->m_iNameHash = HashOfName(patch.first.as<std::string>());
    }
    return WriteSoundBank(patches);
}

// ---- Lip-sync

static void Feel(qsLipSync& lipSync, const std::string& feeling) {
    // The place of a word is the index of its weight, so the order matters: "happy" gives 255 at
    // index 1 and 0 elsewhere.
    constexpr std::string_view Feelings[] = {"sad",       "happy", "surprised", "afraid",
                                             "disgusted", "angry", "wondering", "embarrassed"};
    const auto* found = std::ranges::find(Feelings, feeling);
    if (found == std::end(Feelings)) throw std::runtime_error("no such feeling: " + feeling);
    std::array<uint8_t, std::size(Feelings)> weights{};
    weights[size_t(found - Feelings)] = 255;
    // One viseme and one set of weights for each frame, so m_iFrames must have its final value
    // before this runs.
    lipSync.m_aiVisemes.assign(lipSync.m_iFrames, 0);
    lipSync.m_aaiWeights.assign(lipSync.m_iFrames, weights);
}

std::vector<uint8_t> ReadLipSyncSource(const fs::path& path, Settings&) {
    Settings settings(YAML::LoadFile(path));
    qsLipSync lipSync;
    lipSync.m_iScale = settings.Get("scale", 255);
    lipSync.m_iAmplitude = settings.Get("amplitude", 128);
    // 60 frames a second, with a fraction cut off: 2.5 seconds give 150 frames.
    lipSync.m_iFrames = uint32_t(settings.Get("seconds", 0.f) * 60);
    auto speech = settings.Get<std::string>("speech", "");
    if (!speech.empty()) FollowSpeech(lipSync, ReadWave(path.parent_path() / speech));
    auto feeling = settings.Get<std::string>("feeling", "");
    if (!feeling.empty()) Feel(lipSync, feeling);
    settings.CheckAllKnown();
    return WriteLipSync(lipSync);
}
