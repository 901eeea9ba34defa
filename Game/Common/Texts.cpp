#include "Game/Common/Texts.h"

#include "Game/Common/CommonWorld.h"

static const CVStringTableResource* FindTexts() {
    const CGameMode_CommonWorld* common = CGameMode_CommonWorld::Find();
    return common ? common->GetTexts() : nullptr;
}

const std::u16string& CFindText(Name key, size_t following) {
    static const std::u16string none;
    const CVStringTableResource* texts = FindTexts();
    return texts ? texts->GetString(key, following) : none;
}

std::u16string CFindOptionalText(Name key) {
    const CVStringTableResource* texts = FindTexts();
    const std::u16string* text = texts ? texts->FindString(key) : nullptr;
    return text ? *text : std::u16string();
}
