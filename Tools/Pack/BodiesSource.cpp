#include "Tools/Pack/BodiesSource.h"

#include <yaml-cpp/yaml.h>

#include <algorithm>
#include <stdexcept>

#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Physics/SystemData.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Pack/Settings.h"

constexpr size_t PartSize = 208, BodySize = 96, JointSize = 160;

static void Write(ByteWriter& file, const qmVector& v) {
    for (float part : {v.x, v.y, v.z, v.w}) file.Write(part);
}
static void Write(ByteWriter& file, const qmQuat& q) {
    Write(file, qmVector{q.x, q.y, q.z, q.w});
}

static qmVector GetPlace(const std::vector<float>& numbers, size_t first = 0) {
    if (numbers.size() < first + 3) throw std::runtime_error("a place has three parts");
    return {numbers[first], numbers[first + 1], numbers[first + 2]};
}

// ---- Bodies

// Ends with the bytes that its record is longer than what was written.
static void WriteShape(ByteWriter& file, Settings& body, const qmVector& origin) {
    auto get = [&](const char* name, size_t size) {
        auto numbers = body.Get(name, std::vector<float>());
        if (!numbers.empty() && numbers.size() != size)
            throw std::runtime_error(std::string(name) + " has other numbers");
        return numbers;
    };
    auto capsule = get("capsule", 7), ball = get("ball", 4), box = get("box", 6);
    const auto type = !capsule.empty() ? qcGeometryType::Capsule
                      : !ball.empty()  ? qcGeometryType::Sphere
                      : !box.empty()   ? qcGeometryType::Box
                                       : throw std::runtime_error("a body without a shape");
    const size_t end = file.Position() + PartSize;
    file.Write(uint32_t(type));
    file.Write(body.Get("mass", 1.0f));
    file.Write(0u);
    file.Write(~0u);
    Write(file, qmVector());
    if (type == qcGeometryType::Capsule) {
        const qmVector from = GetPlace(capsule), way = GetPlace(capsule, 3) - from;
        const qmQuat upright = qmQuatLookDirection({0, 1, 0}), along = qmQuatLookDirection(qmVectorNormalise(way));
        Write(file, from - origin);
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

static void WriteBody(ByteWriter& file, Settings& body, const qmVector& origin, uint32_t number) {
    const size_t end = file.Position() + BodySize;
    auto name = [&](const char* setting) {
        auto text = body.Get(setting, std::string());
        return text.empty() ? Name() : HashOfName(text);
    };
    Write(file, origin);
    Write(file, qmQuat());
    file.Write(number);
    file.Write(name("node"));
    file.Write(name("partner"));
    file.Write(int32_t(body.Get("material", -1)));
    file.Write(number);
    file.Fill(4 + 8);
    Write(file, qmVector());
    file.Write(~0u);
    file.Fill(end - file.Position());
}

// ---- Joints

static float Radians(float degrees) {
    return degrees * qmPi / 180;
}

static void WriteJoint(ByteWriter& file, Settings& joint, const std::vector<std::string>& bodies,
                       const std::vector<qmVector>& origins) {
    const size_t end = file.Position() + JointSize;
    auto hinge = joint.Get("hinge", std::vector<float>()), ball = joint.Get("ball", std::vector<float>());
    const qmVector place = GetPlace(hinge.empty() ? ball : hinge);
    const qmVector axis = GetPlace(joint.Get("axis", std::vector<float>{0, 1, 0}));
    file.Write(uint32_t(hinge.empty() ? qcJointType::LimitedBallAndSocket : qcJointType::LimitedHinge));
    std::vector<size_t> numbers;
    for (const std::string& name : joint.Get("between", std::vector<std::string>())) {
        auto found = std::ranges::find(bodies, name);
        if (found == bodies.end()) throw std::runtime_error("no body is called " + name);
        numbers.push_back(size_t(found - bodies.begin()));
    }
    if (numbers.size() != 2) throw std::runtime_error("a joint is between two bodies");
    for (size_t number : numbers) file.Write(uint32_t(number + 1));
    file.Write(0u);
    for (size_t number : numbers) Write(file, place - origins[number]);
    file.Fill(16 + 16);
    Write(file, axis);
    if (hinge.empty()) {
        const float twist = Radians(joint.Get("twist", 180.0f));
        Write(file, axis);
        Write(file, qmVector{Radians(joint.Get("cone", 180.0f)), -twist, twist, 0});
    } else {
        auto angles = joint.Get("angles", std::vector<float>{-180, 180});
        if (angles.size() != 2) throw std::runtime_error("a hinge has two angles");
        Write(file, qmVector{Radians(angles[0]), Radians(angles[1]), 0, 0});
    }
    file.Fill(end - file.Position());
}

std::vector<uint8_t> ReadBodiesSource(const std::filesystem::path& path) {
    const YAML::Node source = YAML::LoadFile(path);
    const std::string kind = source["kind"].as<std::string>("");
    std::vector<std::string> names;
    std::vector<qmVector> origins;
    std::vector<Settings> bodies;
    for (const auto& entry : source["bodies"]) {
        names.push_back(entry.first.as<std::string>());
        bodies.emplace_back(entry.second);
        origins.push_back(GetPlace(bodies.back().Get("at", std::vector<float>())));
    }
    ByteWriter file;
    file.Fill(0x50);
    file.WriteAt(0x20, uint32_t(kind == "ragdoll" ? 1 : kind == "rope" ? 2 : 0));
    file.WriteAt(0x30, uint32_t(bodies.size()));
    file.WriteAt(0x34, uint32_t(bodies.size() + 1));
    file.WriteAt(0x38, uint32_t(source["joints"].size() + 1));
    file.WriteAt(0x40, file.Position());
    for (size_t i = 0; i < bodies.size(); ++i) WriteShape(file, bodies[i], origins[i]);
    file.WriteAt(0x44, file.Position());
    for (size_t i = 0; i < bodies.size(); ++i) WriteBody(file, bodies[i], origins[i], uint32_t(i));
    file.Fill(BodySize);
    for (Settings& body : bodies) body.CheckAllKnown();
    file.WriteAt(0x48, file.Position());
    file.Fill(JointSize);
    for (const YAML::Node& node : source["joints"]) {
        Settings joint(node);
        WriteJoint(file, joint, names, origins);
        joint.CheckAllKnown();
    }
    return file.Bytes();
}
