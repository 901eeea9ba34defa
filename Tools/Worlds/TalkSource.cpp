#include "Tools/Worlds/TalkSource.h"

#include <algorithm>

static void MakeTalk(SourceTree& talk) {
    auto says = std::ranges::find(talk.m_axItems, "says", &SourceTree::m_sKey);
    if (says == talk.m_axItems.end()) return;
    std::vector<SourceTree> spoken = std::move(says->m_axItems);
    talk.m_axItems.erase(says);

    std::vector<SourceTree> rows;
    for (const char* name : {"hasLine", "girlSpeaks", "lines", "girlMovements", "otherMovements"})
        rows.push_back({talk.m_sFile, talk.m_iLine, SourceTree::Kind::Row, name, {}, {}});
    int girlLines = 0;
    for (SourceTree& item : spoken) {
        const std::string girl = "girl ";
        bool isGirl = item.m_sText.starts_with(girl);
        std::string line = isGirl ? item.m_sText.substr(girl.size()) : item.m_sText;
        std::string gesture = !isGirl ? "" : girlLines++ % 2 == 0 ? "seg_talk1" : "seg_talk2";
        if (const size_t space = line.find(' '); space != std::string::npos) {
            gesture = line.substr(space + 1);
            line.resize(space);
        }
        const std::string values[] = {"1", isGirl ? "1" : "0", line, gesture, isGirl ? "" : "seg_talk"};
        for (size_t i = 0; i < rows.size(); ++i) {
            item.m_sText = values[i];
            rows[i].m_axItems.push_back(item);
        }
    }
    std::ranges::move(rows, std::back_inserter(talk.m_axItems));
}

void MakeTalks(SourceTree& tree) {
    for (SourceTree& item : tree.m_axItems) MakeTalks(item);
    if (tree.m_sKey == "Conversation DT Header") MakeTalk(tree);
}
