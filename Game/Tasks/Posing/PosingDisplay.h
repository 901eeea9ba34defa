// What the player sees while poses are asked for: rows of buttons, those that were entered, the time, and the points
// that fly to the money. What a world lacks of it isn't shown.
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "Game/Characters/PoseButtonIcons.h"
#include "Game/Tasks/Posing/PosingDisplayRecords.h"

class CVMode;

class CPosingDisplay {
public:
    static constexpr size_t Rows = 3;
    enum class Bars { Across, Upright };  // how the two bars of the time share their length

    // What a button looks like, or what shines behind it once it was pressed.
    using Icons = std::function<Ref<CVTextureResource>(CPoseButton button, bool lit)>;

    // The glows are those over the first row, while it shows a pose to copy.
    CPosingDisplay(const CPosingDisplaySettings& nodes, Bars bars, Icons icons,
                   std::span<const ECNodeRef> copyGlows = {});

    void Begin();
    void ShowPanel(bool show);  // on which all of it lies
    void CloseScreens();        // points that still fly are lost
    void Update(float seconds);

    void SetHintVisible(bool visible);  // which buttons there are, blinking
    bool m_bHeld = false;               // nobody can press them now

    void ShowPoseRows(const std::vector<std::vector<CPoseButton>>& rows, bool withTimer);       // none: they go
    void ShowPoseRow(size_t row, std::span<const CPoseButton> buttons, float seconds = 0.75f);  // none: it goes
    void ShowPoseIcons(std::span<const CPoseButton> buttons, bool glows = false);
    bool m_bMovesSequence = true;                               // to the upper edge, with the name of the pose below it
    void ShowCopyTarget(std::span<const CPoseButton> buttons);  // in the first row; none: the copy is over
    void ShowPoseName(std::u16string_view text);

    void ShowTimer(bool show);
    void UpdateTimer(CVMode& mode, float left, float limit);  // seconds. It is heard, too, when they run out
    void StopTimer();                                         // it is no longer heard

    void ShowMoney(int money);  // for a while
    void SetMoney(int money);

    // ---- Points

    void SendPosePoints(int points);
    void ShowRowPoints(size_t row, int points);  // in place of its buttons
    void SendRowPoints();                        // of all rows at once
    void LandPoints();                           // all that still fly
    std::function<void(int points)> m_fnArrived;

private:
    void ShowButton(const ECNodeRef& node, CPoseButton button, bool glows, float seconds) const;
    void ShowPoseButtons(const std::vector<std::vector<CPoseButton>>& rows);

    struct Label {
        ECNodeRef m_xNode;
        qmVector m_xHome, m_xHeading, m_xTarget;
        int m_iPoints = 0;
        bool m_bFlies = false;
    };
    void Show(Label& label, int points);
    void Send(Label& label, const qmVector& heading);
    void UpdatePointsLabel(Label& label, float seconds);
    void Arrive(Label& label);
    static void Drop(Label& label);

    const CPosingDisplaySettings& m_xNodes;
    Bars m_eBars;
    Icons m_fnIcon;
    std::span<const ECNodeRef> m_axCopyGlows;
    std::array<Label, Rows + 1> m_axLabels;  // the last one is that of a pose
    float m_fBarLength = 0, m_fBarTop = 0;
    float m_fFirstSlot = 0, m_fSpacing = 0;  // of the entered buttons
    std::optional<float> m_xCountDown;       // seconds until the next beep
    float m_fMoneyTime = 0;                  // seconds until it goes
    float m_fBlink = 0;
    bool m_bHint = false;
};
