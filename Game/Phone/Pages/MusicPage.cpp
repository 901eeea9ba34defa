/*
 * Plays her tracks and lets her choose and order a playlist, with one cursor serving both views.
 * The tracks, the playlist and the playing flags live in the phone's record, so they outlast the
 * page, while m_xMusic does the playing. Each Update moves the cursor first, then acts on the row
 * it reached, and names the buttons last so that the prompts show the new state.
 */
#include "Game/Phone/Pages/MusicPage.h"

#include <utility>

#include "Game/Common/Texts.h"
#include "Game/Phone/PhoneMode.h"

CPDAMP3Page::CPDAMP3Page(CGameMode_PDA& phone) : CPDAPage(phone) {
    // One count serves both views, as the playlist is an order of all the tracks with a mark on
    // those that belong to it.
    m_xList.SetCount(size_t(phone.m_xRecord.m_xMusic.m_iCount));
}

CPDAPageId CPDAMP3Page::Update() {
    MoveCursor();
    if (IsPressed(CMenuPad::Back)) {
        if (!m_bEdits) return CPDAPageId::Home;
        // In the playlist view Back only returns to the tracks. A track being carried is put down
        // where it is.
        m_bEdits = m_bCarries = false;
    } else {
        if (!m_xList.IsEmpty()) m_bEdits ? UpdatePlaylistEdit() : UpdateTrackList();
        // Stands after the update above, so the press that opens the playlist view doesn't also
        // add or remove the chosen track in the same frame.
        if (m_xPhone.GetPad().IsPressed(CMenuPad::X)) m_bEdits = true;
    }
    ShowButtons();
    return CPDAPageId::MusicPlayer;
}

void CPDAMP3Page::MoveCursor() {
    CPhoneRecord::MusicPlayer& music = m_xPhone.m_xRecord.m_xMusic;
    const size_t before = m_xList.GetChosen();
    Move(m_xList);
    if (!m_bCarries) return;
    // Carrying swaps the track with the one at the cursor's new row; without a move it swaps with
    // itself. Both arrays must change together, because the mark in a row belongs to the track in
    // the same row: moving from row 2 to 3 exchanges entries 2 and 3 in each.
    for (auto* list : {&music.m_aiPlaylist, &music.m_abInPlaylist})
        std::swap((*list)[before], (*list)[m_xList.GetChosen()]);
}

void CPDAMP3Page::UpdateTrackList() {
    CPhoneRecord::MusicPlayer& music = m_xPhone.m_xRecord.m_xMusic;
    const CMenuPad& pad = m_xPhone.GetPad();
    int chosen = music.m_aiTracks[m_xList.GetChosen()];
    if (pad.IsPressed(CMenuPad::Accept)) {
        // Accept on the track that is playing stops it; on another it starts that one and ends
        // shuffling.
        if (music.m_iPlaying == chosen) {
            m_xPhone.m_xMusic.Stop();
        } else {
            m_xPhone.PlayUISound(CPhoneChooses);
            m_xPhone.m_xMusic.Play(chosen);
            music.m_bPlaysTracks = true;
            music.m_bShuffles = false;
        }
    }
    if (pad.IsPressed(CMenuPad::Retry)) {
        music.m_bShuffles = !music.m_bShuffles;
        // The order is shuffled before its first entry is read below. A track that is already
        // playing goes on.
        if (music.m_bShuffles) m_xPhone.m_xMusic.Shuffle();
        if (!m_xPhone.m_xMusic.IsPlaying()) {
            m_xPhone.m_xMusic.Play(music.m_aiRandomOrder[0]);
            music.m_bPlaysTracks = true;
        }
    }
}

