/*
 * Speaks one line at a time from a table, lets others wait in a queue, and loads the packages that
 * their sounds and lip data come from. Link maps line numbers to rows; QueueLine adds to the queue
 * or replaces m_xSpoken at once. Each frame Update drops a line whose speaker's sector or group is
 * gone, matches the groups to the handles held, moves the spoken line on, starts the next and sets
 * the subtitle. A line that was started or queued leaves through End, which fades its stream out,
 * tells the speaker and runs the callback.
 */
#include "Game/Common/VoiceManager.h"

#include <algorithm>

#include "Game/Common/Flow.h"
#include "Game/Common/HelpOverlay.h"
#include "Game/Common/Locks.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Game/World/NodeWalks.h"
#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Sound/LipSync.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/World/WorldMode.h"

namespace {

constexpr const char* TrackName = "__voice__";
constexpr Name Track = TrackName, LipSlots = "voicelip";

// The place in this list is the group number that CKeepVoices takes and that rows hold in
// m_iGroup, so a new entry belongs at the end and m_axGroups must grow with it.
constexpr CVoicePackages Packages[] = {
    {"VoiceLip_Facepaint", nullptr},           {"VoiceLip_Generic", "voicegen"},
    {"VoiceLip_MiniGames_Generic", nullptr},   {"VoiceLip_MiniGames_Pairs", nullptr},
    {"VoiceLip_MiniGames_CardStats", nullptr}, {"VoiceLip_MiniGames_TreatMaker", nullptr},
    {"VoiceLip_PetCompetition", nullptr},      {"VoiceLip_Season1", "VoiceS1G"},
    {"VoiceLip_Season2", "VoiceS2G"},          {"VoiceLip_Season3", "VoiceS3G"},
    {"VoiceLip_ShopDPlaza", nullptr},          {"VoiceLip_ShopFashProm", nullptr},
    {"VoiceLip_ShopFlorida", nullptr},         {"VoiceLip_ShopMall", nullptr},
    {"VoiceLip_ShopNewYork", nullptr},         {"VoiceLip_TShirt", nullptr},
};

// Weak, so a group counts as kept just as long as somebody holds a CVoiceGroup for it. Nothing is
// unloaded when the last handle goes; UpdateGroups notices that later.
std::array<std::weak_ptr<const int>, std::size(Packages)> s_axKeptGroups;

}  // namespace

// ---- Its life

void CVoiceManager::Link() {
    CVWorldNodeDataTable::Link();
    for (const Ref<CECEntityClass>& entry : m_apxRows) {
        const auto* row = dynamic_cast<const CECVoiceDTHeader*>(entry.Get());
        if (!row) continue;
        if (row->m_iLine >= 0 && row->m_iLine < CNoVoiceLine && row->m_iSound) {
            // If two rows have the same number, the later one wins.
            m_apxLines[row->m_iLine] = row;
        } else {
            qkPrintf("%s: line %d has no place or no sound\n", GetName().c_str(), int(row->m_iLine));
        }
    }
}

void CVoiceManager::Resolve() {
    CVWorldNodeDataTable::Resolve();
    m_pxLipSlots = &CVPackageManager::Get().AddSlotGroup(LipSlots, 4);
    CVSoundManager::Get().PlayMusic(TrackName, 1);
    // Holding group 1 keeps the generic voices loaded for as long as the manager is resolved.
    m_xOwnGroup = CKeepVoices(1);
}

void CVoiceManager::Unresolve() {
    m_apxLines.clear();  // so that callbacks can't say further lines
    Stop(true);
    m_xOwnGroup = nullptr;
    // This doesn't ask who still holds a handle: every loaded group goes, and Stop above has
    // already let go of the streams.
    for (Group& group : m_axGroups) Unload(group);
    CVSoundManager::Get().StopMusic(Track, 1);
    if (m_pxLipSlots) CVPackageManager::Get().ReleaseSlotGroup(*m_pxLipSlots);
    CVWorldNodeDataTable::Unresolve();
}

