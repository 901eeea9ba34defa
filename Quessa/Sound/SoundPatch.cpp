/*
 * Plays sound patches: plain ones as a set of samples, sequences as groups that start other
 * patches over time. The start calls only add to the lists of s_xPlayer; qsUpdateSounds gives the
 * samples their voices, moves volume, pitch and pan, and clears away what has ended. It updates
 * sequences before layers, so a sample that a sequence starts asks for its voice in the same
 * update. What a sequence starts shares its handle, so calls with the handle reach it too, and
 * carries an Owner, by which the group knows when to go on.
 */
#include "Quessa/Sound/SoundPatch.h"

#include <algorithm>
#include <cmath>
#include <list>
#include <utility>

#include "Console/Clock.h"
#include "Quessa/Kernel/Random.h"

constexpr size_t MostLayers = 32, MostSequences = 32;

namespace {

// What the caller asked for. A sequence hands it on to all that it starts.
struct Request {
    enum class Place { None, Fixed, Followed };
    int m_iVolume = 255, m_iPan = 0;
    int m_iGroupVolume = 256;  // of the sequence's group; 256 is full
    uint32_t m_iFlags = 0;
    Place m_ePlace = Place::None;
    qmVector m_xPosition{};
    // Not copied: the position must exist from the call on, also before the sound has a voice.
    const qmVector* m_pxFollowed = nullptr;
    qsPositionCallback m_fnPosition;
    qsRange m_xRange{};
    float m_fSemitones = 0;
};

// The group of a sequence that started something and waits for its end.
struct Owner {
    uint32_t m_iSequence = 0;
    size_t m_iGroup = 0;
    bool operator==(const Owner&) const = default;
};

// What layers and sequences have in common. An ended one stays in its list until qsUpdateSounds
// removes it, so nothing is erased while ForEach runs.
struct Sound {
    qsSoundHandle m_iHandle = 0;
    std::weak_ptr<qsSoundPatch> m_pxPatch;
    Request m_xRequest;
    Owner m_xOwner;
    bool m_bPaused = false, m_bEnded = false;  // ended ones go with the next update
    float m_fElapsed = 0;                      // milliseconds
};

// One sample of a patch.
struct qsLayerInstance : Sound {
    size_t m_iSlot = 0;
    int m_iVoice = -1;
    float m_fPlace = 0;                                  // from 0 to 1 along the sample
    float m_fVolumeChange = 0, m_fRate = 0, m_fPan = 0;  // as drawn for this time
    float m_fRateNow = 0;                                // as it plays
    std::array<bool, qsQuantityCount> m_abCurve{}, m_abWave{};
};

struct GroupProgress {
    bool m_bActive = false, m_bFinished = false;
    bool m_bHasBegun = false;  // an entry of its present layer
    size_t m_iLayer = 0;
    float m_fDelay = 0, m_fElapsed = 0;
};

struct qsSequenceInstance : Sound {
    // Names the sequence for Owner. The handle would not do, as a sequence started by another one
    // shares it.
    uint32_t m_iNumber = 0;
    bool m_bBegun = false;  // its time runs from its first update on
    std::vector<GroupProgress> m_axGroups;
};

// Lists, because a sequence may start others while qsUpdateSounds goes through them: additions to
// a std::list leave iterators and references valid, and the loop still reaches the new ones.
struct SoundPlayer {
    std::list<qsLayerInstance> m_axLayers;
    std::list<qsSequenceInstance> m_axSequences;
    qsSoundHandle m_iLastHandle = 0;
    uint32_t m_iLastSequence = 0;
    Console::Ticks m_iLastUpdate = 0;
};

}  // namespace

static SoundPlayer s_xPlayer;

void qsInitSounds() {
    s_xPlayer = {.m_iLastUpdate = Console::Now()};
}

// ---- Starting

// Those that have ended hold no place any more.
template <class Sounds>
static bool IsFull(const Sounds& sounds, size_t most) {
    return size_t(std::ranges::count_if(sounds, [](const Sound& sound) { return !sound.m_bEnded; })) >= most;
}

