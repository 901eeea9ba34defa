// The dialogue around the memory card, shown by the nodes of a menu or a screen: a text, what the buttons do now, and
// three slots to choose from.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "Game/Common/Locks.h"
#include "Game/Menus/MenuPad.h"
#include "Quessa/Card/GameSave.h"
#include "Veltra/Resources/StringTableResource.h"
#include "Veltra/Resources/TextureResource.h"

class CVMode_World;
class CVWorldNode;
class CVWorldNodeOverlay;
class CVWorldNodeStringOverlay;

class CSaveDialogue {
public:
    struct Nodes {
        std::string m_sTexts;       // "Edit", "Ok", "Cancel", "Retry" and "Instructions" follow it
        std::string m_sSlots = {};  // "01" to "03", and with "Details" before them
        std::string m_sChooser = {};
    };
    CSaveDialogue(CVMode_World& world, qGameSaveOperation operation, const Nodes& nodes);
    ~CSaveDialogue() { Hide(); }
    CSaveDialogue(const CSaveDialogue&) = delete;

    // Once in each frame, to the end. A loaded game is the running one then.
    qGameSaveResult Update(const CMenuPad& pad);
    void Hide() const;  // until the next update

private:
    bool Start();
    void ShowMessage(qGameSaveMessageSlot slot, Name key) const;
    void ShowSlots(const qGameSaveSlots& slots, size_t cursor);

    CVMode_World& m_xWorld;
    qGameSaveOperation m_eOperation;
    std::array<CVWorldNodeStringOverlay*, qGameSaveMessageSlots> m_apxTexts;
    std::array<CVWorldNodeStringOverlay*, 3> m_apxNames, m_apxDetails;
    CVWorldNodeOverlay* m_pxChooser;
    CVWorldNode *m_pxInstructions, *m_pxSpinner;
    Ref<CVStringTableResource> m_pxMessages;
    Ref<CVTextureResource> m_pxBanner, m_pxIcon;

    std::vector<uint8_t> m_aiGame;
    enum class State { Waiting, Talking, Unreadable } m_eState = State::Waiting;
    bool m_bChoosesSlot = false, m_bIsBusy = false;
    size_t m_iSlot = 0;  // the chosen one
    float m_fTime = 0;  // of the chosen slot's pulse
    std::array<CLock, 3> m_axLocks{CLock(CLocked::Voices), CLock(CLocked::Music), CLock(CLocked::LostController)};
};
