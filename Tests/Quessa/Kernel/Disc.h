// A disc of its own for each test.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "Console/Console.h"
#include "Console/Script.h"

// Gives the console an empty folder as its disc. The folder is named after the process, so tests
// within one program share the name, and each clears it before and after.
class DiscTest : public testing::Test {
protected:
    DiscTest() {
        std::filesystem::remove_all(m_xFolder);
        std::filesystem::create_directories(m_xFolder);
        Console::SwitchOn({"--headless", "--disc", m_xFolder});
    }
    ~DiscTest() override { std::filesystem::remove_all(m_xFolder); }

    // Makes missing folders on the way. The stream is a temporary, so the file is closed when this
    // returns.
    void Write(const std::string& name, const std::vector<uint8_t>& bytes) const {
        std::filesystem::path path = m_xFolder / name;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    }

    // Programs of tests run side by side.
    const std::filesystem::path m_xFolder =
        std::filesystem::path(testing::TempDir()) / ("disc-" + std::to_string(getpid()));
};
