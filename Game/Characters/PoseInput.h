// Poses are asked for by rows of up to three buttons. A row ends with the third, or when no button comes for a while.
// One that belongs to no pose stays until it has three, and a fourth clears it.
#pragma once

#include <functional>
#include <span>
#include <string_view>
#include <vector>

enum class CPoseButton { A, X, Y, B };

constexpr int CPoseCount = 36, CPosesInSet = 12;  // the easy ones first

struct CPose {
    std::string_view m_sButtons, m_sSegment;
};
const CPose& CGetPose(int pose);
std::vector<CPoseButton> CGetPoseSequence(const CPose& pose);

class CPoseInput {
public:
    CPoseInput();  // of a girl

    // All that can be asked for. A pose whose buttons begin with those of another one stands behind it.
    std::span<const CPose> m_axPoses;

    void Press(CPoseButton button);

    // Once in each frame. Strikes the pose that a row has just asked for.
    void Update(float seconds, const std::function<void(int pose)>& strike);
    void EndPose();  // forgets the buttons pressed so far

    // Hears the row after each button, and once more when it is complete.
    std::function<void(std::span<const CPoseButton> row, bool isComplete)> m_fnRow;

    // From now on only this pose can be struck, with at most so many seconds between two buttons. -1: all can again.
    void SetPosingMode(int pose, float timeout = 0);
    bool IsPoseMatched() const { return m_bStruck; }  // the required one

    float m_fTimeout = 0.33f;

private:
    std::vector<CPoseButton> m_aeRow;
    float m_fTime = 0;  // since the last button
    int m_iRequired = -1;
    float m_fRequiredTimeout = 0;
    bool m_bStruck = false;
};
