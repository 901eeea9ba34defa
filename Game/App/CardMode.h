// Tries out the memory card with a game that is nothing but a number: ./play card
#pragma once

#include "Quessa/Input/GameSave.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Core/Mode.h"
#include "Veltra/Resources/GenericResource.h"
#include "Veltra/Resources/StringTableResource.h"
#include "Veltra/Resources/TextureResource.h"

class CCardMode : public CVMode {
public:
    CCardMode() : CVMode("CCardMode") {}
    void Activate() override;
    void Render() override;

private:
    bool IsPressed(int channel) const;
    void Play();
    void Start(qGameSaveOperation operation);
    void GoOn();

    CVController* m_pxController = nullptr;
    Ref<CVGenericResource<qdFont>> m_pxFont;
    Ref<CVStringTableResource> m_pxTexts;
    Ref<CVTextureResource> m_pxBanner, m_pxIcon;

    // The number, many times over: a game that was saved or loaded in part would show.
    std::array<uint8_t, 20000> m_aiGame{};
    bool m_bTalks = false;  // the dialogue is open
};