void CVoiceManager::Update() {
    CVWorldNodeDataTable::Update();
    const CVWorldNode* speaker = GetSpeaker();
    const bool isLeftBehind = speaker && !speaker->GetSector()->IsLoaded();
    // Must come before UpdateGroups, which unloads the packages of a group that nobody keeps: the
    // line has to end while its sound is still there.
    if (isLeftBehind || (m_xSpoken && LosesVoice(*m_xSpoken))) Stop(false);
    UpdateGroups();
    CVSoundManager& sound = CVSoundManager::Get();
    bool isPaused = CLock::IsLocked(CLocked::Voices);
    // The exchange lets the track be paused or resumed only in the frame in which the lock
    // changes.
    if (isPaused != std::exchange(m_bPaused, isPaused)) isPaused ? sound.PauseMusic(Track) : sound.ResumeMusic(Track);
    if (const CProgress* progress = CProgress::Find()) sound.SetMusicVolume(Track, progress->GetSpeechVolume());
    if (!isPaused) {
        if (m_xSpoken) GoOn(*m_xSpoken);
        // Asked again because GoOn may have ended the line, and because its callback may already
        // have started another.
        if (!m_xSpoken) StartNext();
    }
    UpdateSubtitle();
}

// ---- Groups

CVoiceGroup CKeepVoices(int group) {
    if (group < 0 || group >= int(std::size(Packages))) return nullptr;
    // All holders of a group share one object. A new one is made only when the last has gone, so
    // the group expires only when every copy is released.
    CVoiceGroup kept = s_axKeptGroups[size_t(group)].lock();
    if (!kept) kept = std::make_shared<const int>(group);
    s_axKeptGroups[size_t(group)] = kept;
    return kept;
}

bool CVoiceManager::LosesVoice(const Line& line) const {
    const auto group = size_t(line.m_pxRow->m_iGroup);
    // A group that isn't loaded can't be lost, and a negative number becomes a huge one here and
    // fails the first test. Such lines are left to play.
    return group < m_axGroups.size() && m_axGroups[group].m_bLoaded && s_axKeptGroups[group].expired();
}

void CVoiceManager::UpdateGroups() {
    static_assert(std::size(Packages) == std::tuple_size_v<decltype(m_axGroups)>);
    for (size_t i = 0; i < m_axGroups.size(); ++i) {
        bool isKept = !s_axKeptGroups[i].expired();
        if (isKept == m_axGroups[i].m_bLoaded) continue;
        if (isKept)
            Load(m_axGroups[i], Packages[i]);
        else
            Unload(m_axGroups[i]);
    }
}

void CVoiceManager::Load(Group& group, const CVoicePackages& packages) {
    group.m_bLoaded = true;
    group.m_pxLips = &CVPackageManager::Get().FindOrAddPackage(packages.m_sLips);
    group.m_pxLips->m_xSlotGroup = LipSlots;
    CVPackageManager::Get().Request(*group.m_pxLips, CVAwaited, &GetWorld());
    if (!packages.m_sVoices) return;
    // Some languages have voices of their own, in a folder named after them.
    std::string name = packages.m_sVoices, own = std::string(qkLanguageCode(qkGetLanguage())) + "\\" + name;
    // The language's own folder is tried first. m_sVoices keeps the name tried last, so that
    // Unload names the package that was loaded.
    for (const std::string& file : {own, name}) {
        group.m_sVoices = file;
        if (CVSoundManager::Get().LoadStreamPackage(file)) return;
    }
}

void CVoiceManager::Unload(Group& group) {
    if (!group.m_bLoaded) return;
    CVPackageManager::Get().Request(*group.m_pxLips, 0, &GetWorld());
    CVSoundManager::Get().UnloadStreamPackage(group.m_sVoices);
    group = {};
}

// ---- Lines

