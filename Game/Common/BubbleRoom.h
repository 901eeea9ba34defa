// Where a speech bubble has room: near the head of whoever speaks and nobody else's, hiding no face and least of all
// else.
#pragma once

#include <optional>
#include <vector>

#include "Veltra/Overlays/Overlay.h"

CVOverlayRectangle CFindBareFace(const CVWorldNode& figure);  // without the hair: a bubble may touch that

class CBubbleRoom {
public:
    // Screens that aren't the city have the left half free.
    CBubbleRoom(const CVWorldNode& speaker, const CVOverlayRectangle& head, bool isInCity);

    // ---- Places are those of its middle

    qmVector GetSpeaker() const;
    qmVector KeepWithin(const qmVector& place, float halfWidth, float halfHeight) const;
    // Than this one, and clearly so if it stands there already. None: it is the best.
    std::optional<qmVector> FindBetter(const qmVector& place, bool isThere, float halfWidth, float halfHeight) const;

    bool SeemsAnothers(const CVOverlayRectangle& place) const;  // who stands nearer to it than the speaker

private:
    float GetGapToSpeaker(const CVOverlayRectangle& place) const;
    void ListFigures(const CVWorldNode& speaker);
    float GetCost(const CVOverlayRectangle& place) const;

    CVOverlayRectangle m_xHead, m_xFree;
    struct Hidden {
        CVOverlayRectangle m_xPlace;
        float m_fWeight;
    };
    std::vector<Hidden> m_axFigures;
    std::vector<CVOverlayRectangle> m_axOthers;  // who mustn't seem to talk
};
