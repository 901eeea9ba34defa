/*
 * Runs one packer as a command-line program: a callback turns the source into bytes held in
 * memory, which then go to the target in one write. Exceptions end here as a line on stderr and
 * exit code 1.
 */
#include "Tools/Pack/PackFile.h"

#include <cstdio>
#include <exception>
#include <fstream>

namespace fs = std::filesystem;

int PackFile(int count, char** arguments,
             const std::function<std::vector<uint8_t>(const fs::path& source, const fs::path& target)>& pack) {
    if (count != 3) {
        std::fprintf(stderr, "%s SOURCE TARGET\n", fs::path(arguments[0]).stem().c_str());
        return 2;
    }
    try {
        std::vector<uint8_t> packed = pack(arguments[1], arguments[2]);
        std::ofstream file(arguments[2], std::ios::binary);
        file.write(reinterpret_cast<const char*>(packed.data()), std::streamsize(packed.size()));
        // Closing flushes, so the test below also sees a write that fails only then.
        file.close();
        if (!file) throw std::runtime_error("it cannot be written");
    } catch (const std::exception& error) {
        std::string text = error.what();
        if (!text.starts_with(arguments[1])) text = arguments[1] + (": " + text);  // else it names a file of the source
        std::fprintf(stderr, "%s\n", text.c_str());
        return 1;
    }
    return 0;
}