// Callbacks may say the next line at once, so they are called last.
bool CVoiceManager::QueueLine(int number, const CSpeechOptions& options) {
    const auto row = m_apxLines.find(number);
    // False means that the line is dropped, and then its own callback is never called. That also
    // holds below when the sound doesn't start.
    if (row == m_apxLines.end() || (CFlow::Find() && CFlow::Get().IsQuitting())) return false;
    Line line{row->second, options};
    if (options.m_bQueued) {
        constexpr size_t MostWaiting = 10;
        if (m_axWaiting.size() == MostWaiting) return false;
        m_axWaiting.push_back(std::move(line));
        return true;
    }
    // Equal priority is enough to interrupt: 2 replaces 2, but 1 doesn't. The priorities of
    // waiting lines aren't looked at; they all end when a line cuts in.
    if (m_xSpoken && options.m_iPriority < m_xSpoken->m_xOptions.m_iPriority) return false;
    // The old lines are taken out before anything else, so a callback that says or queues a line
    // finds the new state, and what it adds isn't swept away with the old.
    std::optional<Line> before = std::exchange(m_xSpoken, std::nullopt);
    std::deque<Line> waiting = std::exchange(m_axWaiting, {});
    const bool starts = PlayLine(line);
    if (starts) m_xSpoken = std::move(line);
    if (before) End(*before);
    for (Line& other : waiting) End(other);
    return starts;
}

void CVoiceManager::Stop(bool withQueue) {
    std::optional<Line> before = std::exchange(m_xSpoken, std::nullopt);
    std::deque<Line> waiting;
    if (withQueue) waiting.swap(m_axWaiting);
    if (before) End(*before);
    for (Line& other : waiting) End(other);
}

void CVoiceManager::FlushCallbacks() {
    // The queue is emptied first, so lines that callbacks add stay in it. The line being spoken
    // goes on.
    for (Line& line : std::exchange(m_axWaiting, {})) End(line);
}

bool CVoiceManager::PlayLine(Line& line) {
    // A group may have been taken up since the last Update, so its package is asked for before its
    // sound is.
    UpdateGroups();
    line.m_pxStream = CVSoundManager::Get().PlayStream(line.m_pxRow->m_iSound, Track,
                                                       {.m_eStart = CVStreamStart::Immediate, .m_bKeepOthers = true});
    return line.m_pxStream.Get();
}

void CVoiceManager::StartNext() {
    // The callback of a line without a sound may say it again. That one waits for the next frame.
    for (size_t count = m_axWaiting.size(); count > 0 && !m_xSpoken && !m_axWaiting.empty(); --count) {
        Line next = std::move(m_axWaiting.front());
        m_axWaiting.pop_front();
        if (PlayLine(next)) {
            m_xSpoken = std::move(next);
        } else {
            End(next);
        }
    }
}

void CVoiceManager::GoOn(Line& line) {
    constexpr float LongestSilence = 2;  // a sound that doesn't come must not silence the game
    // Time left falls below the full length only once some of the sound has been played.
    bool isHeard = line.m_pxStream->GetTimeLeft() < line.m_pxStream->GetDuration();
    bool isDiscBusy = CVPackageManager::Get().IsBusy();
    // Time spent on loading isn't counted: after three seconds of a busy disc and one idle second,
    // m_fSilence is 1 and the line still waits.
    if (!isHeard && !isDiscBusy) line.m_fSilence += g_fFrameTime;
    if (line.m_fSilence > LongestSilence) qkPrintf("Line %d never came\n", int(line.m_pxRow->m_iLine));
    if (line.m_pxStream->IsOver() || line.m_fSilence > LongestSilence) {
        // The parameter refers to what m_xSpoken holds, so the line is moved out before the reset.
        // End then works on the copy, and its callback may fill m_xSpoken anew.
        Line over = std::move(line);
        m_xSpoken.reset();
        return End(over);
    }
    if (!isHeard) return;
    if (!line.m_bHeard) qkPrintf("Line %d is heard\n", int(line.m_pxRow->m_iLine));
    line.m_xLips = GetLipValues(line);
    // The exchange returns the old flag: the first time gives Starts, each later frame Goes.
    Tell(line, std::exchange(line.m_bHeard, true) ? CSpeechEvent::Goes : CSpeechEvent::Starts);
}

void CVoiceManager::End(Line& line) {
    if (line.m_pxStream) CVSoundManager::Get().FadeOut(line.m_pxStream, 0);
    line.m_xLips = {};
    // A line that was never heard told no Starts, so it tells no Ends either. Its callback runs
    // all the same, so whoever waits for it goes on.
    if (line.m_bHeard) Tell(line, CSpeechEvent::Ends);
    if (line.m_xOptions.m_fnWhenOver) line.m_xOptions.m_fnWhenOver();
}

