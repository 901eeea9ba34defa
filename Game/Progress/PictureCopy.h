// Pictures that the player made, copied between textures and written into saves.
#pragma once

#include "Quessa/Display/Textures/Texture.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/ByteWriter.h"

// Into a texture of the same format and size, or of another one: true colour to 16 bits or back in the same size, 16
// bits to a smaller size, both to a compressed picture whose sides divide the source's. Else false.
bool CCopyPicture(qdTexture& destination, const qdTexture& source);

// Into a block and back, into a texture of the same format and size.
void CWritePicture(ByteWriter& block, const qdTexture& picture);
void CReadPicture(ByteReader& block, qdTexture& picture);
