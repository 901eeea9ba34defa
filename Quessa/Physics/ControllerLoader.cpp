/*
 * Turns the controllers of a stored simulation into qcController values and gives each to the body
 * that it acts on. Entries have one fixed size: a header with type, body and id, then parameters
 * laid out as the type demands. The same small reader class fetches both parts and checks numbers
 * and references on the way. Bodies and joints must already stand in the data, since references
 * are checked against those lists and steering looks at the type of its joints.
 */
#include <algorithm>
#include <cmath>

#include "Quessa/Physics/SystemData.h"

constexpr size_t EntrySize = 176, HeaderSize = 16, MostWheels = 4;

namespace {

// Reads what a type needs, by the places where it stands. Numbers of bodies and joints count from 1; 0 is the first
// too.
class Parameters {
public:
    Parameters(ByteReader file, size_t place, const qcSimulationData& data)
        : m_xFile(file), m_iPlace(place), m_xData(data) {}

    qcThruster ReadThruster(bool inWorld) const { return {Vector(0), Number(16), inWorld}; }
    qcMotor ReadMotor() const { return {Vector(0), Number(16)}; }

    qcForceField ReadForceField() const {
        const uint32_t flags = Word(52);
        return {.m_xDirection = Vector(0),
                .m_xAxis = Vector(16),
                .m_fSlowPull = Number(32),
                .m_fFastPull = Number(36),
                .m_fSlowSpeed = Number(40),
                .m_fFastSpeed = Number(44),
                .m_fFactor = Number(48),
                .m_bInWorld = bool(flags & 1),
                .m_bAcross = bool(flags & 2)};
    }

    qcGearbox ReadGearbox() const {
        constexpr uint32_t MostGears = 5;  // as many as an entry has room for
        const uint32_t gears = Word(68), flags = Word(76);
        // The current gear becomes an index into the ratios, so it must be below their count: with
        // 5 gears 0 to 4 pass, and 0 is reverse.
        ByteReader::Check(gears > 0 && gears <= MostGears && Word(72) < gears, "a gear that isn't there");
        qcGearbox gearbox{.m_axWheels = Wheels(96, 120),
                          .m_fAxleRatio = Number(80),
                          .m_iGear = int(Word(72)),
                          .m_fSlowest = Number(88),
                          .m_fFastest = Number(84),
                          .m_fBalance = Number(116),
                          .m_fSlipLimit = Number(124),
                          .m_bAutomatic = bool(flags & 1),
                          .m_bBalances = bool(flags & 2),
                          .m_bOnlyOnGround = bool(flags & 8),
                          .m_bStopsSlipping = bool(flags & 16),
                          .m_bBySpeed = bool(flags & 4),
                          .m_fAccelerator = Number(64)};
        gearbox.m_xTorque.m_fScale = Number(112);
        // The drive takes its engine speed from the first wheel and divides by the number of
        // wheels, so an empty list can't be let through.
        ByteReader::Check(!gearbox.m_axWheels.empty(), "a gearbox without wheels");
        // Fast wheels get their torque times 1 / m_fBalance, which rules out 0. Without the flag
        // the number isn't used.
        ByteReader::Check(!gearbox.m_bBalances || gearbox.m_fBalance > 0, "wheels out of balance");
        for (uint32_t gear = 0; gear < gears; ++gear) gearbox.m_afRatios.push_back(Number(128 + 4 * gear));
        return gearbox;
    }

    qcSteering ReadSteering() const {
        const uint32_t count = Word(4);
        ByteReader::Check(count <= MostWheels, "too many steered wheels");
        qcSteering steering{.m_fMiddle = Number(12), .m_fRange = Number(16), .m_fWheel = Number(0)};
        // Without this flag m_fSpeed keeps its default, the greatest float, and the wheels reach
        // the wanted angle in a single move.
        if (Word(8) & 1) steering.m_fSpeed = Number(28);
        for (uint32_t i = 0; i < count; ++i) {
            const int number = NumberOf(m_xData.m_axJoints, 32 + 4 * i);
            const qcSimulationData::Joint& joint = m_xData.m_axJoints[size_t(number)];
            // A wheel joint is steered itself, so its own number is kept. Of another joint the
            // second body is kept, which is then turned as a whole.
            if (joint.m_eType == qcJointType::Wheel) {
                steering.m_aiJoints.push_back(number);
            } else {
                steering.m_aiBodies.push_back(joint.m_iBody2);
            }
        }
        return steering;
    }

