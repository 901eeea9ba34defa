// Writes textures: the counterpart of Quessa/Display/Textures/Texture.h.
#pragma once

#include <cstdint>
#include <vector>

#include "Console/Png.h"
#include "Quessa/Display/Textures/Texture.h"
#include "Tools/Pack/Settings.h"

struct TextureSettings {
    qdTextureFormat m_eFormat = qdTextureFormat::RGBA8;
    int m_iFrames = 1;                // side by side in the picture
    std::vector<int> m_aiFrameTimes;  // one for each frame, or none
    int m_iLevels = 1;
    uint8_t m_iBlendMode = 255;
};

// format: one of the names in TextureWriter.cpp; frames; times: one for all frames or a list; levels; blend: a number
// of qdBlendMode.
TextureSettings ReadTextureSettings(Settings& settings);

std::vector<uint8_t> WriteTexture(Console::Picture picture, const TextureSettings& settings = {});
