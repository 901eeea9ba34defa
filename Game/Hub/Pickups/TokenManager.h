// All tokens of a world: some are there for one girl only, others for all.
#pragma once

#include <map>
#include <vector>

#include "Game/Hub/Pickups/PickupModel.h"
#include "Game/Hub/Pickups/PickupRecords.h"
#include "Game/Progress/Ids.h"
#include "Game/Save/StateStore.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CTokenManager : public CVWorldNodeRefPoint {
public:
    CTokenManager();
    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    struct Token {
        ECNodeRef m_xNode;
        CPickupModel m_xModel;
        CPickupPlace m_xPlace;
        bool m_bPlaced = false;  // on the ground
        enum State { There, Rises, Gone } m_eState = There;
        float m_fTime = 0;  // seconds in which it has risen

        const CECToken& GetSettings() const { return *m_xNode->GetEntityClass<CECToken>(); }
        bool IsFor(CGirl girl) const { return GetSettings().m_iKind != 0 || GetSettings().m_iGirl == int(girl); }
    };

    void AddToken(CVWorldNode& node);
    void Take(Token& token);
    bool TakesFirstSteps() const;
    void Reward(CGirl girl);
    void Write(ByteWriter& block) const;
    void Restore(ByteReader* block);

    std::vector<Token> m_axTokens;
    std::map<uint32_t, Ref<CVActorResource>> m_apxModels;  // by name
    bool m_bExplained = false;                             // by a message
    CStateStore::Kept m_pxKept;
};
