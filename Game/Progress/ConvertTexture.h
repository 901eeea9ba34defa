// Pictures that the player made, copied between textures and written into saves.
#pragma once

#include "Quessa/Display/Textures/Texture.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/ByteWriter.h"

// Copies a picture, and converts it where the destination is different: between true colour and 16 bits in the same
// size, from 16 bits to a smaller size, and from both to a compressed picture whose sides divide the source's. False
// when it can't.
bool CConvertTexture(qdTexture& destination, const qdTexture& source);

// For saves. False, and nothing written: it is neither compressed nor of 16 bits.
bool CSerialiseTexture(ByteWriter& block, const qdTexture& picture);
// False: it was written from a texture of another format or size.
bool CDeserialiseTexture(ByteReader& block, qdTexture& picture);
