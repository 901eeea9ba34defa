/*
 * Draws a movie from its description and keeps each frame as a JPEG. The settings and the sound
 * are read first; only then is the display opened, the layers loaded as textures and the frames
 * drawn one after the other and copied back from the display. Each movement is a set of Keys,
 * which ReadKeys checks and At looks up for the second of the frame.
 */
#include "Tools/Pack/MovieSource.h"

#include <yaml-cpp/yaml.h>

#include <algorithm>
#include <map>
#include <stdexcept>

#include "Console/Graphics.h"
#include "Console/Jpeg.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/FlatPicture.h"
#include "Tools/Pack/Settings.h"
#include "Tools/Pack/TextureWriter.h"

namespace fs = std::filesystem;

namespace {

// Values by second; between two of them it glides from one to the other.
using Keys = std::map<float, std::vector<float>>;

std::vector<float> At(const Keys& keys, float second) {
    auto after = keys.upper_bound(second);
    if (after == keys.begin()) return after->second;
    auto before = std::prev(after);
    if (after == keys.end()) return before->second;
    float t = (second - before->first) / (after->first - before->first);
    t = t * t * (3 - 2 * t);
    std::vector<float> values = before->second;
    for (size_t i = 0; i < values.size(); ++i) values[i] += (after->second.at(i) - values[i]) * t;
    return values;
}

// "{0: 1, 2: 3}" or, for places, "{0: [1, 2]}"; one value alone counts all the time.
Keys ReadKeys(const YAML::Node& node, const std::vector<float>& otherwise) {
    // The length of otherwise also tells how many values a key must have, so At can pair them up
    // one by one.
    auto values = [&](const YAML::Node& own) {
        auto read = own.IsSequence() ? own.as<std::vector<float>>() : std::vector{own.as<float>()};
        if (read.size() != otherwise.size()) throw std::runtime_error("a key with the wrong number of values");
        return read;
    };
    if (node.IsNull()) return {{0.0f, otherwise}};
    if (!node.IsMap()) return {{0.0f, values(node)}};
    // An empty map would leave At without a key to return.
    if (node.size() == 0) throw std::runtime_error("no keys where some should be");
    Keys keys;
    for (const auto& key : node) keys[key.first.as<float>()] = values(key.second);
    return keys;
}

struct Layer {
    std::unique_ptr<qkResource> m_pxTexture;
    Keys m_xMove, m_xFade, m_xGrow;
};

Layer ReadLayer(const fs::path& folder, const YAML::Node& node) {
    Settings settings(node);
    fs::path path = folder / settings.Get("picture", std::string());
    auto picture = Console::ReadPng(path);
    if (!picture) throw std::runtime_error("no picture " + path.string());
    Layer layer{qdLoadTexture(ByteReader(WriteTexture(*picture)), {}),
                ReadKeys(settings.Get("move", YAML::Node()), {0, 0}), ReadKeys(settings.Get("fade", YAML::Node()), {1}),
                ReadKeys(settings.Get("grow", YAML::Node()), {1})};
    settings.CheckAllKnown();
    return layer;
}

// The screen is 4 to 3 whatever it has of pixels, and 512 x 448 are what it has.
constexpr float PixelWidth = 7.0f / 6;

// Pictures have square pixels and the screen has wide ones, so x and width are divided and y and
// height are not: a picture 448 wide covers 384 pixels of the screen.
void Draw(Layer& layer, float second) {
    std::vector<float> place = At(layer.m_xMove, second);
    place[0] /= PixelWidth;
    qColour colour = qWhite;
    // An alpha of 127 is whole, so a fade of 0.5 gives 63.
    colour.a = uint8_t(At(layer.m_xFade, second)[0] * 127);
    float grown = At(layer.m_xGrow, second)[0];
    auto& texture = static_cast<qdTexture&>(*layer.m_pxTexture);
    float width = float(texture.m_iWidth) * grown / PixelWidth, height = float(texture.m_iHeight) * grown;
    qdDrawPicture(&texture, qdEdgesAround(place[0], place[1], width, height), colour);
}

void DrawPictures(PackedMovie& movie, std::vector<Layer>& layers, float seconds) {
    constexpr int Quality = 85;
    qdFlatDrawing flat;
    Console::Picture picture{movie.m_iWidth, movie.m_iHeight, {}};
    picture.m_axPixels.resize(size_t(movie.m_iWidth) * size_t(movie.m_iHeight));
    // The number of frames is rounded down: 2.5 seconds at 30 frames a second are 75. One picture
    // serves as the buffer for all frames; it is filled after the last layer is drawn and
    // compressed before the next frame overwrites it.
    for (int frame = 0; frame < int(seconds * float(movie.m_iFramesPerSecond)); ++frame) {
        qdClear({0, 0, 0, 127}, qdClearColour);
        for (Layer& layer : layers) Draw(layer, float(frame) / float(movie.m_iFramesPerSecond));
        Console::CopyToPicture({0, 0, movie.m_iWidth, movie.m_iHeight}, picture.m_axPixels, std::nullopt);
        movie.m_axPictures.push_back(Console::WriteJpeg(picture, Quality));
    }
}

Console::Wave ReadSound(const fs::path& path, float seconds, float loudness) {
    auto wave = Console::ReadWav(path);
    if (!wave) throw std::runtime_error("no sound " + path.string());
    // Cuts a sound that is longer than the movie but doesn't lengthen a shorter one. Whole moments
    // are counted before the channels are multiplied in, so the cut doesn't part the channels of
    // one moment.
    wave->m_aiSamples.resize(
        std::min(wave->m_aiSamples.size(), size_t(seconds * float(wave->m_iRate)) * size_t(wave->m_iChannels)));
    // The caller has clamped the loudness to between 0 and 1, so the product still fits into 16
    // bits.
    for (int16_t& sample : wave->m_aiSamples) sample = int16_t(float(sample) * loudness);
    // It dies away with the picture.
    size_t end = wave->m_aiSamples.size(), fade = std::min(end, size_t(wave->m_iRate * wave->m_iChannels));
    // Goes backwards from the end over one second, or over the whole sound if it is shorter: the
    // last sample becomes 0, and the one halfway through the fade keeps half.
    for (size_t i = 0; i < fade; ++i) {
        int16_t& sample = wave->m_aiSamples[end - 1 - i];
        sample = int16_t(float(sample) * float(i) / float(fade));
    }
    return std::move(*wave);
}

// Keeps the display open for as long as it lives. A size that doesn't fit is noted instead of
// thrown, because a constructor that throws would leave the destructor, and so qdShutdown,
// uncalled.
struct Stage {
    Stage(int width, int height) {
        qdInit();
        m_bFits = qdOpenDisplay(width, height, qdDisplayNTSC) && qdGetScreenSize().m_iWidth == width &&
                  qdGetScreenSize().m_iHeight == height;
    }
    ~Stage() { qdShutdown(); }

    bool m_bFits;  // else it is as large as it can be
};

}  // namespace

PackedMovie ReadMovieSource(const fs::path& path) {
    Settings settings(YAML::LoadFile(path));
    auto size = settings.Get("size", std::vector<int>{512, 448});
    auto seconds = settings.Get("seconds", 10.0f);
    auto sound = settings.Get("sound", std::string());
    auto loudness = std::clamp(settings.Get("loudness", 1.0f), 0.0f, 1.0f);
    auto descriptions = settings.Get("layers", YAML::Node());
    settings.CheckAllKnown();
    if (size.size() != 2) throw std::runtime_error("a movie's size has two sides");
    PackedMovie movie{size[0], size[1]};
    if (!sound.empty()) movie.m_xSound = ReadSound(path.parent_path() / sound, seconds, loudness);

    Stage stage(movie.m_iWidth, movie.m_iHeight);
    if (!stage.m_bFits) throw std::runtime_error("an impossible size");
    // Declared after the stage and so destroyed before it: the textures are gone by the time the
    // display shuts down.
    std::vector<Layer> layers;
    for (const YAML::Node& description : descriptions) layers.push_back(ReadLayer(path.parent_path(), description));
    DrawPictures(movie, layers, seconds);
    return movie;
}