void CVoiceManager::Tell(const Line& line, CSpeechEvent::State state) {
    if (auto* speaker = line.m_xOptions.m_xSpeaker.As<CSpeaker>())
        speaker->OnSpeech({state, line.m_pxRow->m_iLine, line.m_xLips});
}

// The mouth changes its shape often enough to look like speech, and shuts while the voice is silent.
CLipValues CVoiceManager::GetLipValues(const Line& line) {
    const auto* lips = qkFindResource<qsLipSync>(qkResourceKind::LipSync, line.m_pxRow->m_iSound);
    const float time = line.m_pxStream->GetDuration() - line.m_pxStream->GetTimeLeft();
    // The lip data counts 1024 steps to the second: 1.5 seconds in, the value at 1536 is read.
    const std::optional<qsMouth> mouth = lips ? qsGetLipSyncValue(*lips, time * 1024) : std::nullopt;
    constexpr int Quiet = 5;
    constexpr float LastShape = 11025;
    if (!mouth) return {.m_iMouth = 0};  // m
    CLipValues values{.m_iMouth = line.m_xLips.m_iMouth,
                      .m_fOpening = float(mouth->m_iOpening) / float(std::max(lips->m_iScale, 1)),
                      .m_fShape = float(std::max(mouth->m_iViseme, 0)) / LastShape};
    // A new mouth is drawn in about four frames of ten, and at once from MouthShut; otherwise the
    // last one stays. An opening of 3 gives mouth 0, one of 40 gives 1, 2 or 3.
    if (values.m_iMouth == CLipValues::MouthShut || qkRandom() % 10 < 4)
        values.m_iMouth = mouth->m_iOpening <= Quiet ? 0 : 1 + qkRandom() % 3;
    return values;
}

// ---- Subtitles

// Lines whose text is shown even when the player has turned subtitles off.
static bool IsSpecialLine(int line) {
    // Must stay in ascending order, because binary_search relies on it.
    static constexpr int Lines[] = {382, 383, 384, 385, 386, 405, 407, 410, 435, 737, 754, 755, 756, 771, 791,
                                    792, 794, 795, 796, 841, 842, 843, 844, 845, 846, 847, 848, 922, 1079};
    return std::ranges::binary_search(Lines, line);
}

// The manager's own table, or else the season's.
Ref<CVStringTableResource> CVoiceManager::FindTexts(Name key) {
    const auto request = [this](Name table) {
        return Request(MakeRef<CVStringTableResource>(CVAnyPackage, table), CVResourceSource::Any, true);
    };
    const auto* settings = GetEntityClass<CECVoiceManager>();
    auto texts = settings ? request(settings->m_pxSubtitles.m_iName) : nullptr;
    // The season's table is taken only if there is one and the manager's own is missing or lacks
    // the key.
    return m_xSeasonTexts && !(texts && texts->FindString(key)) ? request(m_xSeasonTexts) : texts;
}

void CVoiceManager::UpdateSubtitle() {
    auto* subtitle = dynamic_cast<CVWorldNodeStringOverlay*>(GetWorld().FindNode("Subtitle"));
    if (!subtitle) return;
    const CECVoiceDTHeader* row = m_xSpoken && m_xSpoken->m_bHeard ? m_xSpoken->m_pxRow : nullptr;
    // The table is looked up only when the row changes. Null is stored too, so the same line said
    // again after a pause is set up afresh.
    if (row != std::exchange(m_pxSubtitled, row) && row) {
        m_pxTexts = FindTexts(row->m_xSubtitle.m_iKey);
        subtitle->SetStringTable(m_pxTexts, row->m_xSubtitle.m_iKey);
        subtitle->FadeColour(128, 128, 128, 128);
    }
    const CProgress* progress = CProgress::Find();
    const bool isWanted = !progress || progress->GetSubtitleSetting() || (row && IsSpecialLine(row->m_iLine));
    // Without a text the node is hidden, even for a special line.
    const bool hasText = row && m_pxTexts && m_pxTexts->FindString(row->m_xSubtitle.m_iKey);
    CNodeSetVisibleRecursive(subtitle, hasText && isWanted && !CLock::IsLocked(CLocked::Subtitles));
}
