// What is new about a girl. She shows it and is glad of it; then some of those whom she meets have a word about it.
#pragma once

#include <map>

#include "Game/Common/EventListener.h"
#include "Veltra/Records/NodeRef.h"

class CHubPlayer;
struct CTaskChanged;

class CNewLook {
public:
    // What others say about each has its number, counted from CRemarkNewClothes. A deed is a task that she has done. Of
    // a show only her rivals speak.
    enum Kind { Clothes, Hair, Shoes, Finery, Shirt, Face, Skates, Pet, Photo, Deed, WonShow = 23, LostShow };
    static Kind GetKind(size_t wearSlot);

    explicit CNewLook(CHubPlayer& girl);

    // She has it on from now on. What the player hasn't seen on her yet she shows as soon as she is back in the city.
    void Begin(Kind kind, bool isSeen);
    void Update();  // in each frame in which she is played
    bool IsSeen() const { return m_bShown && !m_bPoses; }

    // Her own word about it. The speaker is who is seen: she, or she before a mirror.
    void Praise(Kind kind, const ECNodeRef& speaker, std::function<void()> whenOver = {});
    void PraiseOldClothes(const ECNodeRef& speaker);

    Kind GetKind() const { return m_eKind; }
    int GetNumber() const { return m_bShown ? m_iNumber : 0; }    // each new look has another one; 0: there is none
    bool TakeRemark() { return m_iRemarks > 0 && m_iRemarks--; }  // false: others have said enough about it

private:
    void OnTaskChanged(const CTaskChanged& changed);
    void KeepPosing();
    void Say(int about, const ECNodeRef& speaker, std::function<void()> whenOver, bool isTextAbove);

    CHubPlayer& m_xGirl;
    Kind m_eKind = Clothes;
    int m_iNumber = 0, m_iRemarks = 0;
    CEventListener m_xTaskChanged;
    bool m_bShown = true, m_bPoses = false;
    std::map<int, size_t> m_aiPraised;  // what, and so often: each line in its turn
};
