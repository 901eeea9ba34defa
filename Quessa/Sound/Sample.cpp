/*
 * Loads samples into audio memory and plays them through a limited pool of voices. Starting a
 * voice resolves its flags, applies the rules on what may play together, clears ended voices out
 * and only then takes a place. Callers hold a number, not a pointer, and each later call looks it
 * up. The level sent to the hardware is always computed from the caller's volume and pan, the
 * listener's attenuation and the master volume, so any of them can change alone.
 */
#include "Quessa/Sound/Sample.h"

#include <algorithm>
#include <vector>

#include "Quessa/Sound/Sound.h"

constexpr size_t MostVoices = 56;

namespace {

struct qsVoiceRecord {
    int m_iNumber = 0;
    qsSampleRecord* m_pxSample = nullptr;
    uint32_t m_iFlags = 0;
    int m_iVolume = 255, m_iPan = 0;  // as the caller wants them
    // Starts at full volume and no pan, which is what a voice without a position keeps.
    qsAttenuation m_xHeard;
    bool m_bPositioned = false;
    qmVector m_xPosition{};
    qsRange m_xRange{};
    // Read in each listener update while the voice plays, so what it points to must live that
    // long.
    const qmVector* m_pxFollowed = nullptr;
    qsPositionCallback m_fnPosition;
    float m_fReverb = 0;
    bool m_bPaused = false;
    std::unique_ptr<Console::Voice> m_pxVoice;
};

struct VoicePool {
    std::vector<qsVoiceRecord> m_axVoices;
    // Counts up and is not reused until the pool is set up again, so an old number does not reach
    // a newer voice.
    int m_iNextNumber = 0;
    int m_iMasterVolume = 255;
};

}  // namespace

static VoicePool s_xPool;

void qsInitVoicePool() {
    s_xPool = {};
}

// ---- Loading

constexpr size_t AdpcmHeader = 32;

// Nibbles count the two of each block's header.
static uint32_t PlaceOfNibble(uint32_t nibble) {
    // Nibbles 16 to 18 all give the first sample of the second block: 16 and 17 are its header, 18
    // is the sample itself.
    return nibble / 16 * Console::AdpcmBlockSamples + std::max(nibble % 16, 2u) - 2;
}

// 16, 20, 24: first, last and loop nibble. 28: coefficients. 64: the history at the start. 70: at the loop.
static void ReadAdpcmHeader(ByteReader file, Console::VoiceData& data) {
    ByteReader places = file.At(AdpcmHeader + 16);
    data.m_iStart = PlaceOfNibble(places.Read<uint32_t>());
    // The file names the last sample, while the voice data wants the one behind it.
    uint32_t end = PlaceOfNibble(places.Read<uint32_t>()) + 1;
    data.m_iLoop = PlaceOfNibble(places.Read<uint32_t>());
    // Needs m_iEnd to hold the end of the whole blocks already, which qsLoadSample sets before the
    // call.
    ByteReader::Check(end <= data.m_iEnd, "ends behind its data");
    data.m_iEnd = end;
    for (int16_t& coefficient : data.m_aiCoefficients) coefficient = places.Read<int16_t>();
    auto history = [&](size_t place) {
        ByteReader reader = file.At(AdpcmHeader + place);
        int last = reader.Read<int16_t>();
        return Console::AdpcmHistory{last, reader.Read<int16_t>()};
    };
    data.m_xHistory = history(64);
    data.m_xLoopHistory = history(70);
}