static bool Start(qsSoundPatch& patch, const Request& request, qsSoundHandle handle, const Owner& owner) {
    Sound sound{.m_iHandle = handle, .m_pxPatch = patch.Watch(), .m_xRequest = request, .m_xOwner = owner};
    if (!patch.m_axGroups.empty()) {
        if (IsFull(s_xPlayer.m_axSequences, MostSequences)) return false;
        s_xPlayer.m_axSequences.push_back(
            {sound, ++s_xPlayer.m_iLastSequence, false, std::vector<GroupProgress>(patch.m_axGroups.size())});
        return true;
    }
    for (size_t slot = 0; slot < patch.m_axSlots.size(); ++slot) {
        // A patch cut off after its first slot still counts as started. The limit is tested for
        // each slot: with 30 layers running, a patch of 4 slots gets 2.
        if (IsFull(s_xPlayer.m_axLayers, MostLayers)) return slot > 0;
        if (!patch.m_axSlots[slot].m_pxSample.expired()) s_xPlayer.m_axLayers.push_back({sound, slot});
    }
    return true;
}

static qsSoundHandle Start(qsSoundPatch& patch, const Request& request) {
    // 0 means failure to the caller and everything to ForEach, so it is passed over when the
    // counter wraps.
    if (++s_xPlayer.m_iLastHandle == 0) ++s_xPlayer.m_iLastHandle;
    return Start(patch, request, s_xPlayer.m_iLastHandle, {}) ? s_xPlayer.m_iLastHandle : 0;
}

qsSoundHandle qsStartSoundPatch(qsSoundPatch& patch, int volume, int pan, uint32_t flags) {
    return Start(patch, {.m_iVolume = volume, .m_iPan = pan, .m_iFlags = flags});
}

qsSoundHandle qsPlaySoundAt(qsSoundPatch& patch, const qmVector& position, int volume, uint32_t flags,
                            const qsRange& range) {
    // Decided once, at the start: a listener who comes nearer later does not bring the sound back.
    if (qmDistance(qsGetListener().m_xPosition, position) > range.m_fFar) return 0;
    return Start(patch, {.m_iVolume = volume,
                         .m_iFlags = flags,
                         .m_ePlace = Request::Place::Fixed,
                         .m_xPosition = position,
                         .m_xRange = range});
}

qsSoundHandle qsPlaySound(qsSoundPatch& patch, const qmVector* position, int volume, uint32_t flags,
                          const qsRange& range, qsPositionCallback callback) {
    return Start(patch, {.m_iVolume = volume,
                         .m_iFlags = flags,
                         .m_ePlace = Request::Place::Followed,
                         .m_pxFollowed = position,
                         .m_fnPosition = std::move(callback),
                         .m_xRange = range});
}

// ---- Handles

static void End(qsLayerInstance& layer) {
    // A layer that has not begun has no voice, and stopping -1 does nothing. Without its owner it
    // no longer holds up a group, although it stays in the list until it is removed.
    qsStopVoice(layer.m_iVoice);
    layer.m_bEnded = true;
    layer.m_xOwner = {};
}
// Ends only the sequence itself. The samples it began play on unless the handle is stopped, which
// visits both lists.
static void End(qsSequenceInstance& sequence) {
    sequence.m_bEnded = true;
}

// The flag also holds back a layer without a voice: Update returns before it would ask for one.
static void Pause(qsLayerInstance& layer, bool pause) {
    qsSetVoicePaused(layer.m_iVoice, pause);
    layer.m_bPaused = pause;
}
static void Pause(qsSequenceInstance& sequence, bool pause) {
    sequence.m_bPaused = pause;
}

// All that a handle has begun and that has not ended; 0 is everything.
template <class Action>
static int ForEach(qsSoundHandle handle, Action action) {
    // The action may mark sounds but not remove them. Ended ones are not counted, so stopping a
    // handle twice gives 0 the second time.
    int count = 0;
    auto visit = [&](auto& sounds) {
        for (auto& sound : sounds) {
            if (sound.m_bEnded || (handle && sound.m_iHandle != handle)) continue;
            action(sound);
            ++count;
        }
    };
    visit(s_xPlayer.m_axSequences);
    visit(s_xPlayer.m_axLayers);
    return count;
}

qsSoundStatus qsGetSoundStatus(qsSoundHandle handle) {
    bool playing = false;
    if (!handle || !ForEach(handle, [&](const Sound& sound) { playing |= !sound.m_bPaused; })) {
        return qsSoundStatus::None;
    }
    return playing ? qsSoundStatus::Playing : qsSoundStatus::Paused;
}