void CPDAMP3Page::UpdatePlaylistEdit() {
    CPhoneRecord::MusicPlayer& music = m_xPhone.m_xRecord.m_xMusic;
    CPhoneMusic& player = m_xPhone.m_xMusic;
    if (IsPressed(CMenuPad::X)) {
        int32_t& isIn = music.m_abInPlaylist[m_xList.GetChosen()];
        isIn = !isIn;
        // Taking out the last track stops the music only if it came from the playlist, not if it
        // was started from the track list.
        if (!player.HasPlaylistTracks() && !music.m_bPlaysTracks) player.Stop();
    }
    // Asked of the pad itself, since IsPressed would play its sound even when the playlist has
    // nothing to play.
    if (m_xPhone.GetPad().IsPressed(CMenuPad::Accept)) {
        if (player.IsPlaying()) {
            player.Stop();
        } else if (player.HasPlaylistTracks()) {
            m_xPhone.PlayUISound(CPhoneChooses);
            // Finds the first marked row: marks 0, 0, 1 give 2. The loop has no bound of its own
            // and relies on HasPlaylistTracks having found a mark.
            size_t first = 0;
            while (!music.m_abInPlaylist[first]) ++first;
            player.Play(music.m_aiPlaylist[first]);
            music.m_bPlaysTracks = music.m_bShuffles = false;
        }
    }
    if (m_xPhone.GetPad().IsPressed(CMenuPad::Retry)) m_bCarries = !m_bCarries;
}

// On this page m_xAction names what X does, m_xAction2 Accept and m_xAction3 Retry. The chosen row
// is read only if the list isn't empty.
void CPDAMP3Page::ShowButtons() {
    const CPhoneRecord::MusicPlayer& music = m_xPhone.m_xRecord.m_xMusic;
    const size_t chosen = m_xList.GetChosen();
    CPhonePrompts prompts{.m_xBack = "PDA_BACK"};
    if (m_bEdits) {
        const bool isIn = !m_xList.IsEmpty() && music.m_abInPlaylist[chosen];
        prompts.m_xAction = isIn ? Name("MP3_REMOVE_TRACK") : Name("MP3_ADD_TRACK");
        if (m_xPhone.m_xMusic.HasPlaylistTracks())
            prompts.m_xAction2 = m_xPhone.m_xMusic.IsPlaying() ? Name("MP3_STOP_PLAYLIST") : Name("MP3_PLAY_PLAYLIST");
        prompts.m_xAction3 = m_bCarries ? Name("MP3_PLACE_TRACK") : Name("MP3_MOVE_TRACK");
    } else {
        const bool plays = !m_xList.IsEmpty() && music.m_iPlaying == music.m_aiTracks[chosen];
        prompts.m_xAction = "MP3_EDIT_PLAYLIST";
        prompts.m_xAction2 = plays ? Name("MP3_STOP_PLAYLIST") : Name("MP3_PLAY_PLAYLIST");
        prompts.m_xAction3 = "MP3_RANDOMISE";
    }
    m_xPhone.ShowPrompts(prompts);
}

void CPDAMP3Page::Draw(CPhoneScreen& screen) {
    screen.DrawTitle(m_bEdits ? "MP3_EDIT_PLAYLIST_HEADER" : "PDA_MP3PLAYER");
    const CPhoneRecord::MusicPlayer& music = m_xPhone.m_xRecord.m_xMusic;
    screen.DrawArrows(m_xList.HasMoreAbove(), m_xList.HasMoreBelow(), -90);
    m_xList.Draw([&](size_t row, float y) {
        const bool isChosen = row == m_xList.GetChosen();
        if (m_bCarries && isChosen) screen.DrawPicture("T_Interface01_SelectionBar", 0, y - 15, 300, 32);
        // The row leads to a track number through the order of the current view. That number then
        // finds both the title and the legal line.
        const auto track = size_t((m_bEdits ? music.m_aiPlaylist : music.m_aiTracks)[row]);
        if (m_bEdits && music.m_abInPlaylist[row]) screen.DrawPicture("music_icon", -160, y - 15, 32, 32);
        CPageText text{.m_fScale = 1.1f, .m_fWidth = 330, .m_xColour = {0, 0, 0, CPhoneScreen::GetAlpha(isChosen)}};
        screen.DrawText(CFindText("SHOPNAME_MUSIC", track), 0, y, text);
        text.m_fScale = 0.8f;
        text.m_fWidth = 360;
        screen.DrawText(CFindText("SHOPMUSIC_LEGAL01", track), 0, y - 30, text);
    });
}
