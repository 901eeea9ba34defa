/*
 * Replaces the keys of spoken lines by their numbers and turns the "says" of a conversation into
 * the parallel rows that its record holds. TalkWriter walks the tree from the leaves up. The first
 * key it meets makes it load the voices, which fill two maps from a text's key to its number and
 * its sound. WriteTalk needs both: the number goes into the rows, and the sound lets GestureChoice
 * pick a movement where none is written.
 */
#include "Tools/Worlds/TalkSource.h"

#include <algorithm>
#include <map>

namespace {

class TalkWriter {
public:
    void Write(SourceTree& tree) {
        // Items go first, so the rows that WriteTalk adds afterwards aren't walked again.
        for (SourceTree& item : tree.m_axItems) Write(item);
        const bool isWritten = tree.m_sKey == "taskLine";  // nobody speaks it
        if (!isWritten && (tree.m_sKey == "line" || tree.m_sKey.ends_with("Line"))) PutNumber(tree);
        if (tree.m_sKey == "Conversation DT Header") WriteTalk(tree);
    }

private:
    void WriteTalk(SourceTree& talk);
    void PutNumber(SourceTree& line);
    void ReadVoices(const std::string& file);

    std::map<std::string, std::string> m_asNumbers, m_asSounds;  // of lines, by the keys of their texts
};

// What a line sounds like is in the name of its sound. For each mood there are several gestures. They take turns in a
// talk, so that nobody does the same twice, and the number of its first line settles which begins.
class GestureChoice {
public:
    std::string Choose(const std::string& sound, bool isGirl, int line) {
        // The moods are tried in order: a sound with both "_question_" and "_sigh_" counts as a
        // question.
        const Mood* mood = std::ranges::find_if(
            Moods, [&](const Mood& each) { return sound.find(each.m_sSound) != std::string::npos; });
        // Each gesture and kind of speaker has its own turn, begun with the number of the line
        // that first needs it. If that is 13 and a girl asks, 13 % 4 gives seg_asks2, and her next
        // question gets seg_asks3. Both kinds of cheering share one turn.
        int& turn = m_aiTurns.try_emplace({mood->m_sGesture, isGirl}, line).first->second;
        const int which = turn++ % (isGirl ? mood->m_iGirlsHave : mood->m_iOthersHave);
        return std::string(mood->m_sGesture) + std::to_string(which + 1);  // without it the game would take any of them
    }

private:
    struct Mood {
        std::string_view m_sSound, m_sGesture;
        int m_iGirlsHave, m_iOthersHave;
    };
    static constexpr Mood Moods[] = {{"_question_", "seg_asks", 4, 2},
                                     {"_sigh_", "seg_sighs", 4, 2},
                                     {"_cheer_", "seg_cheers", 3, 2},
                                     {"_hurrah_", "seg_cheers", 3, 2},
                                     {"", "seg_talk", 7, 4}};

