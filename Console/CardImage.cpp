/*
 * Keeps a card in one host file, lines of text with raw bytes between them. ReadCardImage parses
 * and checks it, WriteCardImage builds the same layout in memory, and VisitNumbers serves both so
 * that the order of the numbers cannot drift apart. StoreCardImage writes the result beside the
 * old file, syncs it and only then renames it into place.
 */
#include "Console/CardImage.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <fstream>
#include <iomanip>
#include <iostream>
#include <sstream>

namespace Console {

// The head of a card and of each file is a line of text; the bytes of a file follow its line.
static const std::string s_sMark = "card-1";

uint32_t CardImage::GetFreeBytes() const {
    size_t used = 0;
    for (const auto& [number, file] : m_axFiles) used += file.m_axData.size();
    // Must not go below zero, which would wrap to a huge room, so ReadFile and CreateCardFile
    // check a length before they add it.
    return m_iCapacity - uint32_t(used);
}

// The numbers of a file's line, in their order there.
template <class Visit>
static void VisitNumbers(CardFile& file, Visit visit) {
    DateTime& time = file.m_xModified;
    for (int* part : {&time.m_iYear, &time.m_iMonth, &time.m_iDay, &time.m_iHour, &time.m_iMinute, &time.m_iSecond})
        visit(*part);
    visit(file.m_xLook.m_iCommentAddress);
    visit(file.m_xLook.m_iIconAddress);
    visit(file.m_xLook.m_iBannerFormat);
    for (uint8_t& format : file.m_xLook.m_aiIconFormats) visit(format);
    for (uint8_t& speed : file.m_xLook.m_aiIconSpeeds) visit(speed);
}

static bool ReadFile(std::istream& stream, CardImage& card) {
    CardFile file;
    int number = 0;
    size_t length = 0;
    stream >> number >> std::quoted(file.m_sName) >> std::quoted(file.m_sGameCode) >> std::quoted(file.m_sMakerCode);
    VisitNumbers(file, [&](auto& value) {
        // Read as a wide number, since >> into a uint8_t would take a single character: of "65"
        // only the '6'.
        int64_t read = 0;
        stream >> read;
        value = std::decay_t<decltype(value)>(read);
    });
    stream >> length;
    // get() takes just the end of the line, so a file whose bytes begin with blanks keeps them.
    // The length is checked before the resize, so a broken line cannot ask for more memory than
    // the card has room.
    if (stream.get() != '\n' || number < 0 || number >= CardFileCount || length > card.GetFreeBytes()) return false;
    file.m_axData.resize(length);
    stream.read(reinterpret_cast<char*>(file.m_axData.data()), std::streamsize(length));
    card.m_axFiles[number] = std::move(file);
    return bool(stream);
}

std::optional<CardImage> ReadCardImage(const std::filesystem::path& path) {
    constexpr uint32_t LargestCard = 128 * CardImage::Megabit;
    std::ifstream stream(path, std::ios::binary);
    if (!stream) return std::nullopt;
    CardImage card;
    std::string mark;
    size_t count = 0;
    stream >> mark >> card.m_iCapacity >> card.m_iSectorSize >> card.m_bFormatted >> count;
    bool whole = stream && mark == s_sMark && card.m_iCapacity <= LargestCard;
    for (size_t i = 0; whole && i < count; ++i) whole = ReadFile(stream, card);
    // What its head doesn't tell of would be gone with the next save.
    whole = whole && (stream >> std::ws).peek() == EOF && (card.m_bFormatted || count == 0);
    // A failing host is told apart from a file that makes no sense: FormatCard refuses the first
    // and may replace the second.
    if (stream.bad()) return std::nullopt;
    return whole ? card : CardImage{.m_bFormatted = false, .m_bDamaged = true};
}

void KeepDamagedCard(const std::filesystem::path& path) {
    std::filesystem::path kept = path;
    kept += ".damaged";
    std::error_code error;
    while (std::filesystem::exists(kept, error)) kept += "~";  // one that was kept before stays
    // A second name for the same data. The later rename in StoreCardImage changes only what the
    // first name points to.
    std::filesystem::create_hard_link(path, kept, error);
}

static std::string WriteCardImage(const CardImage& card) {
    std::ostringstream stream;
    stream << s_sMark << ' ' << card.m_iCapacity << ' ' << card.m_iSectorSize << ' ' << card.m_bFormatted << ' '
           << card.m_axFiles.size() << '\n';
    for (auto [number, file] : card.m_axFiles) {
        stream << number << ' ' << std::quoted(file.m_sName) << ' ' << std::quoted(file.m_sGameCode) << ' '
               << std::quoted(file.m_sMakerCode);
        VisitNumbers(file, [&](auto& value) { stream << ' ' << int64_t(value); });
        stream << ' ' << file.m_axData.size() << '\n';
        stream.write(reinterpret_cast<const char*>(file.m_axData.data()), std::streamsize(file.m_axData.size()));
    }
    return std::move(stream).str();
}

static bool WriteAndSync(const std::filesystem::path& path, std::string_view bytes) {
    int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (file < 0) return false;
    ssize_t written = 0;
    // write may take only a part, so the rest is offered again; an error leaves bytes over, and
    // whole becomes false.
    while (!bytes.empty() && (written = write(file, bytes.data(), bytes.size())) > 0)
        bytes.remove_prefix(size_t(written));
    // Without the sync a crash after the rename could leave the new file under the old name with
    // its data missing.
    bool whole = bytes.empty() && fsync(file) == 0;
    return close(file) == 0 && whole;
}

bool StoreCardImage(const std::filesystem::path& path, const CardImage& card) {
    std::filesystem::path next = path;
    // In the same folder, so that the rename stays on one file system and replaces the old file in
    // one step.
    next += ".new";
    std::error_code error;
    std::filesystem::create_directories(path.parent_path(), error);
    if (!WriteAndSync(next, WriteCardImage(card))) {
        std::cerr << "Nothing can be saved in " << path.string() << ": " << std::strerror(errno) << "\n";
        std::filesystem::remove(next, error);  // on a full disk half a card would keep the room that is left
        return false;
    }
    std::filesystem::rename(next, path, error);
    return !error;
}

}  // namespace Console
