// The text of the line that is spoken: beside whoever says it by the way, else at the edge of the picture. It stays
// long enough for a child to read it, however short the voice is.
#pragma once

#include <string>
#include <vector>

#include "Game/Common/Speech.h"
#include "Game/Common/SpeechBubble.h"
#include "Game/Common/SpeechRecords.h"
#include "Veltra/Resources/StringTableResource.h"

class CVoiceManager;

class CSpokenText {
public:
    explicit CSpokenText(CVoiceManager& voices);

    // Once a frame, with the line that is heard now and how it is said, or null.
    void Update(const CECVoiceDTHeader* heard, const CSpeechOptions* said, bool isPaused);
    void End();

    bool IsThere() const { return m_pxRow; }
    bool IsShown() const { return m_pxRow && m_fReadingTime > 0; }
    bool IsRead() const;
    bool IsInPassing() const { return bool(m_xPasser); }
    bool Matters() const { return m_bMatters; }  // it isn't a remark

private:
    void Begin(const CSpeechOptions& said, bool hasBubble);
    bool IsLeftBehind() const;
    bool MovesToEdge();
    std::u16string FillIn(std::u16string words);
    bool UpdateReadingTime(const std::u16string& text);
    void PlaceAtEdge(CVWorldNodeOverlay& subtitle);
    void ShowBand(CVWorldNodeStringOverlay& subtitle, bool isNext) const;

    CVoiceManager& m_xVoices;
    const CECVoiceDTHeader* m_pxRow = nullptr;  // of the line
    Ref<CVStringTableResource> m_pxTexts;
    float m_fTime = 0, m_fReadingTime = 0;  // seconds: for which it has stood, and should stand
    bool m_bLow = false, m_bAbove = false, m_bInBubble = false, m_bMatters = false;
    bool m_bInCaptions = false;  // a few words at a time
    std::vector<std::u16string> m_asCaptions;
    size_t m_iCaption = 0;
    std::u16string m_sCaller;  // who isn't beside her

    CSpeechBubble m_xBubble;
    ECNodeRef m_xBubbleOwner;  // who may be gone before his text
    ECNodeRef m_xPasser;       // who said that by the way; or none
};
