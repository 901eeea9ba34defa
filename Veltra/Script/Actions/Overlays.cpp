// Actions that move, turn, scale and colour overlays, at once or over time.
#include "Veltra/Overlays/Overlay.h"
#include "Veltra/Records/EngineFunctions.h"
#include "Veltra/World/ScriptCall.h"

namespace {

// What they change: a value has as many parts as there are channels for it.
using Single = float;
using Pair = float[2];

// These overloads let one loop read any kind of value by index. A single number has just part 0,
// so the index is ignored.
float GetPart(const Single& value, size_t) {
    return value;
}
float GetPart(const Pair& pair, size_t i) {
    return pair[i];
}
float GetPart(const qColour& colour, size_t i) {
    // Part i ends up in channel first + i, so this order has to match that of the channels that
    // start at CVOverlayRed.
    const uint8_t parts[] = {colour.r, colour.g, colour.b, colour.a};
    // The divisor is 127 and not 255, so 127 gives 1, 0 gives 0 and 255 gives about 2.01. Colour
    // channels can therefore go above 1.
    return float(parts[i]) / 127;
}

// Decides how many channels in a row an action changes. A new value type needs a case here and a
// GetPart overload, as it would otherwise count as one part.
template <class Value>
constexpr size_t PartCount = std::same_as<Value, qColour> ? 4
                             : std::same_as<Value, Pair>  ? 2
                                                          : 1;

// What the overlay actions have in common: the overlay's node, the time, the curve and the walk
// over channels. The templates below add the values and say what is done to each channel.
struct OverlayAction : CVActionListEntry {
    ECNodeRef m_pxNode;
    float m_fTime = 0;  // seconds
    ECCurveChoice m_iCurve;
    uint8_t m_bRelative = 0;  // colours never are

protected:
    CVCurve GetCurve() const { return CVCurve(uint8_t(m_iCurve)); }

    // Value appears in no parameter, so callers have to name it. With CVOverlayX and Pair, change
    // is called for CVOverlayX with index 0 and for the channel after it with index 1.
    template <class Value, class Change>
    void ForEachChannel(CVOverlayChannel first, Change change) {
        CVWorldNodeOverlay* overlay = CVGetOverlay(CVFindScriptNode(m_pxNode));
        // Without an overlay no channel is touched, and change isn't called at all.
        if (!overlay) return;
        for (size_t i = 0; i < PartCount<Value>; ++i) change(overlay->m_axChannels[first + i], i);
    }
};

// Holds the one value that AlterTo and AlterFrom share. The two differ only in what they ask of
// the channel.
template <CVOverlayChannel First, class Value>
struct AlterOne : OverlayAction {
    Value m_xValue = {};

    void Fields(CVFieldList& list) override {
        LIST(m_pxNode, m_xValue, m_fTime, m_iCurve);
        // A colour action doesn't offer this field, so m_bRelative keeps its 0 and colours are
        // taken as absolute.
        if (!std::same_as<Value, qColour>) LIST(m_bRelative);
    }
};

template <CVOverlayChannel First, class Value>
struct AlterTo : AlterOne<First, Value> {
    void Run() override {
        // The base depends on the template's parameters, so its members are found only through
        // this, and the word template is needed for the < to be read as an argument list.
        this->template ForEachChannel<Value>(First, [&](CVValueChannel& channel, size_t i) {
            channel.Set(this->GetCurve(), this->m_bRelative, GetPart(this->m_xValue, i), this->m_fTime);
        });
    }
};

// It jumps there and comes back.
template <CVOverlayChannel First, class Value>
struct AlterFrom : AlterOne<First, Value> {
    void Run() override {
        this->template ForEachChannel<Value>(First, [&](CVValueChannel& channel, size_t i) {
            channel.FadeBy(this->GetCurve(), this->m_bRelative, GetPart(this->m_xValue, i), this->m_fTime);
        });
    }
};

// Unlike AlterOne it names both ends, so the change doesn't have to start from what the channel
// holds. Its base is no template over its parameters, hence the plain member names in Run.
template <CVOverlayChannel First, class Value>
struct AlterBetween : OverlayAction {
    Value m_xFrom = {}, m_xTo = {};
    float m_fElapsed = 0;  // of the time, when it begins
    ECChoice<"once, repeat, there and back"> m_iCycle;

