/*
 * Changes the phone's cover without a gap: SetFacia streams the new one in as m_xNext while
 * m_xWorn stays on, and Update, called until the change is done, swaps the two once sector and
 * picture are there. Drop lets go of whichever cover is no longer wanted.
 */
#include "Game/Phone/PhoneCover.h"

#include <algorithm>
#include <utility>

#include "Game/Progress/Unlockables.h"
#include "Game/World/Arrival.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/World/Nodes/DataTable.h"
#include "Veltra/World/Sector.h"
#include "Veltra/World/WorldMode.h"

// In the order of their numbers.
static std::vector<const CECPDASkinListDTHeader*> ListCovers(CVMode_World& phone) {
    std::vector<const CECPDASkinListDTHeader*> covers;
    const auto* table = dynamic_cast<const CVWorldNodeDataTable*>(phone.FindNode("Skin List"));
    for (size_t i = 0; table && i < table->m_apxRows.size(); ++i) {
        const auto* cover = dynamic_cast<const CECPDASkinListDTHeader*>(table->m_apxRows[i].Get());
        if (cover && cover->m_pxSector) covers.push_back(cover);
    }
    // Rows with equal numbers keep the order of the table, so SetFacia finds the first of them.
    std::ranges::stable_sort(covers, {}, &CECPDASkinListDTHeader::m_iFacia);
    return covers;
}

std::vector<const CECPDASkinListDTHeader*> CPhoneCover::GetOwned() const {
    std::vector<const CECPDASkinListDTHeader*> covers = ListCovers(m_xPhone);
    const auto* owned = CMobileFaciaManager::Find();
    std::erase_if(covers, [&](const CECPDASkinListDTHeader* cover) {
        return !owned || owned->GetState(size_t(cover->m_iFacia)) != CItemState::Bought;
    });
    return covers;
}

// Two covers may lie in one sector.
void CPhoneCover::Drop(Cover& cover) {
    // A sector that the other cover still uses stays streamed in; the last of the two to go
    // streams it out.
    const Cover& other = &cover == &m_xWorn ? m_xNext : m_xWorn;
    if (cover.m_xSector && cover.m_xSector.Get() != other.m_xSector.Get()) cover.m_xSector->SetStreamedIn(false);
    cover = {};
}

void CPhoneCover::SetFacia(int number) {
    // A change still under way is given up, even if the number is unknown or already worn.
    Drop(m_xNext);
    if (number == m_xWorn.m_iCover) return;
    std::vector<const CECPDASkinListDTHeader*> covers = ListCovers(m_xPhone);
    auto cover = std::ranges::find(covers, number, &CECPDASkinListDTHeader::m_iFacia);
    if (cover == covers.end()) return;
    m_xNext.m_iCover = number;
    m_xNext.m_xSector = (*cover)->m_pxSector;
    m_xNext.m_xSector->SetStreamedIn(true);
    m_xNext.m_pxPicture = CVResourceManager::Get().Request(
        MakeRef<CVTextureResource>(CVAnyPackage, (*cover)->m_iPicture), &m_xPhone, true);
}

void CPhoneCover::Update() {
    if (!IsChanging() || (m_xNext.m_xSector && !CHasArrived(*m_xNext.m_xSector.Get()))) return;
    if (m_xNext.m_pxPicture->IsLoaded()) {
        // After the swap m_xNext holds the old cover, so the Drop below frees that one; without a
        // picture it frees the failed one instead.
        std::swap(m_xWorn, m_xNext);
    } else {
        qkPrintf("Phone: cover %d has no picture\n", m_xNext.m_iCover);
    }
    Drop(m_xNext);
}
