#include "Tools/Worlds/TalkSource.h"

#include <algorithm>
#include <map>

namespace {

class TalkWriter {
public:
    void Write(SourceTree& tree) {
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

// What a line sounds like is in the name of its sound. Girls have several gestures for each mood, and the line's number
// settles which: so she doesn't answer everybody with the same one. Others use two by turns when they only tell
// something.
static std::string ChooseGesture(const std::string& sound, bool isGirl, int line, int linesBefore) {
    for (const auto& [mood, gesture, girlsHave] :
         {std::tuple("_question_", "seg_asks", 3), std::tuple("_sigh_", "seg_sighs", 3),
          std::tuple("_cheer_", "seg_cheers", 2), std::tuple("_hurrah_", "seg_cheers", 2)}) {
        if (sound.find(mood) == std::string::npos) continue;
        const int which = isGirl ? line % girlsHave : 0;
        return which == 0 ? gesture : gesture + std::to_string(which + 1);
    }
    if (isGirl) return "seg_talk" + std::to_string(line % 5 + 1);
    return linesBefore % 2 == 0 ? "seg_talk" : "seg_talk2";
}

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
    for (const char* name : {"hasLine", "girlSpeaks", "lines", "girlMovements", "otherMovements"})
        rows.push_back({talk.m_sFile, talk.m_iLine, SourceTree::Kind::Row, name, {}, {}});
    int linesBefore = 0;  // of the other one
    for (SourceTree& item : spoken) {
        const std::string girl = "girl ";
        bool isGirl = item.m_sText.starts_with(girl);
        std::string line = isGirl ? item.m_sText.substr(girl.size()) : item.m_sText;
        std::string gesture = CutAfterSpace(line);
        const std::string listening = CutAfterSpace(gesture);  // of the other one
        item.m_sText = line;
        PutNumber(item);
        if (gesture.empty())
            gesture = ChooseGesture(m_asSounds[line], isGirl, std::atoi(item.m_sText.c_str()), linesBefore);
        linesBefore += !isGirl;
        const std::string values[] = {"1", isGirl ? "1" : "0", item.m_sText, isGirl ? gesture : listening,
                                      isGirl ? listening : gesture};
        for (size_t i = 0; i < rows.size(); ++i) {
            item.m_sText = values[i];
            rows[i].m_axItems.push_back(item);
        }
    }
    std::ranges::move(rows, std::back_inserter(talk.m_axItems));

    const SourceTree* other = talk.Find("other");
    if (!other || talk.Find("girlPlace") || talk.Find("otherPlace")) return;
    const std::string name = other->m_sText;
    for (const auto& [place, end] : {std::pair("girlPlace", " Partner"), std::pair("otherPlace", " Talking")})
        talk.m_axItems.push_back({talk.m_sFile, talk.m_iLine, SourceTree::Kind::Text, place, name + end, {}});
}

void TalkWriter::PutNumber(SourceTree& line) {
    int number = 0;
    if (line.m_eKind != SourceTree::Kind::Text || line.Get(number)) return;
    if (m_asNumbers.empty()) ReadVoices(line.m_sFile);
    auto found = m_asNumbers.find(line.m_sText);
    if (found == m_asNumbers.end())
        FailAt(line.m_sFile, line.m_iLine, "nobody has a voice for \"" + line.m_sText + "\"");
    line.m_sText = found->second;
}

void TalkWriter::ReadVoices(const std::string& file) {
    for (const SourceTree& row : ReadSourceTree(file, YAML::Load("use: common/voices/*")).m_axItems) {
        const SourceTree *line = row.Find("line"), *text = row.Find("subtitle");
        if (!line || !text) continue;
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
