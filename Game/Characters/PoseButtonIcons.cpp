/*
 * Requests a plain and a shining picture for each of four buttons, from one package and on behalf
 * of one mode.
 */
#include "Game/Characters/PoseButtonIcons.h"

#include "Veltra/Modes/Mode.h"
#include "Veltra/Resources/ResourceManager.h"

void CPoseButtonIcons::Request(CVMode& owner, Name package) {
    // Both lists go by CPoseButton and must keep its order; the first and last buttons share a
    // glow.
    static constexpr Name Plain[] = {"t_buttons01", "t_buttons03", "t_buttons02", "t_buttons04"},
                          Lit[] = {"t_button01_02_glow", "t_button04_glow", "t_button03_glow", "t_button01_02_glow"};
    auto request = [&](Name name) {
        return CVResourceManager::Get().Request(MakeRef<CVTextureResource>(package, name), &owner, true);
    };
    for (size_t i = 0; i < std::size(Plain); ++i) {
        m_apxPlain[i] = request(Plain[i]);
        m_apxLit[i] = request(Lit[i]);
    }
}
