// Takes the played girl to another place for a task: one move at a time.
#pragma once

#include <memory>
#include <utility>

#include "Game/Characters/HubPlayer.h"
#include "Game/Hub/MoveGirl.h"

class CTaskMove {
public:
    void Begin(CMoveGirl::Placement place, CMoveGirl::Options options = {}) {
        Stop();  // the one before must give back its locks first
        m_pxMove = std::make_unique<CMoveGirl>(std::move(place), std::move(options));
    }
    void Begin(const ECNodeRef& place, CMoveGirl::Options options = {}) {  // none: she stays where she is
        auto put = [place](CHubPlayer& girl) {
            if (place) girl.PlaceAtNode(*place.Get(), true, false);
        };
        Begin(put, std::move(options));
    }
    void Stop() { m_pxMove = nullptr; }                  // brings the picture back
    void FreePlayer() const { m_pxMove->FreePlayer(); }  // before the picture is back
    bool IsUnderWay() const { return m_pxMove && m_pxMove->IsUnderWay(); }

private:
    std::unique_ptr<CMoveGirl> m_pxMove;
};
