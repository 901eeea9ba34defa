// Worlds as a person writes them. A file holds the settings of the world (CVWorldRecord) and its sectors, each with its
// nodes; RecordSource.h tells how members are written. Nodes may stand below one another:
//
//   heapSize: 0
//   sharedClasses: [{SimBodyBox: {mass: 5}}]       for all nodes who say "shared SimBodyBox"
//   sectors:
//     - name: World
//       atmosphere: {clearColour: [0, 0, 64]}
//       nodes:
//         - {keyword: refpoint, name: Start, placement: {position: [0, 10, 0]}, children: [...]}
#pragma once

#include <filesystem>

#include "Tools/Worlds/RecordSource.h"
#include "Veltra/World/WorldTemplate.h"

struct WorldFile {
    int32_t m_iHeapSize = 0;
    CVWorldRecord m_xSettings;
    std::vector<ECClassRef> m_axSharedClasses;
    std::vector<CVSectorRecord> m_axSectors;

    void Fields(CVFieldList& list) {
        LIST(m_iHeapSize);
        m_xSettings.Fields(list);
        LIST(m_axSharedClasses, m_axSectors);
    }
};

WorldFile ReadWorld(const std::string& file, const YAML::Node& source);

// The world's template. Classes are those of the running engine. Errors name file and line (std::runtime_error).
std::vector<uint8_t> WriteWorld(const std::string& file, const YAML::Node& source);
