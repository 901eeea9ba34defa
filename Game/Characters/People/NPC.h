// Somebody who lives in the city: stands about or strolls, turns to the girl who comes near, and talks when she asks.
// The base of animals, keepers and pets too.
#pragma once

#include "Game/Characters/FigureLight.h"
#include "Game/Characters/People/Movements.h"
#include "Game/Characters/People/Talk.h"
#include "Game/Characters/People/Way.h"
#include "Game/Characters/SegmentPlayer.h"
#include "Game/Save/StateStore.h"

class CNPC : public CSimulationObject {
public:
    CNPC();
    void Link() override;
    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;
    void DrawShadow() override;
    void OnSectorUnloaded() override;
    void OnBodyMade() override;
    void SaveTransform(bool on = true) override;  // it is held and does nothing by itself, until its place is restored
    void RestoreTransform() override;
    void ResetMotion() override;

    // ---- Where it goes

    // To where the node stands now, round what is in the way; there it turns as the node does. May be asked in each
    // frame: it only looks for another way when the node has moved.
    virtual void SetMoveTarget(CVWorldNode& node, bool jog = false);
    void Pause();            // it stands for 6 to 12 seconds before it strolls on
    bool m_bWanders = true;  // by itself, between the nodes of its group

    // ---- What it does. Only animals have the last state, and only pets perform.

    enum class State { Idle, Facing, Walking, Held, Performing, Greeting };
    void SetState(State state);
    State GetState() const { return m_eState; }

    // In place of what it does by itself, until it walks. False when it has no such movement: then nobody hears an end.
    bool PlaySegment(Name segment, CSegmentPlay play = {});
    void StopSegment();
    bool IsPlayingSegment(Name segment = {}) const;  // none: any that was asked for

    // ---- The girl

    int m_iTasks = 0;                  // that keep it busy: it doesn't talk. Saved
    bool m_bOffersTalk = true;         // false: it shows neither icon nor prompt, since a task does
    virtual bool CanInteract() const;  // it stops for her on its way

protected:
    // ---- Its movements. One that it lacks is left out.

    CMovements m_xMovements;
    virtual void OnMovementsLoaded() {}  // they are there from the first to the second
    virtual void OnMovementsGone() {}

    // Begins the next one by itself. Called after each movement, and after each turn of a loop, which may go on.
    virtual void UpdateAnimation(Name after);
    bool PlayOwn(Name segment, bool loop, float blend = 0);
    bool Halt(Name after);  // after steps
    virtual float GetSegmentSpeed(Name /*segment*/) const { return 1; }

    // ---- In each frame

    virtual void UpdateBehaviour();  // one of these
    virtual void UpdateIdle();
    virtual void UpdateFacing();
    virtual void UpdateWalking();
    virtual void UpdateTalking();  // whatever it does: offers what she can do with it
    virtual void OnStateChanged();

    // While it faces something it turns on the spot, by a movement if it has one for that.
    virtual bool IsTurning() { return false; }
    virtual bool StartTurn(float /*angle*/) { return false; }
    virtual void StopTurning() {}  // another state begins

    virtual void TakeLight(const Ref<CVMaterialStages>& material) { SetMaterialOverride(material); }
    const Ref<CVMaterialStages>& GetLight() const { return m_xLight.GetMaterial(); }  // of its own; null: none

    State m_eAfterFacing = State::Idle;

    // ---- In the save

    virtual uint32_t GetStateVersion() const { return 5; }
    virtual void WriteState(ByteWriter& record) const;
    virtual void ReadState(ByteReader& record);
    virtual void ResetState();  // there is none

    // ---- What it sees. All directions are level.

    bool SeesGirl() const;  // within the range of its entity class, and people may react to her
    qmVector GetWayTo(const CVWorldNode& node) const;
    float GetTurnTo(const qmVector& direction) const;  // an angle, to the left above 0
    void TurnTowards(const qmVector& direction);       // by as much as it can in one frame
    void TurnBy(float angle);
    void PlaceBeforeGirl();
    void StrollTo(CVWorldNode& place, bool jog = false);  // one of those below

    CWay m_xWay;
    CStrollPlaces m_xStrollPlaces;

private:
    bool BeginMovements() override;
    void EndMovements() override;
    float GetRandom(float least, float most);
    bool ChooseRestPose();
    bool StandAtEase(Name after);
    void SetOut();
    void StrollOn();
    void RestoreState(ByteReader* record);

    State m_eState = State::Idle;
    qmVector m_xFaced;     // turns to it
    uint32_t m_iSeed = 0;  // of his own: what else happens in the city changes nothing about what he does when
    CSegmentPlayer m_xSegments;
    float m_fPause = 0;      // seconds until it strolls on
    float m_fVariation = 0;  // seconds until it does something else where it stands

    std::optional<CNPCTalk> m_xTalk;
    CFigureLight m_xLight;
    CStateStore::Kept m_xKept;
};
