/*
 * Fills in a pet's certificate from the pet manager, the part tables and the player's progress.
 * Link requests the rosette textures and the pad, Update waits for the sector with the texts and
 * then calls Fill a single time, and Unresolve lets textures and pad go. In the editor mode,
 * Update also leaves for the hub when Back is pressed.
 */
#include "Game/Tasks/Posing/PetCertificate.h"

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Posing/PetShowRecords.h"

void CPetCertificateOverlay::Link() {
    CVWorldNodeTextureOverlay::Link();
    // The order is that of the places, counted from 0: Fill uses a place as the index, so 0 is
    // gold and 4 is green.
    constexpr Name Names[] = {"PetCertificateRosetteGold", "PetCertificateRosetteSilver", "PetCertificateRosetteBronze",
                              "PetCertificateRosetteRed", "PetCertificateRosetteGreen"};
    for (size_t i = 0; i < m_apxRosettes.size(); ++i)
        m_apxRosettes[i] =
            CVResourceManager::Get().Request(MakeRef<CVTextureResource>(CVAnyPackage, Names[i]), &GetWorld(), true);
    m_xPad.emplace(GetWorld());
}

void CPetCertificateOverlay::Unresolve() {
    m_xPad.reset();
    m_apxRosettes = {};
    CVWorldNodeTextureOverlay::Unresolve();
}

void CPetCertificateOverlay::Update() {
    CVWorldNodeTextureOverlay::Update();
    // HasArrived must be asked first. If the exchange ran earlier, the flag would be set without
    // the texts and Fill would not be called again.
    if (m_xTexts.HasArrived() && !std::exchange(m_bFilled, true)) Fill();
    auto* editor = dynamic_cast<CGameMode_Editor*>(&GetWorld());
    if (editor && m_xPad && m_xPad->IsPressed(CMenuPad::Back)) editor->Leave(CGameMode_Editor::ToHub);
}

void CPetCertificateOverlay::Fill() {
    constexpr const char* All[] = {"Pet Icon",  "Star 1",    "Star 2",   "Star 3",     "Rosette 1",
                                   "Rosette 2", "Rosette 3", "Pet Name", "Pet Gender", "Pet Breed"};
    const auto* parts = CPetPartManager::Find();
    const bool isOut = CPetManager::Find() && CPetManager::Get().IsPetFollowing();
    // One missing part hides all ten overlays, and the code below may then use parts and the
    // progress without further tests.
    const bool isShown = CProgress::Find() && parts && isOut && parts->FindBreed(CProgress::Get().GetCurrentPet());
    auto show = [&](const char* name, bool on) { CShowTree(GetWorld().FindNode(name), on); };
    for (const char* name : All) show(name, isShown);
    if (!isShown) return;
    const CProgress& progress = CProgress::Get();

    auto write = [&](const char* name, const std::u16string& text) {
        if (auto* overlay = CFindTextOverlay(GetWorld(), name)) overlay->SetText(text);
    };
    write("Pet Name", parts->GetBreedName(progress.GetCurrentPet()));
    write("Pet Gender", parts->GetBreedText3(progress.GetCurrentPet()));
    write("Pet Breed", parts->GetBreedText2(progress.GetCurrentPet()));
    auto picture = [&](const std::string& name, CVTextureResource* texture) {
        if (auto* overlay = CFindOverlay<CVWorldNodeTextureOverlay>(GetWorld(), name)) overlay->SetTexture(texture);
    };
    const auto* settings = GetEntityClass<CECPetCertificateOverlay>();
    if (settings) picture("Pet Icon", CGetPetPicture(settings->m_apxPetPictures, progress.GetCurrentPet()));

    constexpr int ManyTreats = 10;
    show("Star 1", progress.GetTreatsGiven() >= ManyTreats);
    show("Star 2", progress.m_xPetShows.m_bBoughtForPet);
    show("Star 3", progress.m_xPetShows.m_bWon);
    for (size_t season = 0; season < progress.m_xPetShows.m_aiBestPlaces.size(); ++season) {
        std::string name = "Rosette " + std::to_string(season + 1);
        // A negative place means none yet; as size_t it becomes huge, fails the size test and
        // hides the rosette. The first season, index 0, belongs to "Rosette 1".
        auto place = size_t(progress.m_xPetShows.m_aiBestPlaces[season]);
        if (place < m_apxRosettes.size()) picture(name, m_apxRosettes[place].Get());
        show(name.c_str(), place < m_apxRosettes.size());
    }
}