    std::map<std::pair<std::string_view, bool>, int> m_aiTurns;
};

// "SUMMER_ROUND seg_clothescustom3" is cut to "SUMMER_ROUND" and the rest is returned. A text
// without a space stays whole.
static std::string CutAfterSpace(std::string& text) {
    const size_t space = text.find(' ');
    if (space == std::string::npos) return "";
    const std::string rest = text.substr(space + 1);
    text.resize(space);
    return rest;
}

void TalkWriter::WriteTalk(SourceTree& talk) {
    auto says = std::ranges::find(talk.m_axItems, "says", &SourceTree::m_sKey);
    if (says == talk.m_axItems.end()) return;
    std::vector<SourceTree> spoken = std::move(says->m_axItems);
    talk.m_axItems.erase(says);
    if (talk.Find("offersTask") && talk.Find("completesTask"))
        FailAt(talk.m_sFile, talk.m_iLine, "a conversation that offers a task can't complete one");

    std::vector<SourceTree> rows;
    // The order must match that of "values" below. Entry n of each row belongs to the n-th spoken
    // line.
    for (const char* name : {"hasLine", "girlSpeaks", "lines", "girlMovements", "otherMovements"})
        rows.push_back({talk.m_sFile, talk.m_iLine, SourceTree::Kind::Row, name, {}, {}});
    GestureChoice gestures;
    for (SourceTree& item : spoken) {
        const std::string girl = "girl ";
        bool isGirl = item.m_sText.starts_with(girl);
        std::string line = isGirl ? item.m_sText.substr(girl.size()) : item.m_sText;
        std::string gesture = CutAfterSpace(line);
        // The gesture still holds all that followed the key, so a second cut parts the speaker's
        // movement from the listener's.
        std::string listening = CutAfterSpace(gesture);  // of the other one
        // While nobody sees her she would look about, and have her back to us when it is her turn.
        if (listening.empty() && !isGirl) listening = "seg_posebreathe";
        item.m_sText = line;
        PutNumber(item);
        // The sound is found by the key, which "line" still holds, while the item's text has
        // become the number by now.
        if (gesture.empty()) gesture = gestures.Choose(m_asSounds[line], isGirl, std::atoi(item.m_sText.c_str()));
        // These are copies, as the loop below overwrites the item's text for each row. The item
        // itself is reused so that every entry keeps its file and line.
        const std::string values[] = {"1", isGirl ? "1" : "0", item.m_sText, isGirl ? gesture : listening,
                                      isGirl ? listening : gesture};
        for (size_t i = 0; i < rows.size(); ++i) {
            item.m_sText = values[i];
            rows[i].m_axItems.push_back(item);
        }
    }
    std::ranges::move(rows, std::back_inserter(talk.m_axItems));

    const SourceTree* other = talk.Find("other");
    // One place given by hand is enough to leave both alone. Otherwise "other: Bastian" leads to
    // "Bastian Partner" and "Bastian Talking".
    if (!other || talk.Find("girlPlace") || talk.Find("otherPlace")) return;
    // A copy, because adding to the talk's items below may move what "other" points to.
    const std::string name = other->m_sText;
    for (const auto& [place, end] : {std::pair("girlPlace", " Partner"), std::pair("otherPlace", " Talking")})
        talk.m_axItems.push_back({talk.m_sFile, talk.m_iLine, SourceTree::Kind::Text, place, name + end, {}});
}

void TalkWriter::PutNumber(SourceTree& line) {
    int number = 0;
    // A line that is already a number stays, and needs no voice.
    if (line.m_eKind != SourceTree::Kind::Text || line.Get(number)) return;
    if (m_asNumbers.empty()) ReadVoices(line.m_sFile);
    auto found = m_asNumbers.find(line.m_sText);
    if (found == m_asNumbers.end())
        FailAt(line.m_sFile, line.m_iLine, "nobody has a voice for \"" + line.m_sText + "\"");
    line.m_sText = found->second;
}

void TalkWriter::ReadVoices(const std::string& file) {
    // Read as if this "use" stood in the given file, so the search for Parts begins in that file's
    // folder.
    for (const SourceTree& row : ReadSourceTree(file, YAML::Load("use: common/voices/*")).m_axItems) {
        const SourceTree *line = row.Find("line"), *text = row.Find("subtitle");
        if (!line || !text) continue;
        // For a text from another table, as in [menus, HELLO], the key is the last item. The table
        // is dropped, so equal keys from two tables count as a double.
        const std::string& key = text->m_axItems.empty() ? text->m_sText : text->m_axItems.back().m_sText;
        if (!m_asNumbers.emplace(key, line->m_sText).second)
            FailAt(row.m_sFile, row.m_iLine, "a second line says \"" + key + "\"");
        if (const SourceTree* sound = row.Find("sound")) m_asSounds[key] = sound->m_sText;
    }
}

}  // namespace

void MakeTalks(SourceTree& tree) {
    TalkWriter().Write(tree);
}
