// What every loader has to bear: its file cut off anywhere, and any byte of it changed.
#pragma once

#include <cstdint>
#include <vector>

// The loader may answer what it likes as long as it neither crashes, nor hangs, nor leaves the bytes that it is given.
template <class Loader>
void Damage(const std::vector<uint8_t>& file, Loader load) {
    for (size_t length = 0; length < file.size(); ++length) {
        // Bytes of its own, so that an overrun is seen.
        load(std::vector<uint8_t>(file.begin(), file.begin() + ptrdiff_t(length)));
    }
    std::vector<uint8_t> changed = file;
    for (size_t place = 0; place < file.size(); ++place) {
        for (uint8_t value : {0x00, 0x01, 0x7f, 0x80, 0xff}) {
            changed[place] = value;
            load(changed);
        }
        changed[place] = file[place];
    }
}
