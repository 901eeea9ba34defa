// Subtitles of the next movie.
#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "Quessa/Display/Text.h"

struct qdSubtitles;

// Two texts of the resource's own that only the callback understands. It answers with the text to show, or an empty
// one.
struct qdSubtitleEvent {
    float m_fTime;  // milliseconds from the first frame
    std::string_view m_sFirst, m_sSecond;
};
using qdSubtitleCallback = std::function<std::u16string(const qdSubtitleEvent&)>;

bool qdSetSubtitles(const qdSubtitles* subtitles, const qdFont* font, qdSubtitleCallback callback);
void qdClearSubtitles();

// A negative channel keeps its value.
void qdSetSubtitleStyle(int red, int green, int blue, int alpha, float x, float y, float width, float height);
std::unique_ptr<qkResource> qdLoadSubtitles(ByteReader data, const qkResourceOrigin& origin);
