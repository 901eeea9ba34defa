/*
 * Handles the tokens that stand in the world as nodes: it draws them, lets the girl they are meant
 * for take them, and remembers which are gone. Resolve gathers them into m_axTokens, and Update,
 * RenderPass and the save functions work on that list. Update sets a token on the ground, calls
 * Take when the played girl is near, and lets it rise until it is gone. Take pays the reward, and
 * Reward counts the token for the girl and sends her messages.
 */
#include "Game/Hub/Pickups/TokenManager.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Progress/GameStateManager.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Room.h"

constexpr int TokensOfAGirl = 25;

CTokenManager::CTokenManager() {
    m_bWantsUpdate = true;
    m_iPasses = CVPassSolid | CVPassTranslucent;
    m_bCulled = false;
}

void CTokenManager::Resolve() {
    CVWorldNodeRefPoint::Resolve();
    // Restore looks the tokens up in the list, so it must be filled before the provider is
    // registered.
    GetWorld().GetNodesOfClass(CECToken::Info).ForEach([&](CVWorldNode& node) { AddToken(node); });
    m_pxKept = CRegisterProvider(*this, {GetId(), 2}, &CTokenManager::Write, &CTokenManager::Restore);
}

void CTokenManager::Unresolve() {
    // Withdrawn first, so that no emptied list can be written.
    m_pxKept = nullptr;
    m_axTokens.clear();
    m_apxModels.clear();
    CVWorldNodeRefPoint::Unresolve();
}

void CTokenManager::AddToken(CVWorldNode& node) {
    const auto* settings = node.GetEntityClass<CECToken>();
    if (!settings || !node.m_pxWorldTransform) return;
    // Tokens with the same model name share one actor. The entry is empty at the first of them,
    // which is when the model is requested and gets its shine.
    Ref<CVActorResource>& model = m_apxModels[settings->m_pxModel.m_iName];
    if (!model) {
        model = new CVActorResource({}, settings->m_pxModel.m_iName);
        Request(model, settings->m_pxModel.m_eSource);
        if (const auto* own = GetEntityClass<CECTokenManager>()) {
            CPickupModel::AddShine(*model, own->m_pxShine, own->m_iShineStrength);
        }
    }
    m_axTokens.push_back({node.GetRef(), {model, settings->m_pxShadow.Get()}, {node.m_pxWorldTransform->m_xPosition}});
}

void CTokenManager::Write(ByteWriter& block) const {
    block.Write(uint32_t(m_axTokens.size()));
    for (const Token& token : m_axTokens) {
        block.Write(token.m_xNode.m_iName);
        // A token that still rises is written as taken, since its reward has already been paid.
        block.Write(uint32_t(token.m_eState != Token::There));
    }
    block.Write(uint32_t(m_bExplained));
}

void CTokenManager::Restore(ByteReader* block) {
    m_bExplained = false;
    if (!block) {
        // Without a saved block, all tokens are back in their places.
        for (Token& token : m_axTokens) token.m_eState = Token::There;
        return;
    }
    // The 8 is the size of one entry: two numbers of 4 bytes, the name and whether it is taken. It
    // must change together with Write.
    for (uint32_t left = block->ReadCount(8); left > 0; --left) {
        const auto name = block->Read<uint32_t>();
        const bool isTaken = block->Read<uint32_t>() != 0;
        const auto token = std::ranges::find(m_axTokens, name, [](const Token& each) { return each.m_xNode.m_iName; });
        // Names that no longer exist are read and skipped, so the rest of the block is still read
        // in step. Tokens that the block doesn't name keep their state.
        if (token != m_axTokens.end()) token->m_eState = isTaken ? Token::Gone : Token::There;
    }
    m_bExplained = block->Read<uint32_t>() != 0;
}

// ---- Each frame

// There may be a wall between two rooms, or between two floors of the city.
static bool IsBeside(const CVWorldNode& token, const CVWorldNode& girl) {
    // A token outside all rooms needs only the same sector.
    return token.GetSector() == girl.GetSector() && (!token.GetRoom() || token.GetRoom() == girl.GetRoom());
}

void CTokenManager::Update() {
    CVWorldNodeRefPoint::Update();
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    const auto* settings = GetEntityClass<CECTokenManager>();
    if (!girl || !settings) return;
    CGirl played = CProgress::Get().m_ePlayed;
    for (Token& token : m_axTokens) {
        if (!token.m_xNode || token.m_eState == Token::Gone || !token.IsFor(played)) continue;
        auto* world = CGetGameWorld(*this);
        // The ground can be found only once the sector is loaded, so this waits for it. It is
        // tried once: if there is no ground within reach, the token stays at the height of its
        // node, without a shadow.
        if (!token.m_bPlaced && world && world->IsWorldReady() && token.m_xNode->GetSector()->IsLoaded()) {
            constexpr float Height = 30, Reach = 200;
            token.m_xPlace.Drop(*world, Height, Reach);
            token.m_bPlaced = true;
        }
        if (token.m_eState == Token::Rises) {
            // RenderPass fades by twice the time, so the token is invisible just when this ends.
            // Change the two together.
            constexpr float Rise = 0.5f;  // seconds
            token.m_fTime += g_fFrameTime;
            token.m_xPlace.m_xPosition.y += token.m_fTime * 50;
            if (token.m_fTime > Rise) token.m_eState = Token::Gone;
        } else if (!CIsSceneRunning() && IsBeside(*token.m_xNode.Get(), *girl) &&
                   qmDistance(token.m_xPlace.m_xPosition, girl->m_pxWorldTransform->m_xPosition) <
                       settings->m_fRadius) {
            Take(token);
        }
    }
}

