// What somebody says by the way stands beside him, wherever it hides no face and least of all else.
#pragma once

#include "Veltra/Overlays/StringOverlay.h"

class CSpeechBubble {
public:
    explicit CSpeechBubble(const CVWorldNode& voices) : m_xVoices(voices) {}

    CVWorldNodeStringOverlay* FindText() const;
    static bool GivesWay(const CVWorldNode& speaker);  // in the city: his words are better read elsewhere

    // Once a frame. Without a speaker it is hidden; with a new text it opens where he is now. Screens that aren't the
    // city have the left half free.
    void Update(const CVWorldNode* speaker, bool isNew, bool isInCity);

private:
    struct Hidden {
        CVOverlayRectangle m_xPlace;
        float m_fWeight;
    };
    static std::vector<Hidden> ListFigures(const CVWorldNode& speaker);

    CVWorldNodeOverlay* Find(const char* name) const;
    size_t ChooseSide(const std::vector<CVOverlayRectangle>& places, const std::vector<Hidden>& figures,
                      bool saysMore) const;
    void Place(CVWorldNodeOverlay& bubble, const CVOverlayRectangle& place, const CVOverlayRectangle& head);
    void PointTo(const qmVector& head, float halfWidth, float halfHeight);

    const CVWorldNode& m_xVoices;
    bool m_bHidden = true, m_bUnseen = false;
    const CVWorldNode* m_pxSpeaker = nullptr;  // the last one; only to be compared
    size_t m_iSide = 0;                        // of his head
    qmVector m_xFace, m_xPlace;
};
