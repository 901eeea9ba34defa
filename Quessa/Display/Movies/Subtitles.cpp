/*
 * Unpacks a movie's subtitle table and shows its entries over the running movie. One static show
 * holds the borrowed table and font, the callback and a clock that starts at zero when it is set.
 * Each draw call takes at most one due entry, lets the callback turn it into text, draws that text
 * on its box and then moves the clock on. The style of the box is kept apart, so clearing the show
 * leaves it alone.
 */
#include "Quessa/Display/Movies/Subtitles.h"

#include <utility>

#include "Quessa/Display/FlatPicture.h"
#include "Quessa/Display/Text/Text.h"

// 32: number of subtitles. 36: each with its start, duration, colour, and the offsets of its two texts.
std::unique_ptr<qkResource> qdLoadSubtitles(ByteReader data, const qkResourceOrigin&) {
    // MostLetters bounds the sum over all entries, since many offsets may point to one long text
    // and a small file could fill the memory.
    constexpr size_t EntrySize = 20, MostLetters = 1 << 20;  // more than anybody can read
    auto subtitles = std::make_unique<qdSubtitles>();
    ByteReader entries = data.At(32);
    auto count = entries.ReadCount(EntrySize);
    size_t letters = 0;
    while (count-- > 0) {
        qdSubtitleEvent& entry = subtitles->m_axEntries.emplace_back();
        entry.m_fStart = entries.Read<float>();
        entry.m_fDuration = entries.Read<float>();
        entry.m_xColour = qdReadColour(entries);
        for (std::string* text : {&entry.m_sFirst, &entry.m_sSecond}) {
            // Offsets count from the beginning of the data; 0 means no text and leaves the string
            // empty.
            if (auto offset = entries.Read<uint32_t>()) *text = data.At(offset).ReadText();
            ByteReader::Check((letters += text->size()) <= MostLetters, "the same text too often");
        }
    }
    return subtitles;
}

namespace {
struct Show {
    const qdSubtitles* m_pxSubtitles = nullptr;
    const qdFont* m_pxFont = nullptr;
    qdSubtitleCallback m_fnCallback;
    size_t m_iNext = 0;
    float m_fTime = 0;      // since the first picture
    float m_fTimeLeft = 0;  // of the text that is shown
    std::u16string m_sText;
    qColour m_xColour;
};
struct Style {
    qColour m_xColour{0, 0, 0, 96};
    float m_fX = -256, m_fY = -64, m_fWidth = 512, m_fHeight = 128;
};
}  // namespace
static Show s_xShow;
static Style s_xStyle;

bool qdSetSubtitles(const qdSubtitles* subtitles, const qdFont* font, qdSubtitleCallback callback) {
    if (!subtitles || !font || !callback) return false;
    s_xShow = {subtitles, font, std::move(callback)};
    return true;
}
void qdClearSubtitles() {
    s_xShow = {};
}

void qdSetSubtitleStyle(int red, int green, int blue, int alpha, float x, float y, float width, float height) {
    qColour& colour = s_xStyle.m_xColour;
    auto choose = [](int value, uint8_t old) { return value < 0 ? old : uint8_t(value); };
    s_xStyle = {{choose(red, colour.r), choose(green, colour.g), choose(blue, colour.b), choose(alpha, colour.a)},
                x,
                y,
                width,
                height};
}

bool qdHasSubtitles() {
    return s_xShow.m_pxSubtitles;
}

// One at a time, so that each is seen for a picture at least.
static void TakeNext() {
    const std::vector<qdSubtitleEvent>& entries = s_xShow.m_pxSubtitles->m_axEntries;
    // Only the next entry is looked at, so the order by start matters. With starts of 1000 and
    // 1005 and steps of 16, the first is taken at 1008 and the second at 1024.
    if (s_xShow.m_iNext == entries.size() || s_xShow.m_fTime < entries[s_xShow.m_iNext].m_fStart) return;
    const qdSubtitleEvent& entry = entries[s_xShow.m_iNext++];
    s_xShow.m_xColour = entry.m_xColour.a ? entry.m_xColour : qWhite;
    qdSubtitleEvent event = entry;
    // The callback gets a copy that starts when the text really appears, not when the table wanted
    // it.
    event.m_fStart = s_xShow.m_fTime;
    s_xShow.m_sText = s_xShow.m_fnCallback(event);
    s_xShow.m_fTimeLeft = entry.m_fDuration;
}

static void DrawText() {
    float x = s_xStyle.m_fX, y = s_xStyle.m_fY;
    qdFlatDrawing flat;
    qdDrawPicture(nullptr, {x, y, x + s_xStyle.m_fWidth, y - s_xStyle.m_fHeight}, s_xStyle.m_xColour);
    qdTextBox box{x, y, s_xStyle.m_fWidth, s_xStyle.m_fHeight, qdAlignX::Centre, qdAlignY::Centre};
    qdPrintWide(*s_xShow.m_pxFont, s_xShow.m_sText, box, s_xShow.m_xColour);
}

bool qdDrawSubtitles(float millisecondsSinceLast) {
    if (!s_xShow.m_pxSubtitles) return false;
    TakeNext();
    // Drawing comes before the subtraction, so a text of 10 milliseconds is still drawn once in a
    // step of 16.
    if (s_xShow.m_fTimeLeft > 0 && !s_xShow.m_sText.empty()) DrawText();
    s_xShow.m_fTimeLeft -= millisecondsSinceLast;
    s_xShow.m_fTime += millisecondsSinceLast;
    return true;
}