void CTokenManager::Take(Token& token) {
    // Done before the reward, and it keeps Update from taking the token again in the next frame.
    token.m_eState = Token::Rises;
    token.m_fTime = 0;
    CProgress::Get().AddMoney(int(token.GetSettings().m_iReward));
    CPlaySoundEffect(&GetWorld(), "ge_checkpoint.wav");
    qkPrintf("Token \"%s\"\n", token.m_xNode->GetName().c_str());
    // Other kinds bring only their money and don't count towards a girl's 25.
    if (token.GetSettings().m_iKind == 0) Reward(CProgress::Get().m_ePlayed);
}

static void SendMessage(Name text) {
    // Without a phone store the message is dropped, and not sent later.
    if (!CPhoneStore::Find()) return;
    CPhoneStore::Get().AddTextMessage({.m_xTextKey = text, .m_xSenderKey = "GLIMZ_OFFICE", .m_bTextOnly = true});
}

// True in a new game, until a script ends the introduction.
bool CTokenManager::TakesFirstSteps() const {
    const CVWorldNode* steps = GetWorld().GetNodesOfClass(CECGameStateManager::Info).GetFirst();
    return !CProgress::Get().IsLaterSeason() && steps && steps->m_iCounter > 99;
}

void CTokenManager::Reward(CGirl girl) {
    constexpr int FirstTokenLine = 115, AllTokensLine = 119;  // one for each girl
    // The count includes the new token, so 1 means her first.
    int count = CProgress::Get().AddGirlTokens(girl, 1);
    CSpeechOptions speech{
        .m_iPriority = CSpeechOptions::Remark, .m_xSpeaker = CHub::Get().GetPlayedGirl()->GetRef(), .m_bQueued = true};
    // During the first steps the flag stays unset, so the explanation comes with the first token
    // after them.
    if (!m_bExplained && !TakesFirstSteps()) {
        m_bExplained = true;
        SendMessage(CProgress::Get().IsLaterSeason() ? Name("TOKEN_TEXTMESSAGE") : Name("TOKEN_TEXTMESSAGE_SEASON1"));
    }
    if (count == 1) CPlayVoiceLine(FirstTokenLine + int(girl), speech);
    // The bonus is paid only when the count is exactly 25.
    if (count != TokensOfAGirl) return;
    CPlayVoiceLine(AllTokensLine + int(girl), speech);
    CProgress::Get().AddMoney(int(GetEntityClass<CECTokenManager>()->m_iBonus));
    SendMessage("GLIMZ_GIRL_TOKENS");
    int found = 0;  // they may have spent some
    // Adds up what the girls hold now: if one of them has only 20 left, the sum is 5 short and the
    // last message isn't sent.
    for (int each = 0; each < CGirlCount; ++each) found += CProgress::Get().GetGirlTokens(CGirl(each));
    if (found == CGirlCount * TokensOfAGirl) SendMessage("GLIMZ_GIRL_TOKENS_ALL");
}

void CTokenManager::RenderPass(CVPass pass, const CVPortalView*) {
    constexpr float ShadowSize = 24;
    CGirl played = CProgress::Find() ? CProgress::Get().m_ePlayed : CGirl::None;
    for (const Token& token : m_axTokens) {
        if (!token.m_xNode || token.m_eState == Token::Gone || !token.IsFor(played)) continue;
        const CVWorldNodeRoom* room = token.m_xNode->GetRoom();
        // Hidden rooms matter only in a world that uses rooms. A token without a room depends on
        // its sector alone.
        if (!token.m_xNode->GetSector()->IsSeen() || (GetWorld().m_bRooms && room && !room->m_bShown)) continue;
        // The time is 0 until the token is taken, which gives exactly 1 and the solid pass. While
        // it rises it is drawn in the translucent pass: after 0.1 seconds the opacity is 0.8.
        const float opacity = 1 - 2 * token.m_fTime;
        if (pass == CVPassTranslucent) token.m_xModel.DrawShadow(token.m_xPlace, ShadowSize, opacity);
        token.m_xModel.Draw(token.m_xPlace, opacity, pass);
    }
}
