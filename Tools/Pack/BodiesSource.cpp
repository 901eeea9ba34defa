/*
 * Turns a YAML description of physics bodies, joints and controllers into one block of bytes.
 * ReadBodiesSource first gathers the names and places of the bodies, since joints and controllers
 * refer to bodies by name and joints need their places too. Behind a header of 0x50 bytes it then
 * writes shapes, bodies, joints and controllers as records of fixed size, entering each section's
 * position in the header just before writing it. Places in the source share one space, while
 * shapes and joints are stored relative to their bodies.
 */
#include "Tools/Pack/BodiesSource.h"

#include <yaml-cpp/yaml.h>

#include <algorithm>
#include <stdexcept>

#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Physics/SystemData.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Pack/Settings.h"

// Bytes of one record in each section. Shapes, bodies and joints are padded up to these, so a
// field added at the end of one comes out of its padding and moves no other record.
constexpr size_t PartSize = 208, BodySize = 96, JointSize = 160, ControllerSize = 176;

static void Write(ByteWriter& file, const qmVector& v) {
    for (float part : {v.x, v.y, v.z, v.w}) file.Write(part);
}
static void Write(ByteWriter& file, const qmQuat& q) {
    Write(file, qmVector{q.x, q.y, q.z, q.w});
}

// Numbers past the three are ignored, so one list can hold a place and more, like the radius after
// a ball's centre.
static qmVector GetPlace(const std::vector<float>& numbers, size_t first = 0) {
    if (numbers.size() < first + 3) throw std::runtime_error("a place has three parts");
    return {numbers[first], numbers[first + 1], numbers[first + 2]};
}

// ---- Bodies

// Ends with the bytes that its record is longer than what was written.
static void WriteShape(ByteWriter& file, Settings& body, const qmVector& origin) {
    // A missing or empty list counts as not given; one of the wrong length throws.
    auto get = [&](const char* name, size_t size) {
        auto numbers = body.Get(name, std::vector<float>());
        if (!numbers.empty() && numbers.size() != size)
            throw std::runtime_error(std::string(name) + " has other numbers");
        return numbers;
    };
    auto capsule = get("capsule", 7), ball = get("ball", 4), box = get("box", 6);
    // If several shapes are given, a capsule goes before a ball and a ball before a box.
    const auto type = !capsule.empty() ? qcGeometryType::Capsule
                      : !ball.empty()  ? qcGeometryType::Sphere
                      : !box.empty()   ? qcGeometryType::Box
                                       : throw std::runtime_error("a body without a shape");
    // What the branches below write has to stay within this, or the subtraction at the end wraps
    // round.
    const size_t end = file.Position() + PartSize;
    file.Write(uint32_t(type));
    file.Write(body.Get("mass", 1.0f));
    file.Write(0u);
    file.Write(~0u);
    Write(file, qmVector());
    if (type == qcGeometryType::Capsule) {
        // Two ends, then the radius. With the body at 0, 1, 0 and ends at 0, 1, 0 and 0, 3, 0, the
        // stored start is 0, 0, 0 and the length 2.
        const qmVector from = GetPlace(capsule), way = GetPlace(capsule, 3) - from;
        const qmQuat upright = qmQuatLookDirection({0, 1, 0}), along = qmQuatLookDirection(qmVectorNormalise(way));
        Write(file, from - origin);
        // Relative to looking along y, so a capsule that points that way gets no turn.
        Write(file, qmQuatMultiply(qmQuatConjugate(upright), along));
        file.Write(capsule.back());
        file.Write(qmVectorLength(way));
    } else if (type == qcGeometryType::Sphere) {
        Write(file, GetPlace(ball) - origin);
        file.Write(ball.back());
    } else {
        Write(file, GetPlace(box) - origin);
        Write(file, qmQuat());
        Write(file, GetPlace(box, 3));
    }
    file.Fill(end - file.Position());
}

static void WriteBody(ByteWriter& file, Settings& body, const qmVector& origin, uint32_t number, Name id) {
    const size_t end = file.Position() + BodySize;
    // A setting that isn't given leaves a default Name instead of the hash of an empty text.
    auto name = [&](const char* setting) {
        auto text = body.Get(setting, std::string());
        return text.empty() ? Name() : HashOfName(text);
    };
    Write(file, origin);
    Write(file, qmQuat());
    // Counts from 0 in the order of the shapes, unlike the numbers from FindBody.
    file.Write(number);
    file.Write(name("node"));
    file.Write(name("partner"));
    file.Write(int32_t(body.Get("material", -1)));
    file.Write(id);
    file.Fill(4 + 8);
    Write(file, qmVector());
    file.Write(~0u);
    file.Fill(end - file.Position());
}

// ---- Joints

// Counted from 1.
static uint32_t FindBody(const std::vector<std::string>& bodies, const std::string& name) {
    // Of equal names the first is found.
    auto found = std::ranges::find(bodies, name);
    if (found == bodies.end()) throw std::runtime_error("no body is called " + name);
    return uint32_t(found - bodies.begin() + 1);
}