    void Fields(CVFieldList& list) override {
        LIST(m_pxNode, m_xFrom, m_xTo, m_fTime, m_fElapsed, m_iCurve, m_iCycle);
        if (!std::same_as<Value, qColour>) LIST(m_bRelative);
    }
    void Run() override {
        ForEachChannel<Value>(First, [&](CVValueChannel& channel, size_t i) {
            // Each channel gets its own pair of ends but the same timing. From {0, 10} to {100,
            // 20}, the first channel goes from 0 to 100 while the second goes from 10 to 20.
            channel.FadeTo(GetCurve(), CVCycle(uint8_t(m_iCycle)), m_bRelative, GetPart(m_xFrom, i), GetPart(m_xTo, i),
                           m_fTime, m_fElapsed);
        });
    }
};

// The types from here on add only a name. The template arguments pick the first channel and the
// kind of value, and with it how many channels are changed.
struct vaAlterToPositionParms : AlterTo<CVOverlayX, Pair> {
    static constexpr CVScriptInfo Info{"vaAlterToPosition", 0x1477db00};
};
struct vaAlterFromPositionParms : AlterFrom<CVOverlayX, Pair> {
    static constexpr CVScriptInfo Info{"vaAlterFromPosition", 0x1477db00};
};
struct vaAlterPositionParms : AlterBetween<CVOverlayX, Pair> {
    static constexpr CVScriptInfo Info{"vaAlterPosition", 0x286fff5d};
};
struct vaAlterToScaleParms : AlterTo<CVOverlayScaleX, Pair> {
    static constexpr CVScriptInfo Info{"vaAlterToScale", 0x1477db00};
};
struct vaAlterFromScaleParms : AlterFrom<CVOverlayScaleX, Pair> {
    static constexpr CVScriptInfo Info{"vaAlterFromScale", 0x1477db00};
};
struct vaAlterScaleParms : AlterBetween<CVOverlayScaleX, Pair> {
    static constexpr CVScriptInfo Info{"vaAlterScale", 0x286fff5d};
};
// Four channels in a row, from CVOverlayRed on, change together, alpha included.
struct vaAlterToColourParms : AlterTo<CVOverlayRed, qColour> {
    static constexpr CVScriptInfo Info{"vaAlterToColour", 0xccda4b1f};
};
struct vaAlterFromColourParms : AlterFrom<CVOverlayRed, qColour> {
    static constexpr CVScriptInfo Info{"vaAlterFromColour", 0xccda4b1f};
};
struct vaAlterColourParms : AlterBetween<CVOverlayRed, qColour> {
    static constexpr CVScriptInfo Info{"vaAlterColour", 0x17294f21};
};
struct vaAlterToOrientationParms : AlterTo<CVOverlayRotationZ, Single> {
    static constexpr CVScriptInfo Info{"vaAlterToOrientation", 0xd486a76c};
};
struct vaAlterFromOrientationParms : AlterFrom<CVOverlayRotationZ, Single> {
    static constexpr CVScriptInfo Info{"vaAlterFromOrientation", 0xd486a76c};
};
struct vaAlterOrientationParms : AlterBetween<CVOverlayRotationZ, Single> {
    static constexpr CVScriptInfo Info{"vaAlterOrientation", 0x3e52fe6f};
};
// Here m_xValue is meant for the overlay's time channel, while m_fTime is still how long the
// change itself takes.
struct vaAlterToTimeParms : AlterTo<CVOverlayTime, Single> {
    static constexpr CVScriptInfo Info{"vaAlterToTime", 0xd486a76c};
};
struct vaAlterFromTimeParms : AlterFrom<CVOverlayTime, Single> {
    static constexpr CVScriptInfo Info{"vaAlterFromTime", 0xd486a76c};
};
struct vaAlterTimeParms : AlterBetween<CVOverlayTime, Single> {
    static constexpr CVScriptInfo Info{"vaAlterTime", 0x3e52fe6f};
};

}  // namespace

void CVRegisterOverlayActions(CVScriptTables& tables) {
    // The templates can't stand here themselves, as only the named types carry the Info of an
    // action.
    tables.Register<vaAlterToPositionParms, vaAlterFromPositionParms, vaAlterPositionParms, vaAlterToScaleParms,
                    vaAlterFromScaleParms, vaAlterScaleParms, vaAlterToColourParms, vaAlterFromColourParms,
                    vaAlterColourParms, vaAlterToOrientationParms, vaAlterFromOrientationParms, vaAlterOrientationParms,
                    vaAlterToTimeParms, vaAlterFromTimeParms, vaAlterTimeParms>();
}
