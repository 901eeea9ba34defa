#include "Console/Disc.h"

#include <strings.h>

#include <filesystem>
#include <fstream>
#include <list>
#include <ranges>

#include "Console/Internal.h"

namespace Console {

namespace fs = std::filesystem;

// The host's path of a name on the disc, or none: letter case does not matter, and no part leads out.
static std::optional<fs::path> Resolve(std::string_view name) {
    fs::path place = GetOptions().m_xDisc;
    for (auto range : std::views::split(name, '/')) {
        std::string part(range.begin(), range.end());
        if (part.empty()) continue;
        std::error_code error;
        auto matches = [&](const fs::directory_entry& entry) {
            return strcasecmp(entry.path().filename().c_str(), part.c_str()) == 0 && !entry.is_symlink(error);
        };
        fs::directory_iterator entries(place, error), end;
        auto found = std::find_if(entries, end, matches);
        if (found == end) return std::nullopt;
        place = found->path();
    }
    return place;
}

struct HostFile : DiscFile {
    ~HostFile() override;

    uint32_t GetLength() const override { return m_iLength; }
    bool Read(std::span<uint8_t> buffer, uint32_t offset, Done done) override;
    void Cancel() override;

    std::ifstream m_xStream;
    uint32_t m_iLength = 0;
};

struct PendingRead {
    HostFile* m_pxFile;
    std::span<uint8_t> m_axBuffer;
    uint32_t m_iOffset;
    DiscFile::Done m_fnDone;
};
static std::list<PendingRead> s_axReads;

std::unique_ptr<DiscFile> DiscFile::Open(std::string_view path) {
    auto place = Resolve(path);
    if (!place || !fs::is_regular_file(*place)) return nullptr;
    auto file = std::make_unique<HostFile>();
    file->m_xStream.open(*place, std::ios::binary);
    if (!file->m_xStream) return nullptr;
    file->m_iLength = uint32_t(fs::file_size(*place));
    return file;
}

HostFile::~HostFile() {
    s_axReads.remove_if([this](const PendingRead& read) { return read.m_pxFile == this; });
}

bool HostFile::Read(std::span<uint8_t> buffer, uint32_t offset, Done done) {
    auto ofThisFile = [this](const PendingRead& read) { return read.m_pxFile == this; };
    if (std::ranges::any_of(s_axReads, ofThisFile)) return false;
    s_axReads.push_back({this, buffer, offset, std::move(done)});
    return true;
}

void HostFile::Cancel() {
    for (PendingRead& read : s_axReads) {
        if (read.m_pxFile == this) read.m_axBuffer = {};
    }
}

void FinishReads() {
    while (!s_axReads.empty()) {
        PendingRead read = std::move(s_axReads.front());
        s_axReads.pop_front();
        std::ifstream& stream = read.m_pxFile->m_xStream;
        stream.clear();
        stream.seekg(read.m_iOffset);
        stream.read(reinterpret_cast<char*>(read.m_axBuffer.data()), std::streamsize(read.m_axBuffer.size()));
        read.m_fnDone(int(stream.gcount()));
    }
}

}  // namespace Console
