// Speaks the lines of its table on a track of their own.
#pragma once

#include <array>
#include <deque>
#include <optional>
#include <string>
#include <unordered_map>

#include "Game/Common/EventListener.h"
#include "Game/Common/Speech.h"
#include "Game/Common/SpeechRecords.h"
#include "Game/Common/SpokenText.h"
#include "Game/Progress/Ids.h"
#include "Veltra/Resources/StringTableResource.h"
#include "Veltra/Sound/SoundManager.h"
#include "Veltra/World/Nodes/DataTable.h"

class CVPackage;
struct CVPackageSlotGroup;

struct CVoicePackages {
    const char *m_sLips, *m_sVoices;  // null: its sounds are with those of another group
};

class CVoiceManager : public CVWorldNodeDataTable, public CVSingleton<CVoiceManager> {
public:
    CVoiceManager() { m_bWantsUpdate = true; }

    void Link() override;
    void Join() override;
    void Leave() override;
    void Update() override;

    // ---- As Speech.h has them

    bool Say(int line, const CSpeechOptions& options);
    void Stop(bool withQueue);
    void DropWaiting();
    void Silence(const CVWorldNode& speaker);
    void HushRemarks(const CVWorldNode& speaker);
    int GetLine() const { return m_xSpoken ? int(m_xSpoken->m_pxRow->m_iLine) : CNoVoiceLine; }
    bool IsBusy(bool countsRemarks) const;
    Name GetSubtitle(int line) const;
    bool IsTextShown() const { return m_xText.IsShown(); }
    Ref<CVStringTableResource> FindTexts(const ECTextRef& text);

    Name m_xSeasonTexts;

private:
    struct Group {
        bool m_bLoaded = false;
        CVPackage* m_pxLips = nullptr;
        std::string m_sVoices;
    };
    struct Line {
        bool IsRemark() const { return m_xOptions.IsRemark(); }

        const CECVoiceDTHeader* m_pxRow;
        CSpeechOptions m_xOptions;
        Ref<CVPlayingStream> m_pxStream;
        bool m_bHeard = false;
        float m_fSilence = 0;  // seconds until then
        qmVector m_xPlace;     // of the girl when it began to wait
        int m_iMouth = 0, m_iFeeling = CSpeechEvent::NoFeeling;
    };

    bool LosesVoice(const Line& line) const;  // nobody keeps its group any more
    void UpdateGroups();
    void Load(Group& group, const CVoicePackages& packages);
    void Unload(Group& group);

    bool Start(Line& line);
    void DropOutdatedRemarks();
    bool IsRemarkToWait();
    void ForgetRemarks();
    void StartNext();
    void GoOn(Line& line);
    static void End(Line& line);
    static void Tell(const Line& line, CSpeechEvent::State state);
    static void MoveFace(Line& line);

    std::unordered_map<int, const CECVoiceDTHeader*> m_apxLines;
    std::array<Group, 16> m_axGroups;
    CVoiceGroup m_xOwnGroup;
    CVPackageSlotGroup* m_pxLipSlots = nullptr;

    CEventListener m_xDoor{"sectorteleport", [this](const qkEvent&) { ForgetRemarks(); }};
    std::optional<Line> m_xSpoken;
    std::deque<Line> m_axWaiting;
    bool m_bPaused = false;
    float m_fQuiet = 0;  // seconds since there was a text
    CSpokenText m_xText{*this};
};
