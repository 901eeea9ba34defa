// Pictures that the player made, copied between textures and written into saves.
#pragma once

#include "Quessa/Display/Textures/Texture.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/ByteWriter.h"

// Copies a picture, and converts it where the destination is different: between true colour and 16 bits in the same
// size, from 16 bits to a smaller size, and from both to a compressed picture whose sides divide the source's. False
// when it can't.
bool CConvertTexture(qdTexture& destination, const qdTexture& source);

// A picture must be read into a texture of the format and size that it was written from.
void CSerialiseTexture(ByteWriter& block, const qdTexture& picture);
void CDeserialiseTexture(ByteReader& block, qdTexture& picture);
