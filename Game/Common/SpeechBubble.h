// What somebody says by the way stands beside him, wherever it hides no face and least of all else.
#pragma once

#include <optional>
#include <vector>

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
        bool m_bOther = false;  // the head of somebody else, who mustn't seem to talk
    };
    static std::vector<Hidden> ListFigures(const CVWorldNode& speaker);

    CVWorldNodeOverlay* Find(const char* name) const;
    bool Place(CVWorldNodeOverlay& bubble, const CVOverlayRectangle& head, std::vector<Hidden> figures, bool isInCity);
    static float GetCost(const CVOverlayRectangle& place, const CVOverlayRectangle& head,
                         const std::vector<Hidden>& figures);
    void PointTo(const qmVector& head, float halfWidth, float halfHeight);

    const CVWorldNode& m_xVoices;
    bool m_bHidden = true, m_bUnseen = false;
    const CVWorldNode* m_pxSpeaker = nullptr;  // the last one; only to be compared
    std::optional<qmVector> m_xAside;          // of his head: where it is to be
    qmVector m_xFace, m_xPlace;
};