int qsStopSounds(qsSoundHandle handle) {
    return ForEach(handle, [](auto& sound) { End(sound); });
}
void qsStopAllSounds() {
    qsStopSounds(0);
}

int qsPauseSounds(qsSoundHandle handle, bool pause) {
    int changed = 0;
    ForEach(handle, [&](auto& sound) {
        changed += sound.m_bPaused != pause;
        Pause(sound, pause);
    });
    return changed;
}
void qsPauseAllSounds(bool pause) {
    qsPauseSounds(0, pause);
}

void qsSetSoundVolume(qsSoundHandle handle, int volume) {
    if (!handle) return;
    ForEach(handle, [&](auto& sound) {
        sound.m_xRequest.m_iVolume = volume;
        // Only layers have this field. The change drawn at their start gives way to the volume now
        // asked for; a sequence hands the new volume to what it starts later.
        if constexpr (requires { sound.m_fVolumeChange; }) sound.m_fVolumeChange = 0;
    });
}

void qsSetSoundPitch(qsSoundHandle handle, float semitones) {
    if (handle) ForEach(handle, [&](Sound& sound) { sound.m_xRequest.m_fSemitones = semitones; });
}

void qsSetSoundRange(qsSoundHandle handle, const qsRange& range) {
    if (!handle) return;
    ForEach(handle, [&](auto& sound) {
        sound.m_xRequest.m_xRange = range;
        if constexpr (requires { sound.m_iVoice; }) qsSetVoiceRange(sound.m_iVoice, range);
    });
}

// ---- Samples of a patch

// Between whole semitones the ratio goes straight.
static float qsApplySemitones(float rate, float semitones) {
    // Half a semitone up from 32000 Hz lies midway between the factors 1 and 1.0595, which gives
    // about 32951 Hz. Below 0 the next semitone is the lower one, so -1.5 lies between -1 and -2.
    semitones = std::clamp(semitones, -24.f, 24.f);
    float whole = std::trunc(semitones), next = whole + std::copysign(1.f, semitones);
    return rate * std::lerp(std::exp2(whole / 12), std::exp2(next / 12), std::abs(semitones - whole));
}

// A multiple of the step, or without one anything in between.
static float Draw(const qsVariation& variation, int step = 0) {
    using Direction = qsVariation::Direction;
    // A range of 35 with a step of 10 has 35 / 10 + 1 = 4 results: 0, 10, 20 and 30. The range
    // itself comes up only if it is a multiple of the step.
    float amount = step > 0 ? float(qkRandom() % (variation.m_iRange / step + 1) * step)
                            : float(variation.m_iRange) * qkRandomPart();
    bool down =
        variation.m_eDirection == Direction::Either ? qkRandom() & 1 : variation.m_eDirection == Direction::Down;
    return down ? -amount : amount;
}

static void qsPatchRandomise(qsLayerInstance& layer, const qsSampleSlot& slot) {
    const float semitones = Draw(slot.m_axVariations[qsPitch], slot.m_bWholeSemitones ? 10 : 0) / 10;
    layer.m_fRate = qsApplySemitones(float(slot.m_iRate), float(slot.m_iTransposition) / 10 + semitones);
    layer.m_fVolumeChange = Draw(slot.m_axVariations[qsVolume]);
    layer.m_fPan = std::clamp(float(slot.m_iPan) + Draw(slot.m_axVariations[qsPan]), -255.f, 255.f);
    // What is not marked as maybe is on in every start; the rest is drawn once for each start and
    // stays so when the sample loops.
    for (size_t i = 0; i < qsQuantityCount; ++i) {
        layer.m_abCurve[i] = !slot.m_abMaybeCurve[i] || qkRandom() & 1;
        layer.m_abWave[i] = !slot.m_abMaybeWave[i] || qkRandom() & 1;
    }
}

// NaN gives the lowest value.
static int Limit(float value, int lowest, int highest) {
    return value > float(lowest) ? int(std::min(value, float(highest))) : lowest;
}

