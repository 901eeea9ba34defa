/*
 * Lays out a font file: a 64-byte header, one record for each cell of the page, then the page as a
 * white texture whose alpha is the coverage. WriteFont fills in the header's fields as it learns
 * them.
 */
#include "Tools/Pack/FontWriter.h"

#include "Quessa/Kernel/ByteWriter.h"
#include "Tools/Pack/TextureWriter.h"

// White, so that it takes the colour of the text.
static Console::Picture DrawPage(const Console::FontPage& page) {
    Console::Picture picture{page.m_iWidth, page.m_iHeight, {}};
    for (uint8_t coverage : page.m_aiCoverage) picture.m_axPixels.push_back({255, 255, 255, coverage});
    return picture;
}

std::vector<uint8_t> WriteFont(const Console::FontPage& page) {
    ByteWriter file;
    file.Fill(64);
    file.WriteAt(32, 1);
    file.WriteAt(36, float(page.m_iCellHeight));
    file.WriteAt(48, uint32_t(page.m_axCells.size()));
    for (const Console::FontPage::Cell& cell : page.m_axCells) {
        file.Write(cell.m_iCode);
        file.Write(int16_t(cell.m_iX));
        file.Write(int16_t(cell.m_iY));
        file.Write(uint8_t(cell.m_iWidth));
        file.Write(uint8_t(page.m_iCellHeight));
    }
    file.Align(32);
    // Known only now: the cells decide where the texture starts.
    file.WriteAt(44, file.Position());
    file.WriteBytes(WriteTexture(DrawPage(page)));
    return file.Bytes();
}