// 0: samples of each channel. 4: rate. 8: bits. 10: channels. 12: flags. 18: group. 20: whether it is ADPCM, whose
// header stands at 32 and whose data at 128. Others have theirs at 32.
std::unique_ptr<qkResource> qsLoadSample(ByteReader file, const qkResourceOrigin&) {
    auto sample = std::make_unique<qsSampleRecord>();
    uint64_t count = file.Read<uint32_t>();
    sample->m_iRate = file.Read<int32_t>();
    ByteReader::Check(sample->m_iRate > 0, "no rate");
    auto bits = file.Read<uint16_t>();
    // Counts the samples of all channels together. No channels count as one, and 64 bits hold the
    // product.
    count *= std::max<uint16_t>(file.Read<uint16_t>(), 1);
    sample->m_iPlayFlags = file.Read<uint32_t>();
    sample->m_iUserTag = file.At(18).Read<uint16_t>();
    bool adpcm = file.At(20).Read<uint32_t>() != 0;
    ByteReader::Check(adpcm || bits == 8 || bits == 16, "unknown format");

    // The last block of ADPCM may end with its last sample.
    uint64_t blocks = (count + Console::AdpcmBlockSamples - 1) / Console::AdpcmBlockSamples;
    uint64_t size = adpcm ? blocks * Console::AdpcmBlockBytes : count * bits / 8;
    ByteReader bytes = file.At(adpcm ? 128 : 32);
    // Plain samples must be there in full. ADPCM may lack less than one block, the unused rest of
    // its last.
    ByteReader::Check(size < bytes.Left() + (adpcm ? Console::AdpcmBlockBytes : 1), "more samples than data");

    Console::VoiceData& data = sample->m_xData;
    data.m_iEnd = uint32_t(count);
    data.m_iLoop = 0;
    if (adpcm) {
        data.m_eFormat = Console::SampleFormat::Adpcm;
        data.m_iEnd = uint32_t(blocks * Console::AdpcmBlockSamples);
        ReadAdpcmHeader(file, data);
    } else {
        data.m_eFormat = bits == 8 ? Console::SampleFormat::Pcm8 : Console::SampleFormat::Pcm16;
    }
    // Room for whole blocks, even if the file ends within the last one.
    sample->m_pxBlock = qARAMHeapAlloc(uint32_t(size));
    if (!sample->m_pxBlock) return nullptr;
    qARAMWrite(bytes.ReadBytes(std::min<size_t>(size, bytes.Left())), sample->m_pxBlock.get());
    data.m_iAddress = sample->m_pxBlock->m_iAddress;
    return sample;
}

qsSampleRecord::~qsSampleRecord() {
    // Voices point to their sample, so they must go before it does. The block is freed after this
    // body, when nothing plays from it any more.
    qsStopSampleVoices(*this);
}

// ---- Starting

static bool HasEnded(const qsVoiceRecord& voice) {
    // A voice with qsKeepVoice never counts as ended here. It holds its place until it is stopped.
    return voice.m_pxVoice->HasEnded() && !(voice.m_iFlags & qsKeepVoice);
}

// How many were still playing.
template <class Matches>
static int Stop(Matches matches) {
    int playing = 0;
    // Erasing a record deletes its hardware voice with it. Ended voices that match are removed too
    // but not counted.
    std::erase_if(s_xPool.m_axVoices, [&](const qsVoiceRecord& voice) {
        if (!matches(voice)) return false;
        playing += !HasEnded(voice);
        return true;
    });
    return playing;
}

static uint32_t qsResolvePlayFlags(const qsSampleRecord& sample, uint32_t flags) {
    // The caller's flags flip those of the sample: qsLoop given for a sample that loops by itself
    // makes it play once. The two force flags then settle the loop, with qsForceLoop first.
    flags ^= sample.m_iPlayFlags;
    if (flags & qsForceLoop) return flags | qsLoop;
    if (flags & qsForceOneShot) return flags & ~qsLoop;
    return flags;
}

// Of several rules only the first holds.
static bool qsCheckSampleExclusive(const qsSampleRecord& sample, uint32_t flags) {
    // Ended voices may still lie in the pool, so they must be left out here.
    auto plays = [&](const qsVoiceRecord& v) { return v.m_pxSample == &sample && !HasEnded(v); };
    auto playsGroup = [&](const qsVoiceRecord& v) {
        return v.m_pxSample->m_iUserTag == sample.m_iUserTag && !HasEnded(v);
    };
    // The restart rules make way by stopping voices and then always allow the start. The single
    // rules change nothing and refuse if something plays.
    if (flags & qsRestart) {
        Stop(plays);
    } else if (flags & qsSingle) {
        return std::ranges::none_of(s_xPool.m_axVoices, plays);
    } else if (flags & qsGroupRestart) {
        Stop(playsGroup);
    } else if (flags & qsGroupSingle) {
        return std::ranges::none_of(s_xPool.m_axVoices, playsGroup);
    }
    return true;
}