// Volume, rate or pan of this moment, as its curve and its oscillator have moved it.
static float qsPatchModulate(const qsLayerInstance& layer, const qsSampleSlot& slot, qsQuantity quantity) {
    const qsModulator& modulator = slot.m_axModulators[quantity];
    std::optional<float> curve, wave;
    // The curve goes by the place in the sample, the oscillator by the time since the start or the
    // last loop. One that is switched off leaves the value as it was.
    if (layer.m_abCurve[quantity]) curve = modulator.Curve(layer.m_fPlace);
    if (layer.m_abWave[quantity]) wave = modulator.Oscillate(layer.m_fElapsed);
    if (quantity == qsPitch) {
        auto scale = float(slot.m_iPitchScale);
        return qsApplySemitones(qsApplySemitones(layer.m_fRate, curve.value_or(0) * scale), wave.value_or(0) * scale);
    }
    if (quantity == qsPan) return layer.m_fPan + curve.value_or(0) + wave.value_or(0) * 255;
    const int wanted = layer.m_xRequest.m_iVolume * layer.m_xRequest.m_iGroupVolume >> 8;
    float volume = float(slot.m_iVolume * wanted >> 8) + layer.m_fVolumeChange;
    // The curve scales the volume in 255ths, the oscillator is added on top. A slot at 255 with a
    // wanted volume of 200 gives 255 * 200 >> 8 = 199, and a curve at 128 leaves about 100 of
    // that. The sum may leave 0 to 255; qsPatchLayerUpdate limits it.
    return std::clamp(volume, 0.f, 255.f) * curve.value_or(255) / 255 + wave.value_or(0) * 255;
}

static void qsPatchLayerUpdate(qsLayerInstance& layer, const qsSampleSlot& slot) {
    const Request& request = layer.m_xRequest;
    // The caller's volume counts for the sample, and again for its voice.
    qsSetVoiceVolume(layer.m_iVoice, Limit(qsPatchModulate(layer, slot, qsVolume), 0, 255) * request.m_iVolume / 255);
    qsSetVoicePan(layer.m_iVoice, Limit(qsPatchModulate(layer, slot, qsPan) + float(request.m_iPan), -255, 255));
    layer.m_fRateNow = qsApplySemitones(qsPatchModulate(layer, slot, qsPitch), request.m_fSemitones);
    qsSetVoicePitch(layer.m_iVoice, Limit(layer.m_fRateNow, 100, 100000));
}

static bool IsPlaying(const qsLayerInstance& layer) {
    return layer.m_iVoice >= 0 && !layer.m_bEnded;
}

// By the patch's rule against those that play already, which it may also end.
static bool qsPatchCheckExclusive(const qsLayerInstance& layer, const qsSoundPatch& patch) {
    // Looks only at layers that have a voice, paused ones included. Slots that start together do
    // not clash: the sound rules compare the slot too, the group rules the handle.
    qsExclusivity rule = patch.m_eExclusivity;
    if (rule == qsExclusivity::None) return true;
    bool ofSameSound = rule == qsExclusivity::SingleSound || rule == qsExclusivity::RestartSound;
    bool restarts = rule == qsExclusivity::RestartSound || rule == qsExclusivity::RestartGroup;
    for (qsLayerInstance& other : s_xPlayer.m_axLayers) {
        auto its = other.m_pxPatch.lock();
        if (&other == &layer || !IsPlaying(other) || !its) continue;
        bool clashes = ofSameSound ? its.get() == &patch && other.m_iSlot == layer.m_iSlot
                                   : its->m_iUserTag == patch.m_iUserTag && other.m_iHandle != layer.m_iHandle;
        if (!clashes) continue;
        if (!restarts) return false;
        // Stopping the shared handle would end the new layer and its sequence too.
        if (other.m_iHandle == layer.m_iHandle) {
            End(other);  // of the same sequence, which goes on with this one
        } else {
            qsStopSounds(other.m_iHandle);
        }
    }
    return true;
}

// From the least important sound that is no more important than this one, and of those from the oldest.
static void qsPatchStealVoice(const qsSoundPatch& patch) {
    qsLayerInstance* victim = nullptr;
    // For a patch of priority 5, with layers of priority 5 (900 ms), 2 (100 ms) and 2 (400 ms)
    // playing, the last one ends. Where all are more important, none does. Elapsed time starts
    // again with each loop, so age is that of the present pass.
    int lowest = patch.m_iPriority;
    for (qsLayerInstance& layer : s_xPlayer.m_axLayers) {
        auto its = layer.m_pxPatch.lock();
        if (!IsPlaying(layer) || !its || its->m_iPriority > lowest) continue;
        if (victim && its->m_iPriority == lowest && layer.m_fElapsed <= victim->m_fElapsed) continue;
        victim = &layer;
        lowest = its->m_iPriority;
    }
    if (victim) End(*victim);
}