static void WriteJoint(ByteWriter& file, Settings& joint, const std::vector<std::string>& bodies,
                       const std::vector<qmVector>& origins) {
    const size_t end = file.Position() + JointSize;
    auto get = [&](const char* name) { return joint.Get(name, std::vector<float>()); };
    auto hinge = get("hinge"), ball = get("ball"), wheel = get("wheel");
    // A joint with neither hinge nor ball is taken for a wheel; if that is missing too, GetPlace
    // throws for want of numbers.
    const qmVector place = GetPlace(!hinge.empty() ? hinge : !ball.empty() ? ball : wheel);
    const qmVector axis = GetPlace(joint.Get("axis", std::vector<float>{0, 1, 0}));
    file.Write(uint32_t(!hinge.empty()  ? qcJointType::LimitedHinge
                        : !ball.empty() ? qcJointType::LimitedBallAndSocket
                                        : qcJointType::Wheel));
    auto between = joint.Get("between", std::vector<std::string>());
    if (between.size() != 2) throw std::runtime_error("a joint is between two bodies");
    const uint32_t numbers[] = {FindBody(bodies, between[0]), FindBody(bodies, between[1])};
    for (uint32_t number : numbers) file.Write(number);
    file.Write(0u);
    // The same place seen from either body: a joint at 0, 5, 0 between bodies at 0, 4, 0 and 0, 7,
    // 0 gives 0, 1, 0 and 0, -2, 0. The numbers count from 1, hence the - 1.
    for (uint32_t number : numbers) Write(file, place - origins[number - 1]);
    file.Fill(16 + 16);
    Write(file, axis);
    if (!hinge.empty()) {
        // Degrees in the source, like twist and cone below, but radians in the record.
        auto angles = joint.Get("angles", std::vector<float>{-180, 180});
        if (angles.size() != 2) throw std::runtime_error("a hinge has two angles");
        Write(file, qmVector{qmRadians(angles[0]), qmRadians(angles[1]), 0, 0});
    } else if (!ball.empty()) {
        const float twist = qmRadians(joint.Get("twist", 180.0f));
        // A ball joint has its axis twice before the limits, of which twist is one number for both
        // directions: 30 allows -30 to 30 degrees.
        Write(file, axis);
        Write(file, qmVector{qmRadians(joint.Get("cone", 180.0f)), -twist, twist, 0});
    } else {
        const float travel = joint.Get("travel", 0.0f);
        Write(file, qmVector{0, 1, 0, 0});
        // Unlike a hinge's angles, these limits stand in the last two parts.
        Write(file, qmVector{0, 0, -travel, travel});
        file.Write(joint.Get("spring", 0.0f));
    }
    file.Fill(end - file.Position());
}

// ---- Controllers

namespace {
using Names = std::vector<std::string>;

// Writes a controller as 16 bytes that all types share and a part laid out by type. It keeps
// references to the file and the names, so both have to outlive it.
class ControllerWriter {
public:
    ControllerWriter(ByteWriter& file, const Names& bodies, const YAML::Node& joints)
        : m_xFile(file), m_asBodies(bodies), m_xJoints(joints) {}

    void Write(const std::string& name, Settings& controller) {
        enum Type : uint32_t { Gearbox = 4, Steering = 5, Brake = 6 };
        const Names driven = controller.Get("gearbox", Names()), steered = controller.Get("steers", Names());
        const size_t start = m_xFile.Position();
        // The whole record is laid down first, because the fields are then set by place and out of
        // order.
        m_xFile.Fill(ControllerSize);
        // The list that is given decides the type. A gearbox goes before steering, and without
        // either it is a brake.
        m_xFile.WriteAt(start, uint32_t(!driven.empty() ? Gearbox : !steered.empty() ? Steering : Brake));
        m_xFile.WriteAt(start + 4, FindBody(m_asBodies, controller.Get("body", std::string())));
        m_xFile.WriteAt(start + 8, HashOfName(name).GetHash());
        m_iOwn = start + 16;
        if (!driven.empty()) return WriteGearbox(driven, controller);
        if (!steered.empty()) return WriteSteering(steered, controller);
        WriteWheels(controller.Get("brakes", Names()), 64, 92);
        Put(104, controller.Get("gain", 1.0f));
    }

private:
    // Four axes of 16 bytes end at 64, where a brake's body numbers begin, so a fifth wheel would
    // overwrite them. CheckCount therefore has to come before the wheels are put.
    static constexpr size_t MostWheels = 4, MostGears = 5;

    static void CheckCount(size_t count, size_t most) {
        if (count > most) throw std::runtime_error("a controller has at most " + std::to_string(most) + " of these");
    }

    template <class T>
    void Put(size_t place, T value) {
        m_xFile.WriteAt(m_iOwn + place, value);
    }

