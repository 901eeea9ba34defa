// The show: two girls walk down the catwalk one after the other and pose at its points, then the player photographs the
// third one there. The crowd says what it thinks of each pose.
#pragma once

#include "Game/Characters/FacialExpression.h"
#include "Game/Tasks/Posing/Crowd.h"
#include "Game/Tasks/Posing/PoseShutter.h"
#include "Game/Tasks/Posing/PosingMiniGame.h"

class CFashionEvent : public CPosingMiniGame {
public:
    std::optional<float> WantsPhoto() override;

    // ---- CPosingActivity
    Name GetTurnCamera() const override;
    CPosingLook GetLook() override {
        return {.m_sCard = "Show Card", .m_xHint = "SHOW_HINT", .m_sTones = "pose_flash"};
    }
    void OnTurnBegun() override;
    void OnPose(int pose, bool isWanted) override;
    Next OnRowsDone() override { return Next::GoOn; }
    void OnTurnEnded(int points) override;

protected:
    bool HasAllGirls() const override;
    const CPosingPoint* FindFirstPoint() const override;
    void SetUp() override;
    void Begin() override;
    void Play() override;
    void TidyUp() override;

private:
    // What the girl on the catwalk does.
    enum class Step { Walks, Poses, Turns, IsPhotographed };

    const CECFashionEvent& GetShow() const { return *GetEntityClass<CECFashionEvent>(); }
    const CECPosingPoint& GetPoint() const { return *m_axPoints.back()->GetEntityClass<CECPosingPoint>(); }
    static CHubPlayer* FindGirl(size_t number);  // 0 and 1 walk, 2 is photographed
    bool IsPhotoCall() const { return m_iGirl == 2; }
    static void SetExpressions(CFacialExpression::Emotion emotion);
    void EnablePoints(bool on) const;

    void SendGirl(size_t number);
    void WalkTo(const ECNodeRef& point);
    void Arrive();
    void GoOn();
    void ShowCatwalk();
    void ShowAudience(size_t camera);
    void FaceCamera() const;
    void StrikePoses();
    void TakePhotos();

    void React(bool isGood, int comment);
    void SayNext(int category, size_t& said, size_t most) const;

    Step m_eStep = Step::Walks;
    size_t m_iGirl = 0;
    std::vector<ECNodeRef> m_axPoints;  // the points that she has reached; at the last one she stands, or goes there
    uint32_t m_iWanted = 0;             // wanted poses that she has struck at this point
    int m_iPhotoPoses = 0, m_iPhotos = 0;
    size_t m_iAudience = 0, m_iRangeLines = 0, m_iShowLines = 0;
    float m_fTurn = 0, m_fFlashes = 0;  // seconds until she has turned, and until the next flash
    CHeldCamera m_xCatwalk, m_xAudience;
    std::optional<CCrowd> m_xCrowd;
    std::optional<CPoseShutter> m_xShutter;  // at the catwalk's end, where she poses for the press
};
