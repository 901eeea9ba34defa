/*
 * Turns a glTF scene into an actor. Importer adds the nodes depth-first, binds the skin, lays the
 * animations on one row of 60 frames a second, numbers the variants and plays the result to find
 * its box. The order matters: skin and animations find their nodes through m_aiPlaces, which
 * AddNode fills, and the box needs the finished tracks and segments. Tracks grow only at their
 * end, so animations have to be read in the order of their spans.
 */
#include "Tools/Pack/GltfActor.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <stdexcept>

#include "Quessa/Actor/Motion/Animation.h"
#include "Tools/Pack/GltfFile.h"
#include "Tools/Pack/GltfMesh.h"
#include "Tools/Pack/PackageWriter.h"

namespace {

using namespace Gltf;

// ---- Keys

// A file's animations lie one after another on the actor's one row of frames.
struct Span {
    // The length is the distance to the last frame, so a span of length 60 from 0 holds the 61
    // frames 0 to 60.
    int m_iStart, m_iLength;
};

// A key that isn't later than the last one is dropped without an error, so the first value for a
// frame wins. AddKeys and HoldRest rely on this when they set keys at the ends of a span that may
// have them already.
template <class T>
void AddKey(qaTrack<T>& track, int frame, const T& value) {
    if (frame < 0 || frame > UINT16_MAX) throw std::runtime_error("more frames than a track can hold");
    if (!track.IsEmpty() && track.m_aiFrames.back() >= frame) return;
    track.m_aiFrames.push_back(uint16_t(frame));
    track.m_axValues.push_back(value);
}

// The first and the last value reach to the ends of the span, so that its neighbours stay out of it.
template <class T, class Convert>
void AddKeys(qaTrack<T>& track, const Span& span, const std::vector<Row>& times, const std::vector<Row>& values,
             bool steps, Convert convert) {
    if (times.empty() || values.size() < times.size()) throw std::runtime_error("an animation without its keys");
    AddKey(track, span.m_iStart, convert(values[0]));
    for (size_t i = 0; i < times.size(); ++i) {
        // Times are in seconds: 0.5 in a span from 61 lands on frame 91.
        int frame = span.m_iStart + int(std::lround(times[i][0] * 60));
        // A stepped value holds until one frame before the next key, so that the change takes a
        // single frame instead of blending over the whole gap.
        if (steps && i > 0) AddKey(track, frame - 1, convert(values[i - 1]));
        AddKey(track, frame, convert(values[i]));
    }
    AddKey(track, span.m_iStart + span.m_iLength, convert(values[times.size() - 1]));
}

// The track must have a key: an empty one would pass the test and get a default value from resize.
// HoldRest has given keys to the tracks that come here.
template <class T>
void KeepOneIfAlike(qaTrack<T>& track) {
    bool alike = std::ranges::all_of(track.m_axValues, [&](const T& value) { return value == track.m_axValues[0]; });
    if (!alike) return;
    track.m_aiFrames.resize(1);
    track.m_axValues.resize(1);
}

// The weights of all targets stand one after another, key by key.
std::vector<Row> TogetherByKey(const std::vector<Row>& weights, size_t keys) {
    std::vector<Row> rows(keys);
    // No keys means no targets, which avoids dividing by zero. With 2 keys and 6 weights there are
    // 3 targets, and weight 4 goes to row 1, target 1.
    size_t targets = keys ? std::min(weights.size() / keys, std::tuple_size_v<Row>) : 0;
    for (size_t i = 0; i < keys * targets; ++i) rows[i / targets][i % targets] = weights[i][0];
    return rows;
}

// The three targets that count most.
qaMorphKey MorphKey(const Row& weights) {
    std::array<uint8_t, std::tuple_size_v<Row>> order;
    std::iota(order.begin(), order.end(), uint8_t(0));
    // Sorted by size without the sign, as a negative weight counts too; at a tie the lower target
    // comes first. Targets are stored plus one, with 0 for none: weights 0, 0.2, -0.7 and then
    // zeros give targets 3, 2, 0.
    std::ranges::stable_sort(order, std::greater{}, [&](uint8_t i) { return std::abs(weights[i]); });
    qaMorphKey key{};
    for (size_t i = 0; i < 3; ++i) {
        key.m_afWeights[i] = weights[order[i]];
        if (weights[order[i]] != 0) key.m_aiTargets[i] = uint8_t(order[i] + 1);
    }
    return key;
}

// "walk12" becomes "walk"; a name of digits alone becomes empty. The cast matters because isdigit
// isn't defined for negative characters.
std::string WithoutNumber(std::string name) {
    while (!name.empty() && std::isdigit(uint8_t(name.back()))) name.pop_back();
    return name;
}

// ---- The file

class Importer {
public:
    explicit Importer(const std::filesystem::path& path) : m_xFile(path) {}