static int TakeVoice(const qsLayerInstance& layer, const qsSoundPatch& patch, qsSampleRecord& sample) {
    const Request& request = layer.m_xRequest;
    uint32_t flags = request.m_iFlags;
    if (patch.m_bDry) flags |= qsDry;
    switch (request.m_ePlace) {
        case Request::Place::Fixed:
            return qsPlaySample3D(sample, request.m_xPosition, request.m_iVolume, flags, request.m_xRange);
        case Request::Place::Followed:
            return qsPlaySample3DTracked(sample, request.m_pxFollowed, request.m_iVolume, flags, request.m_xRange,
                                         request.m_fnPosition);
        default:
            return qsPlaySample(sample, request.m_iVolume, request.m_iPan, 0, flags);
    }
}

// What cannot be heard from here takes nobody's voice.
static int qsPatchLayerStart(const qsLayerInstance& layer, const qsSoundPatch& patch, qsSampleRecord& sample) {
    int voice = TakeVoice(layer, patch, sample);
    // Stealing helps only when the answer is -1 and all voices are taken. A sound too far away
    // gives -2, and one refused while a voice is free would be refused again.
    if (voice != qsNoVoice || qsHasFreeVoice()) return voice;
    qsPatchStealVoice(patch);
    return TakeVoice(layer, patch, sample);
}

static void Update(qsLayerInstance& layer, float milliseconds) {
    auto patch = layer.m_pxPatch.lock();
    auto sample = patch ? patch->m_axSlots[layer.m_iSlot].m_pxSample.lock() : nullptr;
    if (!sample) return End(layer);
    if (layer.m_bPaused) return;

    Console::SoundChange together;  // a voice is not heard before its values stand
    const qsSampleSlot& slot = patch->m_axSlots[layer.m_iSlot];
    const bool begins = layer.m_iVoice < 0, loops = sample->m_iPlayFlags & qsLoop;
    if (begins) {
        qsPatchRandomise(layer, slot);
        if (qsPatchCheckExclusive(layer, *patch)) layer.m_iVoice = qsPatchLayerStart(layer, *patch, *sample);
    } else {
        // The way along the sample grows with the pitch: 16 ms of a 2000 ms sample at twice its
        // rate make 16 / 2000 * 2 = 0.016. The rate is that of the last update, as the new one is
        // worked out further down.
        layer.m_fElapsed += milliseconds;
        // Without a length it is over at once.
        layer.m_fPlace +=
            slot.m_fLength > 0 ? milliseconds / slot.m_fLength * layer.m_fRateNow / float(slot.m_iRate) : 1;
        if (layer.m_fPlace >= 1) {
            layer.m_bEnded = !loops;  // its voice has until the next update to finish
            if (!loops) return;
            layer.m_fPlace = layer.m_fElapsed = 0;
        }
    }
    // The place ends a sample that plays once, so its voice is looked at only in its first update.
    // A loop has no such end and goes when its voice is free.
    if ((begins || loops) && qsGetVoiceState(layer.m_iVoice) == qsVoiceState::Free) return End(layer);
    qsPatchLayerUpdate(layer, slot);
}

// ---- Sequences

static bool HasChildren(const Owner& owner) {
    // Includes layers that have not begun yet and those played out but not yet removed. Stopped
    // ones have lost their owner and do not count.
    return std::ranges::count(s_xPlayer.m_axLayers, owner, &Sound::m_xOwner) > 0;
}

static void StartEntry(const qsSequenceInstance& sequence, const qsSequenceGroup& group, const qsSequenceEntry& entry,
                       const Owner& owner) {
    size_t choices = entry.m_apxPatches.size() + size_t(entry.m_iSilentChoices);
    if (choices == 0) return;
    // Patches and silences share the draw: with 3 patches and 1 silent choice, one time in 4
    // nothing starts.
    size_t choice = choices == 1 ? 0 : size_t(qkRandom()) % choices;
    if (choice >= entry.m_apxPatches.size()) return;
    auto patch = entry.m_apxPatches[choice].lock();
    if (!patch) return;
    Request request = sequence.m_xRequest;
    // A group volume of 128 under a full request gives 256 * 128 >> 8 = 128, and another 128 in a
    // sequence inside that one gives 64.
    request.m_iGroupVolume = std::clamp(request.m_iGroupVolume * group.m_iVolume >> 8, 0, INT16_MAX);
    Start(*patch, request, sequence.m_iHandle, owner);
}

