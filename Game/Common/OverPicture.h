// What lies over the picture. Each thing says in every frame where it is to lie. Where something lies that matters more
// it waits, goes or moves elsewhere.
#pragma once

#include "Veltra/Overlays/Overlay.h"

class CVCamera;

// What matters most comes first.
enum class COver { Question, Photo, Face, PlaceName, TaskName, TaskCounts, Counters, PhoneSign, Chased, Remark, Count };

inline constexpr CVOverlayRectangle CScreen{-320, 320, 240, -240}, CBanner{-202, 114, 206, 170};

// False: there is no room for it now.
bool CLieOver(COver what, const CVOverlayRectangle& place);

// How much it would hide there of what matters more, in square units.
float CGetHidden(COver what, const CVOverlayRectangle& place);

float CGetSharedArea(const CVOverlayRectangle& a, const CVOverlayRectangle& b);

// Behind that point of the screen, where things are seen so many times as large as they are.
qmVector CFindBehind(const CVCamera& lens, float x, float y, float scale);

// Where something caught is on its way from there to its counter, before all else that is seen. part: 0 to 1
qmVector CFlyToCounter(const CVWorldNode* counter, const qmVector& from, float part);

// ---- Where figures are in the picture. Who isn't before the lens is far out on his side.

CVOverlayRectangle CFindOnScreen(const CVWorldNode& figure, const qmVector& inFigure, float halfWidth,
                                 float halfHeight);
qmVector CFindFace(const CVWorldNode& figure);  // as the figure sees it
CVOverlayRectangle CFindHead(const CVWorldNode& figure);
