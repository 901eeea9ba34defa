/*
 * Plays a script of commands against the running program: it presses buttons, steers, swaps cards
 * and discs, takes pictures and checks the report. AddLine turns each line into a Command when it
 * is read, so a misspelt line in a file fails before the first frame. StepScript is then called
 * once a frame and asks the current command until it is done, going on to the next within the same
 * frame. A failure is thrown by Check and caught in AddLine while reading or in StepScript while
 * running. In a script file it ends the run, with a picture where possible; typed lines only get a
 * complaint.
 */
#include "Console/Script.h"

#include <algorithm>
#include <fstream>
#include <iomanip>
#include <iostream>
#include <map>
#include <sstream>

#include "Console/Internal.h"

namespace Console {

namespace {

// Asked once in each frame until it answers true; the next command begins in that same frame. What it throws is why it
// failed.
using Command = std::function<bool()>;

struct Line {
    std::string m_sText;
    Command m_fnCommand;
    // Set when the line is first asked; a "wait" that succeeds moves its own on to just behind
    // what it found.
    std::optional<size_t> m_iUnread;  // where a "wait" in the next line begins to look through the report
};

// Pictures that are taken while the script goes on.
struct Film {
    std::string m_sName;
    int m_iEvery = 1, m_iPictures = 0;
    int m_iFrame = 0;

    // Also true for a new Film, where 0 equals 1 * 0. One of 3 pictures, one every 5 frames, is
    // over at frame 15.
    bool IsOver() const { return m_iFrame == m_iEvery * m_iPictures; }
};

struct Script {
    // Lines stay after they are done, because a "wait" reads m_iUnread of the line before it.
    std::vector<Line> m_axLines;
    size_t m_iLine = 0;
    bool m_bFile = false;   // its end is the end of the run
    bool m_bTyped = false;  // more lines come from whoever types them, and time stands still until then
    int m_iFramesClosing = 0;
    bool m_bLooks = false;  // a picture of the next frame is wanted
    Film m_xFilm;
};
Script s_xScript;
Guides s_xGuides;

void Check(bool fits, const std::string& why) {
    if (!fits) throw std::runtime_error(why);
}

// The words of a line.
class Words {
public:
    explicit Words(const std::string& line) : m_xStream(line) {}

