#include "Game/Common/Texts.h"

#include "Game/Common/CommonWorld.h"

const std::u16string& CFindText(Name key, size_t following) {
    static const std::u16string none;
    const CGameMode_CommonWorld* common = CGameMode_CommonWorld::Find();
    const CVStringTableResource* texts = common ? common->GetTexts() : nullptr;
    return texts ? texts->GetString(key, following) : none;
}
