#include "Console/Script.h"

#include <fstream>
#include <iostream>
#include <sstream>

#include "Console/Internal.h"

namespace Console {

namespace {

struct Failure : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Asked once in each frame until it answers true; the next command begins in that same frame.
using Command = std::function<bool()>;

struct Line {
    std::string m_sText;
    Command m_fnCommand;
};

struct Script {
    std::vector<Line> m_axLines;
    size_t m_iLine = 0;
    bool m_bFile = false;  // its end is the end of the run
};
Script s_xScript;

Command Frames(int count) {
    return [count]() mutable { return count-- <= 0; };
}

// Begins at once, ends after so many frames, and rests for some more.
Command During(int frames, int rest, std::function<void(bool begins)> change) {
    return [=, frame = 0]() mutable {
        if (frame == 0) change(true);
        if (frame == frames) change(false);
        return frame++ == frames + rest;
    };
}

std::filesystem::path PicturePath(const std::string& name) {
    return GetOptions().m_xOutput / (name + ".png");
}

void SavePicture(const std::string& name) {
    Picture picture = GetShownPicture();
    if (!WritePng(PicturePath(name), picture.m_axPixels, picture.m_iWidth, picture.m_iHeight))
        throw Failure("cannot write " + PicturePath(name).string());
}

struct ButtonName {
    std::string_view m_sName;
    PadButton m_eButton;
};
constexpr ButtonName s_axButtonNames[] = {
    {"LEFT", PadLeft}, {"RIGHT", PadRight}, {"DOWN", PadDown}, {"UP", PadUp}, {"Z", PadZ}, {"R", PadR},
    {"L", PadL},       {"A", PadA},         {"B", PadB},       {"X", PadX},   {"Y", PadY}, {"START", PadStart}};

// "START", "2:A" for another pad, "A+B" for several at once.
Command Buttons(std::string names, int frames, int rest) {
    int pad = 1;
    if (names.size() > 2 && names[1] == ':') {
        pad = names[0] - '0';
        names.erase(0, 2);
    }
    uint16_t buttons = 0;
    std::istringstream parts(names);
    for (std::string name; std::getline(parts, name, '+');) {
        auto found = std::ranges::find(s_axButtonNames, name, &ButtonName::m_sName);
        if (found == std::end(s_axButtonNames)) throw Failure("no button " + name);
        buttons |= found->m_eButton;
    }
    PadStatus& status = GetScriptPad(pad);
    return During(frames, rest, [&status, buttons](bool down) {
        status.m_iButtons = down ? status.m_iButtons | buttons : status.m_iButtons & ~buttons;
    });
}

// The words of a line. Reading one that is missing or is not what it should be throws.
class Words {
public:
    explicit Words(const std::string& line) : m_xStream(line) {}

    template <class T>
    T Next() {
        T value;
        if (!(m_xStream >> value)) throw Failure("a word is missing or wrong");
        return value;
    }

private:
    std::istringstream m_xStream;
};

Command ReadCommand(const std::string& line) {
    Words words(line);
    auto name = words.Next<std::string>();
    if (name == "frames") return Frames(words.Next<int>());
    if (name == "press") return Buttons(words.Next<std::string>(), 2, 2);
    if (name == "hold") {
        auto buttons = words.Next<std::string>();
        return Buttons(buttons, words.Next<int>(), 0);
    }
    if (name == "shot") {
        return [picture = words.Next<std::string>(), wait = Frames(1)]() mutable {
            if (!wait()) return false;
            SavePicture(picture);
            return true;
        };
    }
    if (name == "quit") {
        return [] {
            Close();
            return true;
        };
    }
    throw Failure("no command " + name);
}

[[noreturn]] void Fail(const std::string& line, const char* reason) {
    std::cerr << "The script failed: " << line << " (" << reason << ")\n";
    if (!GetOptions().m_xOutput.empty()) {
        Picture picture = GetShownPicture();
        WritePng(PicturePath("failed"), picture.m_axPixels, picture.m_iWidth, picture.m_iHeight);
    }
    End(ExitCode::ScriptFailed);
}

}  // namespace

void FollowScript(std::string_view lines) {
    s_xScript = {};
    std::istringstream stream{std::string(lines)};
    for (std::string line; std::getline(stream, line);) {
        line.resize(std::min(line.size(), line.find('#')));
        if (line.find_first_not_of(" \t\r") == std::string::npos) continue;
        try {
            s_xScript.m_axLines.push_back({line, ReadCommand(line)});
        } catch (const Failure& failure) {
            Fail(line, failure.what());
        }
    }
}

void FollowScriptFile(const std::filesystem::path& file) {
    std::ifstream stream(file);
    if (!stream) Fail(file, "cannot be read");
    std::stringstream lines;
    lines << stream.rdbuf();
    FollowScript(lines.str());
    s_xScript.m_bFile = true;
}

void StepScript() {
    while (s_xScript.m_iLine < s_xScript.m_axLines.size()) {
        Line& line = s_xScript.m_axLines[s_xScript.m_iLine];
        try {
            if (!line.m_fnCommand()) return;
        } catch (const Failure& failure) {
            Fail(line.m_sText, failure.what());
        }
        ++s_xScript.m_iLine;
    }
    if (s_xScript.m_bFile) Close();
}

}  // namespace Console