// In whole milliseconds from the shortest on.
static float DrawDelay(const qsSequenceLayer& layer) {
    if (layer.m_fLongestDelay <= 0) return 0;
    // The longest delay itself is not drawn: 100 to 105 gives 100 to 104. If the longest is below
    // the shortest, the span is 0 and the shortest is taken.
    int span = Limit(layer.m_fLongestDelay - layer.m_fShortestDelay, 0, INT16_MAX);
    return span == 0 ? layer.m_fShortestDelay : layer.m_fShortestDelay + float(qkRandom() % span);
}

static void BeginLayer(GroupProgress& progress, const qsSequenceGroup& group) {
    progress.m_bFinished = progress.m_iLayer == group.m_axLayers.size();
    if (progress.m_bFinished) return;
    const qsSequenceLayer& layer = group.m_axLayers[progress.m_iLayer];
    // An empty layer has no entry that could set this, and would never end otherwise.
    progress.m_bHasBegun = layer.m_axEntries.empty();
    progress.m_fDelay = DrawDelay(layer);
    progress.m_fElapsed = 0;
}

static void Update(qsSequenceInstance& sequence, size_t index, const qsSequenceGroup& group, float milliseconds) {
    GroupProgress& progress = sequence.m_axGroups[index];
    if (progress.m_bFinished) return;
    if (!progress.m_bActive) {
        if (sequence.m_fElapsed < group.m_fStart) return;
        progress.m_bActive = true;
        return BeginLayer(progress, group);
    }
    const Owner owner{sequence.m_iNumber, index};
    // Tested before the delay, so an empty layer is left without waiting for its own.
    if (progress.m_bHasBegun && !HasChildren(owner)) {
        ++progress.m_iLayer;
        return BeginLayer(progress, group);
    }
    // The update that uses up the delay starts nothing yet, and what it has left over is lost: 20
    // ms at 16 ms an update goes to 4, then to -12, and entries begin with the third.
    if (progress.m_fDelay > 0) {
        progress.m_fDelay -= milliseconds;
        return;
    }
    float from = progress.m_fElapsed;
    float to = progress.m_fElapsed = from + milliseconds;
    for (const qsSequenceEntry& entry : group.m_axLayers[progress.m_iLayer].m_axEntries) {
        // The end of the span belongs to the next update, so an entry is not taken twice: with
        // steps of 16 ms, one at 16 is left out of 0 to 16 and taken in 16 to 32.
        if (entry.m_fTime < from || entry.m_fTime >= to) continue;
        StartEntry(sequence, group, entry, owner);
        // Set for a silent draw too, so that the layer can end.
        progress.m_bHasBegun = true;
    }
}

static void Update(qsSequenceInstance& sequence, float milliseconds) {
    auto patch = sequence.m_pxPatch.lock();
    if (!patch) return End(sequence);
    if (sequence.m_bPaused) return;
    // The sequence may have been started in the middle of the time that has passed, so its first
    // update does not count it.
    if (!std::exchange(sequence.m_bBegun, true)) return;
    if (std::ranges::all_of(sequence.m_axGroups, &GroupProgress::m_bFinished)) return End(sequence);
    sequence.m_fElapsed += milliseconds;
    for (size_t i = 0; i < patch->m_axGroups.size(); ++i) Update(sequence, i, patch->m_axGroups[i], milliseconds);
}

void qsUpdateSounds() {
    Console::Ticks now = Console::Now(), passed = now - std::exchange(s_xPlayer.m_iLastUpdate, now);
    auto milliseconds = float(double(passed) * 1000 / Console::TicksPerSecond);
    for (qsSequenceInstance& sequence : s_xPlayer.m_axSequences) {
        if (!sequence.m_bEnded) Update(sequence, milliseconds);
    }
    s_xPlayer.m_axSequences.remove_if([](const Sound& sequence) { return sequence.m_bEnded; });
    for (auto layer = s_xPlayer.m_axLayers.begin(); layer != s_xPlayer.m_axLayers.end();) {
        if (layer->m_bEnded) {
            // Ends the voice of a sample that has played out. For one that was stopped already
            // this does nothing.
            qsStopVoice(layer->m_iVoice);
            layer = s_xPlayer.m_axLayers.erase(layer);
        } else {
            Update(*layer++, milliseconds);
        }
    }
}
