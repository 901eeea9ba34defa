/*
 * Shows a message about the disc and silences the game until frames run again. The "_DiskError"
 * event carries the status as the first character of its text; the handler takes locks, pauses
 * rumble and sound, and draws the message itself. The next Update finds the locks and undoes all
 * of that, so m_axLocks also serves as the mark that an error is going on.
 */
#include "Game/Common/DiskErrors.h"

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Text/ROMFont.h"
#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/Reset.h"
#include "Quessa/Sound/SoundPatch.h"

// By the number of the error. These texts aren't on the disc, since it can't be read when they are needed.
static constexpr std::u16string_view EnglishTexts[] = {
    u"",
    u"The Disc Cover is open. If you would like to\ncontinue the game, please close the Disc Cover.",
    u"Please insert the Glimz: Shimmora\nGame Disc.",
    u"Please insert the Glimz: Shimmora\nGame Disc.",
    u"The Game Disc could not be read. Please read the\nconsole's Instruction Booklet for more\ninformation.",
    u"An error has occurred. Turn the power off\nand refer to the console's Instruction\nBooklet for further "
    u"instructions.",
};
// Indexed by the status like the English texts, so both need an entry at the same place for each
// status that is drawn.
static constexpr std::u16string_view FrenchTexts[] = {
    u"",
    u"Le couvercle est ouvert. Pour continuer à jouer,\nveuillez fermer le couvercle.",
    u"Veuillez insérer le disque Glimz : Shimmora.",
    u"Veuillez insérer le disque Glimz : Shimmora.",
    u"La lecture du disque a échoué. Veuillez vous\nréférer au manuel d'instructions de la console\n"
    u"pour de plus amples informations.",
    u"Une erreur est survenue. Eteignez la console\net référez-vous au manuel d'instructions\n"
    u"de la console pour de plus amples informations.",
};

CDiskErrors::CDiskErrors()
    : m_xListener("_DiskError", [this](const qkEvent& event) { OnDiskErrorEvent(qkDiskStatus(event.m_sText[0])); }) {}

void CDiskErrors::Update() {
    // No locks means no error since the last frame, so sounds that others have paused aren't
    // started here.
    if (m_axLocks.empty()) return;
    m_axLocks.clear();
    m_xRumblePause.reset();
    qsPauseAllVoices(false);
    qsPauseAllSounds(false);
}

bool CDiskErrors::WasCoverOpen() const {
    // The flag is needed because the time starts at 0: during the first eight seconds of the run
    // the cover would otherwise seem to have been open.
    return m_bCoverWasOpen && qkGetTicks() - m_iLastCoverOpen < 8 * qkTicksPerSecond;
}

// Draws and flips at once, as the usual drawing doesn't run meanwhile. The state changes last
// until the function ends.
static void DrawDiscErrorScreen(qkDiskStatus status) {
    qdProjectionChange projection(qdProjection::Screen);
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), mode(QRENDERSTATE_BLENDMODE, qdBlendAlpha),
        inFront(QRENDERSTATE_ZFUNC, qdCompareAlways);
    qdSetIdentityObjectMatrix();
    const auto& texts = qkLanguageCode(qkGetLanguage()) == "f" ? FrenchTexts : EnglishTexts;
    qdDrawROMFontText(texts[size_t(status)], -200, 16, {127, 127, 0, 127}, 16);
    qdFlip({0, 0, 0, 127});
}

void CDiskErrors::OnDiskErrorEvent(qkDiskStatus status) {
    // The event may come again before a frame runs. Locks and pauses are taken only the first
    // time, but the message is drawn each time, since the status may have changed.
    if (m_axLocks.empty()) {
        for (CLocked what : {CLocked::Voices, CLocked::Music}) m_axLocks.emplace_back(what);
        m_xRumblePause.emplace();  // a lock wouldn't do, since no frames run meanwhile
        qsPauseAllVoices(true);
        qsPauseAllSounds(true);
    }
    if (status == qkDiskStatus::CoverOpen) {
        m_bCoverWasOpen = true;
        m_iLastCoverOpen = qkGetTicks();
    }
    DrawDiscErrorScreen(status);
}
