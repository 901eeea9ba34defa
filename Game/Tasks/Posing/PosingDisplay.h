// What the player sees while poses are asked for: rows of buttons, those that were pressed, the time, and the points
// that fly to the money. What a world lacks of it isn't shown.
#pragma once

#include <array>
#include <functional>
#include <span>

#include "Game/Characters/PoseInput.h"
#include "Game/Tasks/Posing/PosingDisplayRecords.h"

class CVWorldNodeOverlay;

class CPosingDisplay {
public:
    static constexpr size_t Rows = 3;

    explicit CPosingDisplay(const CPosingDisplaySettings& nodes);

    void Show(bool hasTime);
    void Hide();  // what still flies arrives at once
    void Update(float seconds);

    void ShowRow(size_t row, std::span<const CPoseButton> buttons);  // none: it goes
    void ShowPressed(std::span<const CPoseButton> buttons, bool isPose = false);
    void ShowName(std::u16string_view text);  // of the pose; none: the hint
    void ShowTime(float part);                // that is left, of the whole
    void ShowMoney(int money);

    void SendPosePoints(int points);
    void SendRowPoints(size_t row, int points);
    std::function<void(int points)> m_fnArrived;

private:
    struct Label {
        ECNodeRef m_xNode;
        qmVector m_xHome, m_xHeading;
        int m_iPoints = 0;  // while it flies
    };
    void Send(Label& label, int points, const qmVector& heading);
    void Move(Label& label, float seconds);
    void Arrive(Label& label);

    const CPosingDisplaySettings& m_xNodes;
    std::array<Label, Rows + 1> m_axLabels;  // the last one is that of a pose
    std::array<float, 2> m_afBarHeights{};
    float m_fBarTop = 0;
};
