// What a girl tells herself while she makes a shirt and has herself photographed in it, for the first time.
#pragma once

class CGameMode_HubWorld;
class CHubPlayer;

class CPhotoBoothTutorial {
public:
    void Update(const CHubPlayer& girl);  // once in each frame
    void OnVisitEnded(bool hasPhoto);

private:
    enum class Step { None, LooksForShop, MakesShirt, ComesBack, LooksForBooth, HasPhoto, Ends };

    void UpdateTutorial(CGameMode_HubWorld& hub, const CHubPlayer& girl);
    void GoTo(Step step, int line);
    void Hint(int line);

    Step m_eStep = Step::None;
    float m_fSilence = 0, m_fHintSilence = 0;  // seconds since she spoke of her way, and of what stands beside her
};