    std::unique_ptr<ImportedActor> Import();

private:
    void AddNode(size_t number, int parent);
    void ReadSkin(size_t skin);
    void ReadAnimations();
    void ReadAnimation(const YAML::Node& animation, const Span& span);
    void ReadEvents(const YAML::Node& events, const Span& span);
    bool IsMorphed(size_t node) const;
    int LengthOf(const YAML::Node& animation);
    void HoldRest(const Span& span);

    GltfFile m_xFile;
    std::unique_ptr<ImportedActor> m_pxImported = std::make_unique<ImportedActor>();
    // Refers into the object above, so m_pxImported has to be declared first; m_xMeshes needs both
    // it and the file. Import gives the object away, so an Importer serves once.
    qaActorData& m_xActor = m_pxImported->m_xActor;
    GltfMeshReader m_xMeshes{m_xFile, m_pxImported->m_apxTextures};
    std::map<size_t, size_t> m_aiPlaces;  // of the file's nodes in the actor
    // Negative until AddNode meets a node with a skin.
    int m_iSkin = -1;
};

void Importer::AddNode(size_t number, int parent) {
    const YAML::Node description = m_xFile["nodes"][number];
    const YAML::Node mesh = description["mesh"];
    if (description["skin"]) {  // its place doesn't count: the bones have theirs
        int skin = description["skin"].as<int>();
        if (m_iSkin >= 0 && m_iSkin != skin) throw std::runtime_error("more than one skin");
        m_iSkin = skin;
        // Nodes that share the skin put their meshes into one block. They get no node in the actor
        // and no entry in m_aiPlaces, and their children aren't visited.
        if (!m_xActor.m_pxSkin) m_xActor.m_pxSkin = std::make_unique<qaMeshBlock>();
        m_xActor.m_pxSkin->m_iInfluences = 3;
        m_xMeshes.Read(mesh.as<size_t>(), *m_xActor.m_pxSkin);
        return;
    }

    auto index = m_xActor.m_axNodes.size();
    m_aiPlaces[number] = index;
    qaActorNode& node = m_xActor.m_axNodes.emplace_back();
    node.m_iId = HashOfName(description["name"].as<std::string>(""));
    node.m_iParent = parent;
    if (mesh) {
        node.m_eType = qaNodeType::Mesh;
        node.m_pxMesh = std::make_unique<qaMeshBlock>();
        m_xMeshes.Read(mesh.as<size_t>(), *node.m_pxMesh);
    }
    for (const YAML::Node& child : description["children"]) AddNode(child.as<size_t>(), int(index));
    // Taken by index, as adding the children may have moved the nodes and left the reference
    // behind. The children directly follow their parent, so the size includes the node itself:
    // index 2 with 5 nodes now gives 3.
    m_xActor.m_axNodes[index].m_iSubtreeSize = int(m_xActor.m_axNodes.size() - index);
}

void Importer::ReadSkin(size_t skin) {
    const YAML::Node description = m_xFile["skins"][skin];
    std::vector<Row> matrices = m_xFile.Read(description["inverseBindMatrices"]);
    m_xActor.m_iFlags |= qaSoftSkin;
    m_xActor.m_iBoneCount = int(description["joints"].size());
    if (m_xActor.m_iBoneCount > UINT8_MAX) throw std::runtime_error("too many bones");
    for (size_t bone = 0; bone < description["joints"].size(); ++bone) {
        // A bone's number is its position in the skin's list of joints, which is also how the
        // vertices name it. A joint outside the scene has no place, and at() throws.
        qaActorNode& node = m_xActor.m_axNodes[m_aiPlaces.at(description["joints"][bone].as<size_t>())];
        node.m_eType = qaNodeType::Bone;
        node.m_iBone = int(bone);
        node.m_xInverseBind = Matrix(matrices.at(bone));
    }
    for (const qaVertexBones& bones : m_xActor.m_pxSkin->m_axBones) {
        // Bones with a weight of zero are checked as well, since the largest number of the vertex
        // decides.
        if (std::ranges::max(bones.m_aiBones) >= m_xActor.m_iBoneCount)
            throw std::runtime_error("a vertex hangs on a bone that there is not");
    }
}

// ---- Animations

void Importer::ReadAnimation(const YAML::Node& animation, const Span& span) {
    for (const YAML::Node& channel : animation["channels"]) {
        const YAML::Node target = channel["target"], sampler = animation["samplers"][channel["sampler"].as<size_t>()];
        auto place = m_aiPlaces.find(target["node"].as<size_t>());
        auto interpolation = sampler["interpolation"].as<std::string>("LINEAR"),
             path = target["path"].as<std::string>();
        bool morphs = path == "weights";
        // A node with the skin has no place, so its movements are passed over and its weights
        // alone go on. The test comes before the one for curves, so a channel passed over can't
        // fail there.
        if (place == m_aiPlaces.end() && !morphs) continue;
        if (interpolation == "CUBICSPLINE") throw std::runtime_error("animation curves: bake them into keys");
        bool steps = interpolation == "STEP";
        std::vector<Row> times = m_xFile.Read(sampler["input"]), values = m_xFile.Read(sampler["output"]);
        // The first node has the skin's weights.
        qaActorNode& node = m_xActor.m_axNodes[place == m_aiPlaces.end() ? 0 : place->second];
        if (morphs) AddKeys(node.m_xMorphs, span, times, TogetherByKey(values, times.size()), steps, MorphKey);
        if (path == "translation") AddKeys(node.m_xPositions, span, times, values, steps, Point);
        if (path == "rotation") AddKeys(node.m_xOrientations, span, times, values, steps, Turn);
        if (path == "scale") AddKeys(node.m_xScales, span, times, values, steps, Size);
    }
}

// Scripts stand as the engine reads them: the packer knows no actions.
void Importer::ReadEvents(const YAML::Node& events, const Span& span) {
    for (const YAML::Node& event : events) {
        auto joint = event["joint"].as<std::string>();
        // Compared by hash, as the nodes keep no names; the first match gets the event.
        auto node = std::ranges::find(m_xActor.m_axNodes, HashOfName(joint), &qaActorNode::m_iId);
        if (node == m_xActor.m_axNodes.end())
            throw std::runtime_error("an event at \"" + joint + "\", which isn't there");
        int frame = event["frame"].as<int>();
        if (frame < 0 || frame > span.m_iLength) throw std::runtime_error("an event outside its animation");
        // Counted along the actor's whole row: frame 10 of an animation that starts at 61 becomes
        // 71.
        node->m_axEvents.push_back({.m_iFrame = span.m_iStart + frame,
                                    .m_bClient = true,
                                    .m_sName = "script",
                                    .m_sText = event["script"].as<std::string>()});
    }
}

// The latest key of any sampler sets the length, so shorter channels hold their last value up to
// it. An end at 1.5 seconds gives 90 frames.
int Importer::LengthOf(const YAML::Node& animation) {
    float end = 0;
    for (const YAML::Node& sampler : animation["samplers"]) {
        for (const Row& time : m_xFile.Read(sampler["input"])) end = std::max(end, time[0]);
    }
    return int(std::lround(end * 60));
}

bool Importer::IsMorphed(size_t node) const {
    // The first node stands for the skin here, just as ReadAnimation gives it the skin's weights.
    const std::unique_ptr<qaMeshBlock>& mesh =
        node == 0 && m_xActor.m_pxSkin ? m_xActor.m_pxSkin : m_xActor.m_axNodes[node].m_pxMesh;
    return mesh && !mesh->m_xMorphs.m_axTargets.empty();
}

// What an animation leaves alone stays as the file has placed it.
void Importer::HoldRest(const Span& span) {
    for (const auto& [number, place] : m_aiPlaces) {
        const YAML::Node description = m_xFile["nodes"][number];
        qaActorNode& node = m_xActor.m_axNodes[place];
        // Has to run after ReadAnimation for the same span. A track that the animation has filled
        // already reaches the end, so AddKey drops both keys; an untouched one gets the rest value
        // at both ends and can't blend with its neighbours.
        for (int frame : {span.m_iStart, span.m_iStart + span.m_iLength}) {
            AddKey(node.m_xPositions, frame, Point(RowOf(description["translation"], {})));
            AddKey(node.m_xOrientations, frame, Turn(RowOf(description["rotation"], {0, 0, 0, 1})));
            AddKey(node.m_xScales, frame, Size(RowOf(description["scale"], {1, 1, 1})));
            if (IsMorphed(place)) AddKey(node.m_xMorphs, frame, {});
        }
    }
}

// Movements without a figure are for figures of all sizes, whose bones keep their own lengths.
void LeaveBonesAsTheyAre(qaActorData& actor) {
    bool hasMesh =
        actor.m_pxSkin || std::ranges::any_of(actor.m_axNodes, [](const auto& n) { return bool(n.m_pxMesh); });
    if (hasMesh || actor.m_axSegments.empty()) return;
    for (qaActorNode& node : actor.m_axNodes) {
        // The roots keep their positions, which carry the figure. Other nodes lose theirs if they
        // stand still, so this has to wait until FindBox has used them.
        if (node.m_iParent >= 0 && !node.m_xPositions.Moves()) node.m_xPositions = {};
    }
}

void Importer::ReadAnimations() {
    int frame = 0;
    for (const YAML::Node& animation : m_xFile["animations"]) {
        Span span{frame, LengthOf(animation)};
        ReadAnimation(animation, span);
        HoldRest(span);
        if (animation["extras"]) ReadEvents(animation["extras"]["events"], span);
        auto name = animation["name"].as<std::string>();
        qaAnimSegment& segment = m_xActor.m_axSegments.emplace_back();
        segment.m_iId = HashOfName(name);
        segment.m_iGroup = HashOfName(WithoutNumber(name));
        // Segments count in units of qaFrameUnits, while tracks and events count whole frames.
        segment.m_iStart = span.m_iStart * qaFrameUnits;
        segment.m_iEnd = (span.m_iStart + span.m_iLength) * qaFrameUnits;
        // One frame past the end, so that spans don't share a key: after frames 0 to 60 the next
        // starts at 61.
        frame += span.m_iLength + 1;
    }
    // Without animations the rest pose is the one key: both ends are frame 0, and the second is
    // dropped.
    if (m_xActor.m_axSegments.empty()) HoldRest({0, 0});
    for (qaActorNode& node : m_xActor.m_axNodes) {
        // Only now that the animations are all in: a track cut down to one key earlier would blend
        // from there towards the keys of a later animation.
        KeepOneIfAlike(node.m_xPositions);
        KeepOneIfAlike(node.m_xOrientations);
        KeepOneIfAlike(node.m_xScales);
        // A scale of one throughout needs no track.
        if (node.m_xScales.m_axValues == std::vector<qmVector>{{1, 1, 1}}) node.m_xScales = {};
    }
}

// Variants of a movement follow each other.
void NumberVariants(std::vector<qaAnimSegment>& segments) {
    // Brings the variants together, in the file's order because the sort is stable. "walk1", "run"
    // and "walk2" give walk the variants 0 and 1 of 2, and run 0 of 1. The groups themselves are
    // ordered by hash, not by name.
    std::ranges::stable_sort(segments, {}, &qaAnimSegment::m_iGroup);
    for (auto first = segments.begin(); first != segments.end();) {
        auto end = std::find_if(first, segments.end(), [&](const auto& s) { return s.m_iGroup != first->m_iGroup; });
        for (auto variant = first; variant != end; ++variant) {
            variant->m_iVariant = uint8_t(variant - first);
            variant->m_iVariantCount = uint8_t(end - first);
        }
        first = end;
    }
}

// ---- The box that holds the actor in all its poses

void Widen(qaActorData& actor, const qmVector& point) {
    auto widen = [](float& minimum, float& maximum, float value) {
        minimum = std::min(minimum, value);
        maximum = std::max(maximum, value);
    };
    widen(actor.m_xMinimum.x, actor.m_xMaximum.x, point.x);
    widen(actor.m_xMinimum.y, actor.m_xMaximum.y, point.y);
    widen(actor.m_xMinimum.z, actor.m_xMaximum.z, point.z);
}

void WidenByPose(qaActorData& actor, const qaActorInstance& instance) {
    for (const qaNodeInstance& node : instance.m_axNodes) {
        // The motion node's own place doesn't widen the box, but a mesh on it still does.
        if (&node != instance.m_pxMotionNode) Widen(actor, node.m_xMatrix.Row(3));
        if (!node.m_pxNode->m_pxMesh) continue;
        for (const qdVertex& v : node.m_pxNode->m_pxMesh->m_axVertices) {
            Widen(actor, qmMatrixTransformPoint(node.m_xMatrix, {v.x, v.y, v.z}));
        }
    }
    if (!actor.m_pxSkin) return;
    for (size_t i = 0; i < actor.m_pxSkin->m_axVertices.size(); ++i) {
        const qdVertex& v = actor.m_pxSkin->m_axVertices[i];
        // The vertex follows its first bone alone instead of the blend of its bones, so the box is
        // an estimate where several pull at it.
        size_t strongest = actor.m_pxSkin->m_axBones[i].m_aiBones[0];
        Widen(actor, qmMatrixTransformPoint(instance.m_axBones[strongest], {v.x, v.y, v.z}));
    }
}

void FindBox(qaActorData& actor) {
    auto instance = qaCreateActorInstance(actor, qaAnimationKind::Channels, 0);
    qaUpdateNodeMatrices(*instance);
    // The pose before any sampling counts too; for an actor without segments it is the only one.
    WidenByPose(actor, *instance);
    for (const qaAnimSegment& segment : actor.m_axSegments) {
        for (int frame = segment.m_iStart; frame <= segment.m_iEnd; frame += qaFrameUnits) {
            qaSampleAnimationAll(*instance, actor, frame);
            qaUpdateNodeMatrices(*instance);
            WidenByPose(actor, *instance);
        }
    }
}

// ---- The whole

void CountInfluences(qaMeshBlock& skin) {
    skin.m_iInfluences = 1;
    for (const qaVertexBones& bones : skin.m_axBones) {
        int count = int(std::ranges::count_if(bones.m_afWeights, [](float weight) { return weight > 0; }));
        skin.m_iInfluences = std::max(skin.m_iInfluences, count);
    }
}

std::unique_ptr<ImportedActor> Importer::Import() {
    const YAML::Node scene = m_xFile["scenes"][m_xFile["scene"].as<size_t>(0)];
    for (const YAML::Node& node : scene["nodes"]) AddNode(node.as<size_t>(), -1);
    if (m_xActor.m_axNodes.empty() || m_xActor.m_axNodes.size() > UINT8_MAX) throw std::runtime_error("1 to 255 nodes");
    if (m_iSkin >= 0) {
        ReadSkin(size_t(m_iSkin));
        CountInfluences(*m_xActor.m_pxSkin);
        bool hasOthers = std::ranges::any_of(m_xActor.m_axNodes, [](const auto& node) { return bool(node.m_pxMesh); });
        if (hasOthers) throw std::runtime_error("a figure with a skin has all its meshes on it");
    }
    ReadAnimations();
    NumberVariants(m_xActor.m_axSegments);
    FindBox(m_xActor);
    LeaveBonesAsTheyAre(m_xActor);
    return std::move(m_pxImported);
}

}  // namespace

std::unique_ptr<ImportedActor> ReadGltfActor(const std::filesystem::path& path) {
    return Importer(path).Import();
}
