// What the small games share: pads, a message, a menu of three, the question whether to leave, portraits and voices.
// The node of a game is its pointer; all else that is seen are other nodes of its world, which its settings name.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <utility>

#include "Game/Menus/MenuPad.h"
#include "Game/Menus/Overlays.h"
#include "Game/MiniGames/MiniGameNodes.h"
#include "Game/Progress/Ids.h"
#include "Veltra/Overlays/TextureOverlay.h"
#include "Veltra/Records/ResourceRef.h"

class CMiniGameScreen : public CVWorldNodeTextureOverlay {
public:
    CMiniGameScreen() { m_bWantsUpdate = true; }

    void Resolve() override;
    void Unresolve() override;
    void Update() override;

protected:
    virtual void Deal() = 0;  // a game begins
    virtual void Play() = 0;  // a frame of it
    virtual int GetPlayer() const { return 0; }
    virtual bool IsAlone() const { return false; }
    virtual void OnAsked(bool /*asks*/) {}  // the question whether to leave opens, or closes again

    // ---- The pads

    CMenuPad& GetPad(int player) { return *m_axPads[size_t(player)]; }
    CMenuPad& GetPad() { return GetPad(GetPlayer()); }  // of whose turn it is
    bool m_bMayLeave = false;                           // B opens that question

    // ---- What is shown

    template <class... Numbers>
    void ShowMessage(Name text, Numbers... numbers) {
        ShowNumbers(GetNodes().m_pxMessage, text, numbers...);
        ShowMessageBox(true);
    }
    void HideMessage() { ShowMessageBox(false); }
    void OpenMenu();
    void GoBack() const;  // to the city

    static void Show(const ECNodeRef& node, bool show) { CShowTree(node.Get(), show); }
    static void Show(std::span<const ECNodeRef> nodes, bool show) {
        for (const ECNodeRef& node : nodes) Show(node, show);
    }
    template <class... Numbers>
    static void ShowNumbers(const ECNodeRef& node, Name text, Numbers... numbers) {
        if (auto* overlay = node.As<CVWorldNodeStringOverlay>()) CShowNumbers(*overlay, text, numbers...);
    }
    static void ShowPicture(const ECNodeRef& node, const ECTextureRef& picture);     // none: it keeps its own
    void SetNamedTexture(std::string_view node, const ECTextureRef& picture) const;  // if the world has such a node
    static void RunEffects(std::span<const ECNodeRef> effects, bool run);
    void PointAt(const ECNodeRef& node);  // its pointer stands there
    float m_fPulse = 0;                   // radians, of all that breathes

    // ---- What she says to it

    enum Reaction {
        Wrong = 4,
        Close = 5,
        Right = 6,
        NoBetter = 7,
        FoundLast = 8,
        FoundAll = 9,
        LostMany = 11,
        OneRight = 12,
        TwoRight = 13,
        NearlyWon = 14,
        TookMany = 21,
    };
    void Say(CGirl girl, Reaction reaction);

private:
    enum class Over { None, Menu, Question };  // why the game stands still

    const CMiniGameNodes& GetNodes() const { return *GetEntityClass<CMiniGameNodes>(); }
    void NewGame();
    void ShowMessageBox(bool show);
    void Ask(bool ask);
    void UpdateQuitConfirm();
    void UpdateMenu();
    void HighlightItem(bool highlight, float time);
    void PulsePortraits();

    std::array<std::optional<CMenuPad>, 2> m_axPads;
    Over m_eOver = Over::None;
    size_t m_iMenuItem = 0;
};