    template <class T>
    T Next() {
        T value;
        Check(bool(m_xStream >> value), "a word is missing or wrong");
        return value;
    }
    std::string NextText() {
        std::string text;
        // Takes a text with blanks in quotation marks, or a single word without them.
        Check(bool(m_xStream >> std::quoted(text)), "a text is missing");
        return text;
    }
    float NextFraction() {
        auto fraction = Next<float>();
        Check(fraction >= 0 && fraction <= 1, "a fraction lies between 0 and 1");
        return fraction;
    }
    // Skips blanks first, so the carriage return of a Windows line end does not count as a word.
    bool IsAtEnd() { return (m_xStream >> std::ws).eof(); }

private:
    std::istringstream m_xStream;
};

Command Once(std::function<void()> action) {
    return [=] {
        action();
        return true;
    };
}

// Begins at once, ends after so many frames, and rests for some more.
Command During(int frames, int rest, std::function<void(bool begins)> change) {
    Check(frames >= 0, "there is no such number of frames");
    // With 2 frames and a rest of 2, the change begins at the first call and ends at the third,
    // and the fifth answers true. With 0 frames it begins and ends within the same call.
    return [=, frame = 0]() mutable {
        if (frame == 0) change(true);
        if (frame == frames) change(false);
        return frame++ == frames + rest;
    };
}

Command Frames(Words& words) {
    return During(words.Next<int>(), 0, [](bool) {});
}

PadStatus& FindPad(int number) {
    Check(number >= 1 && number <= PadCount, "no such pad");
    return GetScriptPad(number);
}

// "START", "2:A" on another pad, "A+B" for several at once.
std::pair<PadStatus*, uint16_t> ReadButtons(std::string names) {
    static const std::map<std::string, PadButton> buttons = {
        {"LEFT", PadLeft}, {"RIGHT", PadRight}, {"DOWN", PadDown}, {"UP", PadUp}, {"Z", PadZ}, {"R", PadR},
        {"L", PadL},       {"A", PadA},         {"B", PadB},       {"X", PadX},   {"Y", PadY}, {"START", PadStart}};
    int pad = 1;
    // Only a single character before the colon is taken for a pad. One that is no digit from 1 to
    // 4 is refused by FindPad.
    if (names.find(':') == 1) {
        pad = names[0] - '0';
        names.erase(0, 2);
    }
    uint16_t pressed = 0;
    std::istringstream parts(names);
    for (std::string name; std::getline(parts, name, '+');) {
        Check(buttons.contains(name), "no button " + name);
        pressed |= buttons.at(name);
    }
    return {&FindPad(pad), pressed};
}

// A button at the end of a trigger is only reached by pulling that.
std::function<void(bool)> Buttons(Words& words) {
    auto [pad, buttons] = ReadButtons(words.Next<std::string>());
    return [pad, buttons](bool down) {
        // Touches only its own buttons, so others that are held stay down.
        pad->m_iButtons = uint16_t(down ? pad->m_iButtons | buttons : pad->m_iButtons & ~buttons);
        if (buttons & PadL) pad->m_iLeftTrigger = down ? TriggerReach : 0;
        if (buttons & PadR) pad->m_iRightTrigger = down ? TriggerReach : 0;
    };
}

// One after another.
Command Press(Words& words) {
    std::vector<Command> presses;
    do presses.push_back(During(2, 2, Buttons(words)));
    while (!words.IsAtEnd());
    // Each press takes two frames down and two up, and the next begins in the frame in which the
    // last is done. For "press A B", A goes down at frame 0 and up at 2, B goes down at 4, and the
    // whole is over at 8.
    return [presses, next = size_t(0)]() mutable {
        while (next < presses.size() && presses[next]()) ++next;
        return next == presses.size();
    };
}

Command Hold(Words& words) {
    // Read in a statement of its own: the names stand before the number in the line, but the
    // arguments of one call may be evaluated in any order.
    auto buttons = Buttons(words);
    return During(words.Next<int>(), 0, buttons);
}

Command Stick(Words& words, void (*set)(PadStatus&, float, float)) {
    PadStatus& status = FindPad(words.Next<int>());
    auto x = words.Next<float>(), y = words.Next<float>();
    // The reference may be kept, as the script's pads live in a static that ResetPads only assigns
    // to.
    return During(words.Next<int>(), 0, [=, &status](bool out) { set(status, out ? x : 0, out ? y : 0); });
}

// Asks a guide for the way in each frame and moves the first pad's stick accordingly, until the
// guide gives no way, which means arrival. When the frames run out first, that is a failure if
// mustArrive is set and a normal end if not.
Command FollowGuide(std::function<Guide()> choose, int frames, bool mustArrive = true) {
    return [=, guide = Guide()]() mutable {
        Check(bool(s_xGuides.m_fnTo), "nobody knows the way");
        // Chosen at the first step and not when the line is read, so the guides need not be set
        // until then.
        if (!guide) guide = choose();
        auto way = guide();
        auto [right, up, problem] = way.value_or(Way());
        // Counts only frames in which there is still a way to go: with 3 frames, the fourth such
        // answer is too far.
        const bool isFar = way && frames-- == 0;
        // Comes before the check, so that the stick is let go even when the check throws.
        SetStick(FindPad(1), isFar ? 0 : right, isFar ? 0 : up);
        Check(!isFar || !mustArrive, problem.empty() ? "too far" : problem);
        return !way || isFar;
    };
}

Command FollowGuideTo(const std::string& name, int frames) {
    return FollowGuide([name] { return s_xGuides.m_fnTo(name); }, frames);
}

Command Go(Words& words) {
    std::string name = words.NextText();
    return FollowGuideTo(name, words.Next<int>());
}

Command FollowArrow(Words& words) {
    return FollowGuideTo("", words.Next<int>());
}

// Like somebody who keeps an eye on something and steers there.
Command Walk(Words& words) {
    float right = words.NextFraction(), down = words.NextFraction();
    return FollowGuide([=] { return s_xGuides.m_fnToSeen(right, down); }, words.Next<int>(), false);
}

std::filesystem::path PicturePath(const std::string& name) {
    Check(!GetOptions().m_sOutput.empty(), "pictures need --out");
    return std::filesystem::path(GetOptions().m_sOutput) / (name + ".png");
}

void SavePicture(const std::string& name) {
    Picture picture = GetShownPicture();
    for (Colour& pixel : picture.m_axPixels) pixel.a = 255;  // nobody sees the frame's own alpha
    Check(WritePng(PicturePath(name), picture.m_axPixels, picture.m_iWidth, picture.m_iHeight), "cannot be written");
}

// Who shows no new frame for so long is not waited for.
Command Shot(Words& words) {
    // The first call only asks for a picture, since a frame has to be drawn with m_bLooks set.
    // Later calls wait until one is, and the 61st call saves whatever is shown.
    return [name = words.Next<std::string>(), frames = 0]() mutable {
        constexpr int Longest = 60;
        s_xScript.m_bLooks = frames == 0 || (!IsShownFrameDrawn() && frames < Longest);
        ++frames;
        if (!s_xScript.m_bLooks) SavePicture(name);
        return !s_xScript.m_bLooks;
    };
}

Command StartFilm(Words& words) {
    Film film{.m_sName = words.Next<std::string>()};
    film.m_iEvery = words.Next<int>();
    film.m_iPictures = words.Next<int>();
    Check(film.m_iEvery > 0, "there is no such number of frames");
    // Takes effect when the line's turn comes and replaces a film that is still running.
    return Once([film] { s_xScript.m_xFilm = film; });
}

void StepFilm() {
    Film& film = s_xScript.m_xFilm;
    // Stops counting once the film is over. With a picture every 5 frames, frame 5 gives number 1
    // and frame 10 gives number 2.
    if (film.IsOver() || ++film.m_iFrame % film.m_iEvery != 0) return;
    SavePicture(film.m_sName + std::to_string(film.m_iFrame / film.m_iEvery));
}

Picture LoadPicture(const std::string& name) {
    auto picture = ReadPng(PicturePath(name));
    Check(picture.has_value(), "no picture " + name);
    return std::move(*picture);
}

// Two pictures of this run, and the part of the screen to look at.
Command Compare(Words& words, bool same) {
    auto first = words.Next<std::string>(), second = words.Next<std::string>();
    float left = words.NextFraction(), top = words.NextFraction();
    float right = words.NextFraction(), bottom = words.NextFraction();
    return Once([=] {
        Picture a = LoadPicture(first), b = LoadPicture(second);
        Check(a.m_iWidth == b.m_iWidth && a.m_iHeight == b.m_iHeight, "their sizes differ");
        // Fractions of 0.25 and 0.5 in a width of 640 compare columns 160 to 319. The right edge
        // is kept from falling left of the left one, since std::equal needs a range that runs
        // forwards. An area without pixels counts as equal.
        int from = int(left * float(a.m_iWidth)), to = std::max(int(right * float(a.m_iWidth)), from);
        bool equal = true;
        for (int y = int(top * float(a.m_iHeight)); y < int(bottom * float(a.m_iHeight)); ++y) {
            auto row = a.m_axPixels.begin() + y * a.m_iWidth, other = b.m_axPixels.begin() + y * a.m_iWidth;
            equal = equal && std::equal(row + from, row + to, other + from);
        }
        Check(equal == same, same ? "they differ" : "they agree");
    });
}

// Looks at what was reported since the command before it began.
Command WaitFor(Words& words) {
    std::string text = words.NextText();
    return [text, frames = words.Next<int>()]() mutable {
        size_t line = s_xScript.m_iLine;
        // Starting from the line before catches text that was reported while that command still
        // ran. After another "wait" it starts behind that one's find, so several in a row demand
        // their texts in order.
        size_t found = GetReport().find(text, line > 0 ? *s_xScript.m_axLines[line - 1].m_iUnread : 0);
        // The search comes first, so text that arrives in the very last frame still counts.
        Check(found != std::string::npos || frames-- > 0, "it never came");
        if (found == std::string::npos) return false;
        s_xScript.m_axLines[line].m_iUnread = found + text.size();
        return true;
    };
}

// Who speaks hears nothing, so A is pressed again and again.
Command Ask(Words& words) {
    return [hears = WaitFor(words), frame = 0]() mutable {
        constexpr int Pause = 6, Down = 2;
        uint16_t& buttons = FindPad(1).m_iButtons;
        // A is down in frames 0 and 1, up from 2 to 5, and down again at 6. Once the text is heard
        // it is released in the same call.
        const bool isHeard = hears(), isDown = !isHeard && frame++ % Pause < Down;
        buttons = uint16_t(isDown ? buttons | PadA : buttons & ~PadA);
        return isHeard;
    };
}

Command Expect(Words& words) {
    // Searches the whole report from its beginning and does not wait, unlike "wait".
    return Once([text = words.NextText()] { Check(GetReport().find(text) != std::string::npos, "it never came"); });
}

Command ChangeState(const std::string& state) {
    static const std::map<std::string, std::function<void()>> states = {
        {"cover open", [] { SetCoverOpen(true); }},
        {"cover close", [] { SetCoverOpen(false); }},
        {"disc in", [] { SetDisc(DriveStatus::Ready); }},
        {"disc out", [] { SetDisc(DriveStatus::NoDisc); }},
        {"disc wrong", [] { SetDisc(DriveStatus::WrongDisc); }},
        {"disc dirty", [] { SetDisc(DriveStatus::Retry); }},
        {"disc broken", [] { SetDisc(DriveStatus::FatalError); }},
    };
    Check(states.contains(state), "no such state");
    return Once(states.at(state));
}

// A card that was pulled out comes back as it was last stored.
Command ChangeCard(Words& words) {
    auto slot = words.Next<std::string>(), state = words.Next<std::string>();
    static const std::map<std::string, std::function<void(CardImage&)>> changes = {
        {"in", [](CardImage&) {}},
        {"blank", [](CardImage& card) { card = {.m_bFormatted = false}; }},
        {"foreign", [](CardImage& card) { card = {.m_iSectorSize = 2 * CardSectorSize}; }},
        {"full",
         [](CardImage& card) {
             // The last file grows by all the bytes that are free, which leaves no room for
             // another.
             auto& data = card.m_axFiles[CardFileCount - 1].m_axData;
             data.resize(data.size() + card.GetFreeBytes());
         }},
        {"damaged", [](CardImage& card) { ++card.m_axFiles.at(0).m_axData.at(0); }},
    };
    Check(slot == "a" || slot == "b", "slot a or b?");
    int number = slot == "a" ? 0 : 1;
    if (state == "out") return Once([=] { PullCard(number); });
    Check(changes.contains(state), "no such card");
    return Once([=] {
        // Even a card that is merely put in is pulled first, because PullCard is what yields the
        // image to change and insert.
        CardImage card = PullCard(number);
        changes.at(state)(card);
        InsertCard(number, std::move(card));
    });
}

Command PlugPad(Words& words) {
    PadStatus& pad = FindPad(words.Next<int>());
    auto state = words.Next<std::string>();
    Check(state == "in" || state == "out", "in or out?");
    return Once([&pad, in = state == "in"] { pad.m_bConnected = in; });
}

Command ReadCommand(Words& words) {
    static const std::map<std::string, std::function<Command(Words&)>> commands = {
        {"frames", Frames},
        {"press", Press},
        {"hold", Hold},
        {"stick", [](Words& words) { return Stick(words, SetStick); }},
        {"cstick", [](Words& words) { return Stick(words, SetCStick); }},
        {"go", Go},
        {"follow", FollowArrow},
        {"walk", Walk},
        {"shot", Shot},
        {"film", StartFilm},
        {"differ", [](Words& words) { return Compare(words, false); }},
        {"same", [](Words& words) { return Compare(words, true); }},
        {"wait", WaitFor},
        {"ask", Ask},
        {"expect", Expect},
        {"pad", PlugPad},
        {"card", ChangeCard},
        {"cover", [](Words& words) { return ChangeState("cover " + words.Next<std::string>()); }},
        {"disc", [](Words& words) { return ChangeState("disc " + words.Next<std::string>()); }},
        {"reset", [](Words&) { return During(2, 0, PressResetButton); }},
        {"quit", [](Words&) { return Once(Close); }},
    };
    auto name = words.Next<std::string>();
    Check(commands.contains(name), "no such command");
    Command command = commands.at(name)(words);
    // Each command reads its words while it is built, so whatever is left over is a mistake in the
    // line.
    Check(words.IsAtEnd(), "too many words");
    return command;
}

// Writes to the error stream only; unlike the Complain of one argument, it does not make
// HasComplained true.
void Complain(const std::string& line, const char* why) {
    std::cerr << "The script failed: " << line << " (" << why << ")\n";
}

[[noreturn]] void Fail(const std::string& line, const char* why) {
    Complain(line, why);
    // A picture that cannot be saved is only mentioned, so that the run still ends with
    // ScriptFailed.
    try {
        if (!GetOptions().m_sOutput.empty()) SavePicture("failed");
    } catch (const std::exception& failure) {
        std::cerr << "failed.png " << failure.what() << "\n";
    }
    End(ExitCode::ScriptFailed);
}

}  // namespace

static void AddLine(std::string line) {
    // Without a '#', find gives the largest size_t and the line keeps its length.
    line.resize(std::min(line.size(), line.find('#')));
    if (line.find_first_not_of(" \t\r") == std::string::npos) return;
    try {
        Words words(line);
        s_xScript.m_axLines.push_back({line, ReadCommand(words), {}});
    } catch (const std::exception& failure) {
        // Fail does not return, so only typed lines get past it; the bad one is dropped and the
        // next can be typed.
        if (!s_xScript.m_bTyped) Fail(line, failure.what());
        Complain(line, failure.what());
    }
}

// False when nobody types any more, or the program ends.
static bool HasNextLine() {
    std::string line;
    const bool isTyped = s_xScript.m_bTyped && !IsClosing();
    while (s_xScript.m_iLine == s_xScript.m_axLines.size() && isTyped && std::getline(std::cin, line)) AddLine(line);
    return s_xScript.m_iLine < s_xScript.m_axLines.size();
}

void FollowScript(std::string_view lines) {
    // Clears everything, a running film included. As m_bFile becomes false, the end of these lines
    // does not close the program.
    s_xScript = {};
    std::istringstream stream{std::string(lines)};
    for (std::string line; std::getline(stream, line);) AddLine(line);
}

void SetGuides(Guides guides) {
    s_xGuides = std::move(guides);
}

// With the lines of the parts that it uses, which may use others.
static std::string ReadScript(const std::filesystem::path& file, const std::filesystem::path& parts) {
    std::ifstream stream(file);
    if (!stream || stream.peek() == EOF) Fail(file, "cannot be read, or is empty");
    std::string lines;
    for (std::string line; std::getline(stream, line);) {
        // A line "use Door" is replaced by the lines of Door.txt in the folder of parts, where the
        // parts that it uses are looked up too.
        std::istringstream words(line);
        std::string word, part;
        lines += words >> word >> part && word == "use" ? ReadScript(parts / (part + ".txt"), parts) : line + "\n";
    }
    return lines;
}

void FollowScriptFile(const std::filesystem::path& file) {
    if (!GetOptions().m_sOutput.empty()) std::filesystem::remove(PicturePath("failed"));  // of an earlier run
    const bool isTyped = file == "-";
    FollowScript(isTyped ? "" : ReadScript(file, file.parent_path() / "Parts"));
    // Both flags are set after FollowScript, which would clear them.
    s_xScript.m_bFile = true;
    s_xScript.m_bTyped = isTyped;
}

bool IsScriptLooking() {
    // Without a script file, pictures may be wanted at any time; with one, only for a shot or a
    // film.
    return !s_xScript.m_bFile || s_xScript.m_bLooks || !s_xScript.m_xFilm.IsOver();
}

// The last picture is that of the next frame.
static void FailWithPicture(Line& line, const std::string& why) {
    // If frames are being drawn already, the picture can be taken now. Otherwise a drawn frame is
    // asked for and the command is replaced by one that throws the same reason in the next frame,
    // which leads back here with m_bLooks set.
    if (IsScriptLooking()) Fail(line.m_sText, why.c_str());
    s_xScript.m_bLooks = true;
    line.m_fnCommand = Once([why] { Check(false, why); });
}

void StepScript() {
    constexpr int LongestEnd = 600;
    StepFilm();
    while (HasNextLine()) {
        // Fetched anew in each round, because a typed line added by HasNextLine may move the whole
        // vector.
        Line& line = s_xScript.m_axLines[s_xScript.m_iLine];
        // Only at the first asking, so that a command of many frames keeps the place where it
        // began.
        if (!line.m_iUnread) line.m_iUnread = GetReport().size();
        try {
            if (!line.m_fnCommand()) return;
        } catch (const std::exception& failure) {
            if (!s_xScript.m_bTyped) return FailWithPicture(line, failure.what());
            // A typed command that failed counts as done, and the next line gets its turn.
            Complain(line.m_sText, failure.what());
        }
        ++s_xScript.m_iLine;
    }
    if (!s_xScript.m_bFile) return;
    Close();
    // Close is asked again in each frame, and the 601st that still gets here is a failure.
    if (++s_xScript.m_iFramesClosing > LongestEnd) Fail("quit", "the program goes on");
}

}  // namespace Console
