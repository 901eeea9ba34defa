// The show: two girls walk down the catwalk one after the other and pose at its points, then the player photographs the
// third one there. The crowd says what it thinks of each pose.
#pragma once

#include "Game/Tasks/Posing/PosingMiniGame.h"

class CFashionEvent : public CPosingMiniGame {
public:
    bool Start() override;
    std::optional<float> WantsPhoto() override;

    // ---- CPosingActivity
    bool UsesPosingCamera() const override { return !IsPhotoPoint(); }
    void OnTurnBegun() override;
    void OnPose(int pose, Asked asked) override;
    Next OnRowsDone() override { return Next::GoOn; }
    void OnTurnEnded(int points) override;

protected:
    bool IsReady() const override;
    void BeginPosing() override;
    void Play() override;
    void OnFinish() override;
    void OnCancelled() override;
    void StopActivity() override;

private:
    // What the girl on the catwalk does.
    enum class Step { Walks, Poses, Turns, IsPhotographed };

    const CECFashionEvent& GetShow() const { return *GetEntityClass<CECFashionEvent>(); }
    bool IsPhotoPoint() const;
    static CHubPlayer* FindModel(size_t number);  // 0 and 1 walk, 2 is photographed
    bool IsPhotoCall() const { return m_iModel == 2; }
    void EnablePoints(bool on) const;

    void SendModel(size_t number);
    void WalkTo(CVWorldNode* point);
    void Arrive();
    void GoOn();
    void ShowCatwalk();
    void ShowAudience(size_t camera);
    void TurnToAudience() const;
    void StrikePoses();
    void TakePhotos();

    void React(bool isGood, int comment);
    void SayNext(int category, size_t& said, size_t most = SIZE_MAX) const;

    Step m_eStep = Step::Walks;
    size_t m_iModel = 0;
    ECNodeRef m_xPoint;      // where she is, or goes
    uint32_t m_iWanted = 0;  // wanted poses that she has struck at this point
    int m_iPhotoPoses = 0, m_iPhotos = 0;
    size_t m_iAudience = 0, m_iRangeLines = 0, m_iShowLines = 0;
    float m_fTurn = 0, m_fFlashes = 0;  // seconds until she has turned, and until the next flash
    std::optional<float> m_xAutoPhoto;  // seconds until she is photographed
    CHeldCamera m_xCatwalk, m_xAudience, m_xPhoto;
};
