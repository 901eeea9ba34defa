// How the first list of sights begins: the girl is told, step by step, to raise her camera, take a photo, zoom and
// lower it, and then where the first three sights are. What this city lacks is passed over.
#pragma once

#include <functional>
#include <optional>

#include "Game/Common/Locks.h"

class CVMode_World;

class CPhotoLesson {
public:
    enum Step : size_t { Raise, Shoot, Zoom, Lower, Listen, Arrive, FirstSight, LastSight = FirstSight + 2, Over };

    using IsDone = std::function<bool(size_t line)>;

    explicit CPhotoLesson(CVMode_World& world) : m_xWorld(world) {}
    ~CPhotoLesson();
    CPhotoLesson(const CPhotoLesson&) = delete;

    void Begin();
    void GoOnWith(size_t savedStep);  // after a load
    size_t GetSavedStep() const;

    void Update(const IsDone& isDone, size_t lines);
    void OnPhoto() { m_bTaken = true; }
    bool HasPhoto() const { return m_bTaken; }
    std::optional<size_t> GetWantedLine() const;  // of the list
    size_t GetStep() const { return m_iStep; }
    bool IsOver() const { return m_iStep == Over; }

private:
    bool IsMissing(size_t lines) const;
    bool HasDoneIt(const IsDone& isDone);
    void SetStep(size_t step);
    void OpenDoor(bool on) const;
    static void Tell(int line, bool atOnce = false);

    CVMode_World& m_xWorld;
    size_t m_iStep = Raise;
    float m_fTime = 0;  // seconds since the last word
    bool m_bTaken = false;
    int m_iZoom = 1, m_iLocation = -1;  // in the last frame
    CLock m_xCameraLock;                // she can't lower it before she has zoomed
};
