// What somebody says by the way stands beside the played girl, on the speaker's side: so one sees who says it, and it
// covers neither her nor the arrow over her.
#pragma once

#include "Veltra/Overlays/StringOverlay.h"

class CSpeechBubble {
public:
    explicit CSpeechBubble(const CVWorldNode& voices) : m_xVoices(voices) {}

    CVWorldNodeStringOverlay* FindText() const;

    // Once a frame. Without a speaker it is hidden; with a new text it opens where he is now. Screens that aren't the
    // city have the left half free.
    void Update(const CVWorldNode* speaker, bool isNew, bool isInCity);

private:
    CVWorldNodeOverlay* Find(const char* name) const;
    void Place(CVWorldNodeOverlay& bubble, const qmVector& head, bool isInCity, bool atOnce);

    const CVWorldNode& m_xVoices;
    bool m_bHidden = true, m_bUnseen = false;
    float m_fSide = 1;  // of the screen: -1 is left
    bool m_bAtFeet = false;
    qmVector m_xPlace;
};