    qcBrake ReadBrake() const {
        // For the reference 0 means no body and gives -1, unlike the other numbers, where 0 and 1
        // both give the first body.
        return {.m_axWheels = Wheels(64, 92),
                .m_iReference = Word(80) == 0 ? -1 : Body(80),
                .m_bByTorque = Word(96) == 1,
                .m_fGain = Number(104),
                .m_fLimit = Number(108),
                .m_fPedal = Number(84)};
    }

    uint32_t Word(size_t place) const { return m_xFile.At(m_iPlace + place).Read<uint32_t>(); }
    int Body(size_t place) const { return NumberOf(m_xData.m_axBodies, place); }

private:
    float Number(size_t place) const {
        const auto value = m_xFile.At(m_iPlace + place).Read<float>();
        ByteReader::Check(std::isfinite(value), "a number that is none");
        return value;
    }
    qmVector Vector(size_t place) const { return {Number(place), Number(place + 4), Number(place + 8)}; }

    template <class T>
    int NumberOf(const std::vector<T>& things, size_t place) const {
        // 0 and 1 both give index 0, and 2 gives 1. Raising 0 to 1 first keeps the subtraction
        // from wrapping round. With an empty list even 0 fails the check below.
        const uint32_t number = std::max(Word(place), 1u) - 1;
        ByteReader::Check(number < things.size(), "a controller of what isn't there");
        return int(number);
    }

    // Their axes come first.
    std::vector<qcWheel> Wheels(size_t bodies, size_t count) const {
        // Axes stand 16 bytes apart from place 0, so four of them fill 64 bytes. A fifth would be
        // read out of the fields behind them.
        ByteReader::Check(Word(count) <= MostWheels, "too many wheels");
        std::vector<qcWheel> wheels;
        for (uint32_t i = 0; i < Word(count); ++i) wheels.push_back({Body(bodies + 4 * i), Vector(16 * i)});
        return wheels;
    }

    ByteReader m_xFile;
    const size_t m_iPlace;
    const qcSimulationData& m_xData;
};

}  // namespace

// 0: type, 4: body, 8: id, 16: what its type needs.
// Wings and the users' own belong to code: no file can hold their functions.
static std::optional<qcController> ReadController(ByteReader file, size_t place, const qcSimulationData& data) {
    constexpr uint32_t Wing = 0, User = 8;
    // Places in entry count from the start of the header, those in own from its end: place 0 of
    // own is byte 16 of the entry.
    const Parameters entry(file, place, data), own(file, place + HeaderSize, data);
    qcController controller{.m_iId = entry.Word(8)};
    switch (entry.Word(0)) {
        case 1:
        case 2:
            controller.m_xKind = own.ReadThruster(entry.Word(0) == 2);
            break;
        case 3:
            controller.m_xKind = own.ReadMotor();
            break;
        case 4:
            controller.m_xKind = own.ReadGearbox();
            break;
        case 5:
            controller.m_xKind = own.ReadSteering();
            break;
        case 6:
            controller.m_xKind = own.ReadBrake();
            break;
        case 7:
            controller.m_xKind = own.ReadForceField();
            break;
        default:
            // Types 0 and 8 are known and give no controller; a type that isn't listed at all is
            // refused.
            ByteReader::Check(entry.Word(0) == Wing || entry.Word(0) == User, "no type of controller");
            return std::nullopt;
    }
    return controller;
}

void qcReadControllers(ByteReader file, size_t place, uint32_t count, qcSimulationData& data) {
    file.CheckCount(count, EntrySize);
    for (uint32_t i = 0; i < count; ++i) {
        const size_t entry = place + i * EntrySize;
        // Read before the type is looked at, so a bad body number is refused even in an entry that
        // gives no controller.
        const int body = Parameters(file, entry, data).Body(4);
        if (auto controller = ReadController(file, entry, data))
            data.m_axBodies[size_t(body)].m_axControllers.push_back(std::move(*controller));
    }
}
