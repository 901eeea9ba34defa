// Speaks the lines of its table on a track of their own.
#pragma once

#include <array>
#include <deque>
#include <optional>
#include <string>
#include <unordered_map>

#include "Game/Common/Speech.h"
#include "Game/Common/SpeechRecords.h"
#include "Game/Progress/Ids.h"
#include "Veltra/Resources/StringTableResource.h"
#include "Veltra/Sound/SoundManager.h"
#include "Veltra/World/Nodes/DataTable.h"

// Declares the voice manager, a table node that updates each frame and holds one spoken line, a
// queue of waiting ones and the load state of sixteen voice groups. The rows a Line points to
// belong to the table, while the options, stream and lip values are its own, so a line can be
// moved between queue, m_xSpoken and a local variable.
class CVPackage;
struct CVPackageSlotGroup;

struct CVoicePackages {
    const char *m_sLips, *m_sVoices;  // null: its sounds are with those of another group
};

class CVoiceManager : public CVWorldNodeDataTable, public CVSingleton<CVoiceManager> {
public:
    CVoiceManager() { m_bWantsUpdate = true; }

    void Link() override;
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

    // ---- As Speech.h has them

    bool QueueLine(int line, const CSpeechOptions& options);
    // With false the waiting lines stay, and the next one starts in a later Update.
    void Stop(bool withQueue);
    void FlushCallbacks();  // of all that wait
    int GetPlayingLine() const { return m_xSpoken ? int(m_xSpoken->m_pxRow->m_iLine) : CNoVoiceLine; }
    const CVWorldNode* GetSpeaker() const { return m_xSpoken ? m_xSpoken->m_xOptions.m_xSpeaker.Get() : nullptr; }
    // Also true while lines only wait, so it can hold when GetPlayingLine gives CNoVoiceLine.
    bool IsBusy() const { return m_xSpoken || !m_axWaiting.empty(); }

    Name m_xSeasonTexts;

private:
    struct Group {
        bool m_bLoaded = false;
        CVPackage* m_pxLips = nullptr;
        // The name Load tried last; Unload needs the same one.
        std::string m_sVoices;
    };
    struct Line {
        const CECVoiceDTHeader* m_pxRow;
        CSpeechOptions m_xOptions;
        // Null until PlayLine gets one, and still null in a line that ends unspoken.
        Ref<CVPlayingStream> m_pxStream;
        bool m_bHeard = false;
        float m_fSilence = 0;  // seconds until then
        CLipValues m_xLips;
    };

    bool LosesVoice(const Line& line) const;  // nobody keeps its group any more
    void UpdateGroups();
    void Load(Group& group, const CVoicePackages& packages);
    void Unload(Group& group);

    bool PlayLine(Line& line);
    void StartNext();
    void GoOn(Line& line);
    // Static, as the line has already left the manager's members when this runs.
    static void End(Line& line);
    static void Tell(const Line& line, CSpeechEvent::State state);
    static CLipValues GetLipValues(const Line& line);
    Ref<CVStringTableResource> FindTexts(Name key);
    void UpdateSubtitle();

    std::unordered_map<int, const CECVoiceDTHeader*> m_apxLines;
    // A static_assert in UpdateGroups ties the size to the list of packages.
    std::array<Group, 16> m_axGroups;
    CVoiceGroup m_xOwnGroup;
    CVPackageSlotGroup* m_pxLipSlots = nullptr;

    std::optional<Line> m_xSpoken;
    std::deque<Line> m_axWaiting;
    bool m_bPaused = false;
    const CECVoiceDTHeader* m_pxSubtitled = nullptr;  // whose text is shown
    Ref<CVStringTableResource> m_pxTexts;             // where it stands
};
