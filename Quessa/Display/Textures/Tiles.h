// The layout of texels in files: small tiles, row by row, with the high byte of each word first. In memory a texture
// has plain rows instead.
#pragma once

#include <span>

#include "Quessa/Display/Textures/Texture.h"
#include "Quessa/Kernel/ByteWriter.h"

// Whole tiles: more than the picture has when it ends within one.
int qdGetTiledBytes(qdTextureFormat format, int width, int height);

void qdReadTiles(ByteReader& file, qdTextureFormat format, int width, int height, std::span<uint8_t> picture);
void qdWriteTiles(ByteWriter& file, qdTextureFormat format, int width, int height, std::span<const uint8_t> picture);
