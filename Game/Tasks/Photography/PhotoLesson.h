// How the first list of sights begins: the girl is told, step by step, to raise her camera, take a photo, zoom and
// lower it, and then where the first three sights are. What this city lacks is passed over.
#pragma once

#include <functional>
#include <optional>

#include "Game/Common/Locks.h"
#include "Quessa/Kernel/Name.h"
#include "Quessa/Maths/Vector.h"

class CVMode_World;

class CPhotoLesson {
public:
    enum Step : size_t { Raise, Shoot, Zoom, Lower, Listen, Arrive, FirstSight, LastSight = FirstSight + 2, Over };

    using IsDone = std::function<bool(size_t line)>;

    explicit CPhotoLesson(CVMode_World& world) : m_xWorld(world) {}
    ~CPhotoLesson();
    CPhotoLesson(const CPhotoLesson&) = delete;

    void Begin();
    void GoOnWith(size_t step);  // after a load

    void Update(const IsDone& isDone, size_t lines);
    void Pause();  // something else is on her mind
    void OnPhoto() { m_bTaken = true; }
    void SeeSight(bool on);  // whether she stands where the wanted one is seen
    size_t GetStep() const { return m_iStep; }
    bool IsAboutButtons() const { return m_iStep < Listen; }
    bool IsOver() const { return m_iStep == Over; }

private:
    bool IsMissing(size_t lines) const;
    bool HasDoneIt(const IsDone& isDone);
    void GoOn(const IsDone& isDone);
    void SetStep(size_t step);
    void OpenDoor(bool on) const;
    static void ShowHelp(Name text, int priority = 0);
    Name GetHelp() const;
    bool StandsWhereItBegan() const;
    void Tell(int line, bool atOnce) const;

    CVMode_World& m_xWorld;
    size_t m_iStep = Raise;
    float m_fTime = 0;      // seconds since the last word
    float m_fPatience = 0;  // until she is reminded: each time for longer
    bool m_bTaken = false, m_bSeesSight = false, m_bArrived = false;
    int m_iLocation = -1;
    std::optional<qmVector> m_xBeginning;
    CLock m_xHelp;  // while she names the buttons herself
};