static void qsApplyVoiceVolume(const qsVoiceRecord& voice) {
    // Both shifts divide by 256. Volume 255 heard at 128 gives 127, and 126 after a master volume
    // of 255. A heard volume of 256 changes nothing.
    int volume = std::clamp(voice.m_iVolume, 0, 255) * voice.m_xHeard.m_iVolume >> 8;
    bool mono = qsGetOutputMode() == qsOutputMode::Mono;  // as loud wherever it stands
    float pan = mono ? 0 : float(voice.m_iPan + voice.m_xHeard.m_iPan) / 255;
    voice.m_pxVoice->SetLevel({qsGetLevel(volume * s_xPool.m_iMasterVolume >> 8), pan, voice.m_fReverb});
}

static void qsApplyVoicePitch(const qsVoiceRecord& voice, int rate) {
    voice.m_pxVoice->SetRate(float(rate ? rate : voice.m_pxSample->m_iRate));
}

bool qsHasFreeVoice() {
    // Ended voices stay in the pool until somebody asks for a place.
    std::erase_if(s_xPool.m_axVoices, HasEnded);
    return s_xPool.m_axVoices.size() < MostVoices;
}

static int qsStartVoice(qsSampleRecord& sample, uint32_t flags, int rate, qsVoiceRecord voice) {
    flags = qsResolvePlayFlags(sample, flags);
    // The rules come first, because a restart may free the place that the new voice needs.
    if (!qsCheckSampleExclusive(sample, flags) || !qsHasFreeVoice()) return qsNoVoice;

    voice.m_iNumber = s_xPool.m_iNextNumber++;
    voice.m_pxSample = &sample;
    voice.m_iFlags = flags;
    voice.m_fReverb = flags & qsDry ? 0 : qsReverbSend();
    // A copy, so that taking the loop away does not change the sample for later voices.
    Console::VoiceData data = sample.m_xData;
    if (!(flags & qsLoop)) data.m_iLoop.reset();
    voice.m_pxVoice = std::make_unique<Console::Voice>(data);
    qsApplyVoiceVolume(voice);
    qsApplyVoicePitch(voice, rate);
    // Only after level and rate are set, so that no moment is heard with the wrong ones.
    voice.m_pxVoice->SetRunning(true);
    // May move all records, so a pointer from Find must not be kept across a start.
    s_xPool.m_axVoices.push_back(std::move(voice));
    return s_xPool.m_axVoices.back().m_iNumber;
}

int qsPlaySample(qsSampleRecord& sample, int volume, int pan, int rate, uint32_t flags) {
    return qsStartVoice(sample, flags, rate, {.m_iVolume = volume, .m_iPan = pan});
}

int qsPlaySample3D(qsSampleRecord& sample, const qmVector& position, int volume, uint32_t flags, const qsRange& range,
                   int rate) {
    qsAttenuation heard = qsComputeAttenuation(position, range);
    // Such a product would be shifted down to 0: volume 100 heard at 2 gives 200. No voice is
    // spent on it, but the rules still apply, so a restart flag stops earlier voices. The result
    // -2 means allowed but not heard, unlike a refusal.
    if (volume * heard.m_iVolume < 256) {
        return qsCheckSampleExclusive(sample, qsResolvePlayFlags(sample, flags)) ? -2 : qsNoVoice;
    }
    return qsStartVoice(
        sample, flags, rate,
        {.m_iVolume = volume, .m_xHeard = heard, .m_bPositioned = true, .m_xPosition = position, .m_xRange = range});
}

// Silent until the listener's next update, which knows the frame's camera.
int qsPlaySample3DTracked(qsSampleRecord& sample, const qmVector* position, int volume, uint32_t flags,
                          const qsRange& range, qsPositionCallback callback, int rate) {
    return qsStartVoice(sample, flags, rate,
                        {.m_iVolume = volume,
                         .m_xHeard = {0, 0},
                         .m_bPositioned = true,
                         .m_xRange = range,
                         .m_pxFollowed = position,
                         .m_fnPosition = std::move(callback)});
}

