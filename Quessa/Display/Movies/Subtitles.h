// Subtitles of a movie: when each is due, and how they are shown.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Quessa/Display/Text/Font.h"

// The two texts are names that only the game understands.
struct qdSubtitleEvent {
    float m_fStart = 0, m_fDuration = 0;  // milliseconds, from the first picture on
    qColour m_xColour{0, 0, 0, 0};        // without alpha: white
    std::string m_sFirst, m_sSecond;
};

struct qdSubtitles : qkResource, qkHeapObject<qkModule::qDisplay> {
    std::vector<qdSubtitleEvent> m_axEntries;  // in the order of their start
};
std::unique_ptr<qkResource> qdLoadSubtitles(ByteReader data, const qkResourceOrigin& origin);

// Turns them on for the next movie. When a subtitle is due the callback answers with the text to show, or an empty one.
// False, with nothing changed, when one of the three is missing.
using qdSubtitleCallback = std::function<std::u16string(const qdSubtitleEvent&)>;
bool qdSetSubtitles(const qdSubtitles* subtitles, const qdFont* font, qdSubtitleCallback callback);
void qdClearSubtitles();
bool qdHasSubtitles();

// Colour and place of the box behind the text: its top left corner in pixels from the screen's centre. A negative
// channel keeps its value.
void qdSetSubtitleStyle(int red, int green, int blue, int alpha, float x, float y, float width, float height);

// For the movie player, after each picture. False while there are none.
bool qdDrawSubtitles(float millisecondsSinceLast);
