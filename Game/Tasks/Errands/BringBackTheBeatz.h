// People whom she visits, and talks with up to three times each. When enough of them are done she goes back to whoever
// has sent her.
#pragma once

#include "Game/Tasks/Errands/ErrandRecords.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CBringBackTheBeatz : public CTaskNode<CVWorldNodeRefPoint, CECBringBacktheBeatzTask> {
public:
    CBringBackTheBeatz();
    void Link() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    bool CanStart() override;
    bool Start() override;
    bool End() override;
    Name GetReminderText() const override;
    std::vector<CTaskDetail> FillTaskDetails() const override;

private:
    struct Thing {
        const CECBringBacktheBeatzDTHeader* m_pxRow;
        size_t m_iStage = 0;
        bool m_bDone = false;

        int GetConversation() const { return m_pxRow->m_aiConversations[m_iStage]; }
    };

    uint32_t GetStateVersion() const override { return 3; }
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;

    size_t CountDone() const;
    bool AreEnoughDone() const { return CountDone() >= GetSettings()->m_iNeeded; }
    bool MayAdvance(const Thing& thing) const;
    bool Advance(Thing& thing) const;
    void Talk(size_t thing);
    void OnTalked(size_t talked);
    bool IsPersonVisited() const;
    void LetPersonOffer(bool on) const;

    std::vector<Thing> m_axThings;
    std::optional<size_t> m_iTalking;  // the thing that she talks with now
};
