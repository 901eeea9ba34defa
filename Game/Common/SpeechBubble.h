// What somebody says by the way stands beside him, wherever it hides no face and least of all else.
#pragma once

#include <optional>

#include "Veltra/Overlays/StringOverlay.h"

class CBubbleRoom;

class CSpeechBubble {
public:
    explicit CSpeechBubble(const CVWorldNode& voices) : m_xVoices(voices) {}

    CVWorldNodeStringOverlay* FindText() const;
    bool GivesWay(const CVWorldNode& speaker) const;  // in the city: his words are better read elsewhere

    // Once a frame. Without a speaker it is hidden; with a new text it opens where he is now. Screens that aren't the
    // city have the left half free.
    void Update(const CVWorldNode* speaker, bool isNew, bool isInCity);

private:
    CVWorldNodeOverlay* Find(const char* name) const;
    bool Place(CVWorldNodeOverlay& bubble, const CBubbleRoom& room);
    void PointTo(const qmVector& head, float halfWidth, float halfHeight);

    const CVWorldNode& m_xVoices;
    bool m_bHidden = true, m_bUnseen = false;
    bool m_bSeemsAnothers = false;             // it has no better place
    const CVWorldNode* m_pxSpeaker = nullptr;  // the last one; only to be compared
    std::optional<qmVector> m_xAside;          // of his head: where it is to be
    qmVector m_xFace, m_xPlace;
};
