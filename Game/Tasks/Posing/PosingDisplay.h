// What the player sees while poses are asked for: rows of buttons, those that were pressed, the time, and the points
// that fly to the money. What a world lacks of it isn't shown.
#pragma once

#include <array>
#include <functional>
#include <span>
#include <string>

#include "Game/Characters/PoseInput.h"
#include "Game/Tasks/Posing/PosingDisplayRecords.h"

class CVWorldNodeOverlay;

// By this the player knows at once which game it is.
struct CPosingLook {
    std::string_view m_sCard = "Pose Card";  // an overlay; those with its plates for the rows are named after it
    Name m_xHeading = "POSES_BONUS", m_xHint = "POSES_HINT";
    std::string_view m_sTones = "pose_plain";  // sounds, one for each button
    Name m_xSound = "pickup_01.wav";           // of a row that is done
    Name m_xMusic;                             // none: that of the place
    float m_fBeat = 0;                         // seconds from one to the next, if the buttons dance to it
};

class CPosingDisplay {
public:
    static constexpr size_t Rows = 3;

    // The glows are those over the first row, while it shows a pose to copy.
    explicit CPosingDisplay(const CPosingDisplaySettings& nodes, std::span<const ECNodeRef> copyGlows = {});

    void Show();
    void Hide();  // points that still fly are lost
    void Update(float seconds);
    bool m_bWaits = false;  // nobody can pose now: there is no hint

    void SetLook(const CPosingLook& look);
    void ShowCard(size_t rows);                                      // with so many; none: it goes
    void SetHint(Name text);                                         // until the next card
    void ShowRow(size_t row, std::span<const CPoseButton> buttons);  // none: it goes
    void MarkRow(size_t row, size_t pressed, bool isWrong);          // so many are right, and the next one wasn't
    void Answer(std::span<const CPoseButton> pressed);               // at once, to the last one
    void ShowPressed(std::span<const CPoseButton> buttons, bool isPose = false);
    void ShowCopied(std::span<const CPoseButton> buttons);  // in the first row; none: it goes
    void ShowName(std::u16string_view text);                // of the pose; none: the hint
    void ShowClock(bool show);
    void ShowTime(float left, float whole);  // seconds
    void ShowMoney(int money);               // for a while

    // ---- Points fly, and arrive one after the other

    void SendPosePoints(int points);
    void ShowRowPoints(size_t row, int points);  // in place of its buttons
    void SendRowPoints(size_t row);              // those that are shown
    void LandPoints();                           // adds the points that still fly to the money at once
    std::function<void(int points)> m_fnArrived;

private:
    CVWorldNodeOverlay* FindPart(const std::string& name) const;  // of the card
    void Dance();

    struct Label {
        ECNodeRef m_xNode;
        qmVector m_xHome, m_xHeading;
        int m_iPoints = 0;
        bool m_bFlies = false;
        float m_fDelay = 0;  // seconds until it does
    };
    void Show(Label& label, int points);
    void Send(Label& label, const qmVector& heading);
    void Move(Label& label, float seconds);
    void Arrive(Label& label);
    void Drop(Label& label);

    const CPosingDisplaySettings& m_xNodes;
    std::span<const ECNodeRef> m_axCopyGlows;
    std::array<Label, Rows + 1> m_axLabels;  // the last one is that of a pose
    std::array<float, 2> m_afBarHeights{};
    float m_fBarTop = 0;
    CPosingLook m_xLook;
    ECNodeRef m_xCard;
    int m_iBeat = 0;
    float m_fMoneyTime = 0;  // seconds until it goes
    float m_fBlink = 0;
    bool m_bHints = false, m_bHurries = false;
};
