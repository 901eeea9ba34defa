/*
 * Turns a picture into a header of 52 bytes and three bytes per pixel, in the picture's own order.
 */
#include "Tools/Pack/LightMatrixWriter.h"

#include <stdexcept>

#include "Quessa/Kernel/ByteWriter.h"

std::vector<uint8_t> WriteLightMatrix(const Console::Picture& picture, int floors) {
    // Testing for less than 1 first keeps the remainder from dividing by 0.
    if (floors < 1 || picture.m_iHeight % floors != 0) throw std::runtime_error("the floors have different sizes");
    ByteWriter file;
    file.Fill(52);
    file.WriteAt(32, 1u);  // cells of three bytes
    file.WriteAt(36, picture.m_iWidth);
    file.WriteAt(40, floors);
    file.WriteAt(44, picture.m_iHeight / floors);
    for (const Console::Colour& cell : picture.m_axPixels) {
        for (uint8_t channel : {cell.r, cell.g, cell.b}) file.Write(channel);
    }
    return file.Bytes();
}
