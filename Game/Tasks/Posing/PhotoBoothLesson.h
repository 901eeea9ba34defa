// What a girl tells herself while she makes a shirt and has herself photographed in it, for the first time.
#pragma once

class CGameMode_HubWorld;
class CHubPlayer;

class CPhotoBoothLesson {
public:
    void Update();  // once in each frame
    void OnVisitEnded(bool hasPhoto);

private:
    enum class Step { None, LooksForShop, MakesShirt, ComesBack, LooksForBooth, HasPhoto, Ends };

    void Begin();
    void LeadToBooth();
    void GoTo(Step step, int line);
    void TakeStep(CGameMode_HubWorld& hub, const CHubPlayer& girl);
    void Hint(int line);  // now and then

    Step m_eStep = Step::None;
    float m_fSilence = 0, m_fHintSilence = 0;  // seconds since she spoke of her way, and of what stands beside her
    float m_fPatience = 0;                     // until she speaks of her way again: each time for longer
};