void qsMoveVoices() {
    // The callbacks run inside this loop, so they must not start or stop voices, which would
    // change the vector under it.
    for (qsVoiceRecord& voice : s_xPool.m_axVoices) {
        if (HasEnded(voice)) continue;  // whoever it followed may be gone
        // If both are given, the callback goes before the pointer.
        if (voice.m_fnPosition) {
            voice.m_xPosition = voice.m_fnPosition();
        } else if (voice.m_pxFollowed) {
            voice.m_xPosition = *voice.m_pxFollowed;
        } else {
            continue;
        }
        voice.m_xHeard = qsComputeAttenuation(voice.m_xPosition, voice.m_xRange);
        qsApplyVoiceVolume(voice);
    }
}

// ---- Playing

static qsVoiceRecord* Find(int number) {
    auto voice = std::ranges::find(s_xPool.m_axVoices, number, &qsVoiceRecord::m_iNumber);
    // An ended voice counts as gone even while its record is still there, so calls with its number
    // do nothing.
    return voice != s_xPool.m_axVoices.end() && !HasEnded(*voice) ? &*voice : nullptr;
}

qsVoiceState qsGetVoiceState(int voice) {
    const qsVoiceRecord* found = Find(voice);
    if (!found) return qsVoiceState::Free;
    return found->m_bPaused ? qsVoiceState::Paused : qsVoiceState::Playing;
}

void qsStopVoice(int voice) {
    Stop([&](const qsVoiceRecord& v) { return v.m_iNumber == voice; });
}

void qsStopAllVoices() {
    s_xPool.m_axVoices.clear();
}

int qsStopSampleVoices(const qsSampleRecord& sample) {
    return Stop([&](const qsVoiceRecord& v) { return v.m_pxSample == &sample; });
}

static void qsPauseVoice(qsVoiceRecord& voice, bool paused) {
    voice.m_bPaused = paused;
    voice.m_pxVoice->SetRunning(!paused);
}

void qsSetVoicePaused(int voice, bool paused) {
    if (qsVoiceRecord* found = Find(voice)) qsPauseVoice(*found, paused);
}

void qsPauseAllVoices(bool paused) {
    // There is one paused flag for each voice, so resuming all also resumes those that were paused
    // singly. Voices started later are not affected.
    for (qsVoiceRecord& voice : s_xPool.m_axVoices) qsPauseVoice(voice, paused);
}

void qsSetVoiceVolume(int voice, int volume) {
    qsVoiceRecord* found = Find(voice);
    if (!found) return;
    found->m_iVolume = volume;
    qsApplyVoiceVolume(*found);
}

void qsSetVoicePan(int voice, int pan) {
    qsVoiceRecord* found = Find(voice);
    if (!found) return;
    found->m_iPan = pan;
    qsApplyVoiceVolume(*found);
}

void qsSetVoicePitch(int voice, int rate) {
    // Rate 0 goes back to the sample's own rate.
    if (qsVoiceRecord* found = Find(voice)) qsApplyVoicePitch(*found, rate);
}

void qsSetVoiceRange(int voice, const qsRange& range) {
    qsVoiceRecord* found = Find(voice);
    if (!found || !found->m_bPositioned) return;
    found->m_xRange = range;
    if (found->m_pxFollowed || found->m_fnPosition) return;  // the listener's next update asks where it is
    // A fixed position is known already, so the new range is heard at once.
    found->m_xHeard = qsComputeAttenuation(found->m_xPosition, range);
    qsApplyVoiceVolume(*found);
}

void qsSetVoiceMasterVolume(int volume) {
    s_xPool.m_iMasterVolume = std::clamp(volume, 0, 255);
    qsApplyVoiceLevels();
}

void qsApplyVoiceLevels() {
    // Starts from the stored values each time, so repeated calls do not wear the level down.
    for (const qsVoiceRecord& voice : s_xPool.m_axVoices) qsApplyVoiceVolume(voice);
}
