/*
 * Copies pictures between the tiled order of files and plain rows in memory. WalkTiles alone knows
 * the layout: it pairs each byte's place in the file with its place in the picture, and reading
 * and writing differ only in the direction of the copy. The file's side is as large as
 * qdGetTiledBytes says, and the picture must have room for all its cells.
 */
#include "Quessa/Display/Textures/Tiles.h"

namespace {
// A tile counts in cells (qdTextureCell).
struct Tile {
    int m_iColumns, m_iRows;
};
}  // namespace

// Tiles of cells with 1, 2 or 8 bytes come to 32 bytes, those with 4 bytes to 64.
static Tile GetTile(const qdTextureCell& cell) {
    if (cell.m_iBytes == 1) return cell.m_iWidth == 2 ? Tile{4, 8} : Tile{8, 4};
    return cell.m_iBytes == 8 ? Tile{2, 2} : Tile{4, 4};
}

// Where byte number `byte` of a cell lies in its tile.
static int GetPlaceInTile(int cellBytes, int cell, int byte) {
    // The two bytes change places: cell 3 has its bytes 0 and 1 at 7 and 6.
    if (cellBytes == 2) return cell * 2 + 1 - byte;
    if (cellBytes != 4) return cell * cellBytes + byte;
    // Sixteen pairs of alpha and red, then sixteen of green and blue.
    constexpr int places[] = {1, 32, 33, 0};
    // Bytes 0 to 3 of cell 5 lie at 11, 42, 43 and 10.
    return cell * 2 + places[byte];
}

// Calls move with the place in the file and the place in the picture of every byte.
template <class Move>
static void WalkTiles(qdTextureFormat format, int width, int height, Move move) {
    qdTextureCell cell = qdGetTextureCell(format);
    Tile tile = GetTile(cell);
    int columns = cell.GetColumns(width), rows = cell.GetRows(height);
    int tileStart = 0;
    for (int top = 0; top < rows; top += tile.m_iRows) {
        for (int left = 0; left < columns; left += tile.m_iColumns) {
            for (int i = 0; i < tile.m_iColumns * tile.m_iRows; ++i) {
                int column = left + i % tile.m_iColumns, row = top + i / tile.m_iColumns;
                // Cells past the edge are left out, yet the tile still takes its full length in
                // the file.
                if (column >= columns || row >= rows) continue;
                for (int byte = 0; byte < cell.m_iBytes; ++byte) {
                    move(size_t(tileStart + GetPlaceInTile(cell.m_iBytes, i, byte)),
                         size_t((row * columns + column) * cell.m_iBytes + byte));
                }
            }
            tileStart += tile.m_iColumns * tile.m_iRows * cell.m_iBytes;
        }
    }
}

int qdGetTiledBytes(qdTextureFormat format, int width, int height) {
    qdTextureCell cell = qdGetTextureCell(format);
    Tile tile = GetTile(cell);
    // Rounds up to whole tiles: 5 cells in tiles of 4 make 8.
    auto fill = [](int count, int whole) { return (count + whole - 1) / whole * whole; };
    return fill(cell.GetColumns(width), tile.m_iColumns) * fill(cell.GetRows(height), tile.m_iRows) * cell.m_iBytes;
}

void qdReadTiles(ByteReader& file, qdTextureFormat format, int width, int height, std::span<uint8_t> picture) {
    std::span<const uint8_t> tiles = file.ReadBytes(size_t(qdGetTiledBytes(format, width, height)));
    WalkTiles(format, width, height, [&](size_t inFile, size_t inPicture) { picture[inPicture] = tiles[inFile]; });
}

void qdWriteTiles(ByteWriter& file, qdTextureFormat format, int width, int height, std::span<const uint8_t> picture) {
    // Starts as zeros, which is what the cells past the edge have in the file.
    std::vector<uint8_t> tiles(size_t(qdGetTiledBytes(format, width, height)));
    WalkTiles(format, width, height, [&](size_t inFile, size_t inPicture) { tiles[inFile] = picture[inPicture]; });
    file.WriteBytes(tiles);
}