    // All of them turn about the car's own x axis.
    void WriteWheels(const Names& wheels, size_t bodies, size_t count) {
        CheckCount(wheels.size(), MostWheels);
        Put(count, uint32_t(wheels.size()));
        for (size_t i = 0; i < wheels.size(); ++i) {
            Put(16 * i, 1.0f);
            Put(bodies + 4 * i, FindBody(m_asBodies, wheels[i]));
        }
    }

    void WriteGearbox(const Names& wheels, Settings& controller) {
        constexpr uint32_t Automatic = 1;
        const std::vector<float> ratios = controller.Get("ratios", std::vector<float>{1, 1});
        const std::vector<float> shifts = controller.Get("shifts", std::vector<float>());
        CheckCount(ratios.size(), MostGears);
        CheckCount(shifts.size(), 2);
        WriteWheels(wheels, 96, 120);
        Put(68, uint32_t(ratios.size()));
        Put(72, 1u);
        Put(76, shifts.empty() ? 0 : Automatic);
        Put(80, 1.0f);
        // The first shift goes to 88 and the second to 84, the reverse of their order in the
        // source.
        for (size_t i = 0; i < shifts.size(); ++i) Put(i == 0 ? 88 : 84, shifts[i]);
        Put(112, controller.Get("torque", 1.0f));
        Put(116, 1.0f);
        for (size_t i = 0; i < ratios.size(); ++i) Put(128 + 4 * i, ratios[i]);
    }

    // The joints that hold these wheels.
    void WriteSteering(const Names& wheels, Settings& controller) {
        CheckCount(wheels.size(), MostWheels);
        Put(4, uint32_t(wheels.size()));
        Put(16, qmRadians(controller.Get("angle", 30.0f)));
        for (size_t i = 0; i < wheels.size(); ++i) {
            // Compares the second name only, so a joint has to list its wheel second to be found.
            // WriteJoint has already rejected joints that don't name two bodies, as controllers
            // are written last.
            auto holds = [&](const YAML::Node& joint) { return joint["between"][1].as<std::string>() == wheels[i]; };
            auto found = std::find_if(m_xJoints.begin(), m_xJoints.end(), holds);
            if (found == m_xJoints.end()) throw std::runtime_error("no joint holds " + wheels[i]);
            // Counts from 1, since an empty joint stands before the first real one.
            Put(32 + 4 * i, uint32_t(std::distance(m_xJoints.begin(), found) + 1));
        }
    }

    ByteWriter& m_xFile;
    const Names& m_asBodies;
    const YAML::Node m_xJoints;
    // Where the part laid out by type starts in the file. Write sets it before the first Put,
    // whose places count from here.
    size_t m_iOwn = 0;
};
}  // namespace

std::vector<uint8_t> ReadBodiesSource(const std::filesystem::path& path) {
    static const Words<uint32_t> kinds = {{"", 0}, {"ragdoll", 1}, {"rope", 2}};
    Settings source(YAML::LoadFile(path));
    const uint32_t kind = source.Choose("kind", kinds, "");
    const auto joints = source.Get("joints", YAML::Node(YAML::NodeType::Sequence));
    const auto controllers = source.Get("controllers", YAML::Node(YAML::NodeType::Map));
    std::vector<std::string> names;
    std::vector<qmVector> origins;
    std::vector<Settings> bodies;
    for (const auto& entry : source.Get("bodies", YAML::Node())) {
        names.push_back(entry.first.as<std::string>());
        bodies.emplace_back(entry.second);
        // Every body needs a place: without one the list is empty and GetPlace throws.
        origins.push_back(GetPlace(bodies.back().Get("at", std::vector<float>())));
    }
    source.CheckAllKnown();
    ByteWriter file;
    file.Fill(0x50);
    file.WriteAt(0x20, kind);
    file.WriteAt(0x30, uint32_t(bodies.size()));
    // This and the next count include an empty record, which stands after the real bodies but
    // before the real joints.
    file.WriteAt(0x34, uint32_t(bodies.size() + 1));
    file.WriteAt(0x38, uint32_t(joints.size() + 1));
    file.WriteAt(0x40, file.Position());
    for (size_t i = 0; i < bodies.size(); ++i) WriteShape(file, bodies[i], origins[i]);
    file.WriteAt(0x44, file.Position());
    for (size_t i = 0; i < bodies.size(); ++i)
        WriteBody(file, bodies[i], origins[i], uint32_t(i), HashOfName(names[i]));
    file.Fill(BodySize);
    // Waits until here because WriteShape and WriteBody both read settings from each body.
    for (Settings& body : bodies) body.CheckAllKnown();
    file.WriteAt(0x48, file.Position());
    file.Fill(JointSize);
    for (const YAML::Node& node : joints) {
        Settings joint(node);
        WriteJoint(file, joint, names, origins);
        joint.CheckAllKnown();
    }
    file.WriteAt(0x3c, uint32_t(controllers.size()));
    file.WriteAt(0x4c, file.Position());
    for (const auto& entry : controllers) {
        Settings controller(entry.second);
        ControllerWriter(file, names, joints).Write(entry.first.as<std::string>(), controller);
        controller.CheckAllKnown();
    }
    return file.Bytes();
}
