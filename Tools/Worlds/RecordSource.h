// Records of a world as a person writes them, in YAML: only what differs from the defaults. Members are known by their
// names in the code without the prefix: "m_fLifeRange" is "lifeRange". SourceTree.h tells how parts that repeat get
// files of their own. Errors name file and line (std::runtime_error).
//
//   lifeRange: 2                          numbers, yes and no, texts, names of nodes
//   colour: [127, 0, 0, 127]              colours, vectors and other rows; what is left out keeps its default
//   placement: {position: [0, 0, 5], facing: 60}
//                                         as on a compass: 0 is -z, 90 is x
//   comparison: at most                   choices by name: "./check list NAME" tells which there are
//   texture: grass                        from any package; [grass, world] only from that kind of package
//   prompt: HELLO                         a text by its key; [menus, HELLO] from another table than the common one
//   cullMode: back                        a switch and its value; "none" switches it off
//   entityClass: {SimBodyBox: {mass: 5}}  an entity class with its values, or its name alone
//   entityClass: shared SimBodyBox        the one that all nodes share who say so; with values it changes for all
//   rowClass: Task DT Header              in a table: the entity class of its rows, which then hold only their members
//   script:                               the calls of actions, with their parameters and when they run
//     - vaShowNode: {node: Lamp, delay: 0.5, interval: 30 frames, repeats: 3}
//   conditions:                           all of these must hold
//     - vfNodeVisible: {node: Lamp}
//     - any: [not vfNodeEnabled: {node: Door}, begins vfInputEdge: {node: Pad}]
//                                         also "all", "none", "one", "more than 2", "fewer than 2", "exactly 2"
#pragma once

#include <yaml-cpp/yaml.h>

#include <string>
#include <vector>

#include "Veltra/Records/FieldList.h"

// A place that names something which must be there in the end.
struct Mention {
    enum Kind {
        Node,      // or a sector
        InFile,    // a text, a sound, or a part of a model
        Movement,  // of a model
    };

    std::string m_sName, m_sFile;
    int m_iLine;
    Kind m_eKind = Node;
    std::string m_sModel = {};
};

// Adds what the record names.
void ReadRecordSource(const std::string& file, const YAML::Node& source, CVMember record,
                      std::vector<Mention>& mentions);
