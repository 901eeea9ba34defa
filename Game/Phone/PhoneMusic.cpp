/*
 * Keeps one CMusicLevel playing from track to track: Update notices the end of a track or a skip,
 * FindNext picks from the list in force, and Begin starts the music. The playing track is kept in
 * the phone's record and not in the level, so when the level is gone, as without a city, Update
 * later begins that track anew.
 */
#include "Game/Phone/PhoneMusic.h"

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Progress/Unlockables.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

constexpr int NoTrack = CPhoneRecord::MusicPlayer::NoTrack;

// ---- Playing

void CPhoneMusic::Update() {
    if (!IsPlaying()) return;
    if (!CHub::Find()) return m_xLevel.reset();
    if (!m_xLevel) return Begin();
    constexpr float Shortest = 0.5f;  // seconds: the disc may lack all of them
    m_xRecord.m_fTime += g_fFrameTime;
    if (CLock::IsLocked(CLocked::Phone) && CHub::Get().IsReady()) return;  // in a shop it goes on
    // A skip asked for during the return above is still noted, and takes effect afterwards.
    const bool skips = std::exchange(m_xRecord.m_bSkips, false);
    if (m_xRecord.m_fTime < Shortest || !(skips || m_xLevel->IsOver())) return;
    BuildTrackList();
    int next = FindNext();
    next == NoTrack ? Stop() : Play(next);
}

void CPhoneMusic::Play(int track) {
    m_xRecord.m_iPlaying = track;
    Begin();
}

void CPhoneMusic::Begin() {
    const auto* tracks = CMusicTrackManager::Find();
    // A negative number becomes a huge one and fails the bounds test below; a track without a row
    // plays an empty name.
    auto track = size_t(m_xRecord.m_iPlaying);
    bool isThere = tracks && track < tracks->GetItems().size();
    const auto* row = isThere ? dynamic_cast<const CECMusicTrackDTHeader*>(tracks->GetItems()[track].m_pxRow) : nullptr;
    qkPrintf("Phone: plays track %d\n", m_xRecord.m_iPlaying);
    if (!m_xLevel) m_xLevel.emplace();
    m_xLevel->Push(row ? Name(std::string_view(row->m_sMusic)) : Name(), 0, true);
    m_xRecord.m_fTime = 0;
    m_xRecord.m_bSkips = false;
}

void CPhoneMusic::Stop() {
    m_xRecord.m_iPlaying = NoTrack;
    m_xLevel.reset();
}

int CPhoneMusic::FindNext() const {
    const auto& list = m_xRecord.m_bShuffles      ? m_xRecord.m_aiRandomOrder
                       : m_xRecord.m_bPlaysTracks ? m_xRecord.m_aiTracks
                                                  : m_xRecord.m_aiPlaylist;
    bool isPlaylist = !m_xRecord.m_bShuffles && !m_xRecord.m_bPlaysTracks;
    auto count = size_t(m_xRecord.m_iCount);
    auto playing = size_t(std::find(list.begin(), list.begin() + count, m_xRecord.m_iPlaying) - list.begin());
    for (size_t step = 1; step <= count; ++step) {
        // A track that isn't in the list has playing == count, so the search starts at the front:
        // with 5 tracks, min(5, 4) + 1 is 5, and 5 % 5 is 0. The last step comes back to the
        // playing track, so a lone one repeats. With an empty list the loop isn't entered.
        size_t next = (std::min(playing, count - 1) + step) % count;
        if (!isPlaylist || m_xRecord.m_abInPlaylist[next]) return list[next];
    }
    return NoTrack;
}

// ---- Lists

bool CPhoneMusic::HasPlaylistTracks() const {
    auto playlist = std::span(m_xRecord.m_abInPlaylist).first(size_t(m_xRecord.m_iCount));
    return std::ranges::any_of(playlist, [](int32_t isIn) { return isIn != 0; });
}

void CPhoneMusic::BuildTrackList() {
    const auto* tracks = CMusicTrackManager::Find();
    if (!tracks) return;
    // Who has emptied her playlist doesn't want new ones there either.
    bool isWanted = !m_xRecord.m_bListed || HasPlaylistTracks();
    // Set after the test above, so that the first tracks ever listed go into the playlist.
    m_xRecord.m_bListed = true;
    for (int track = 0; track < NoTrack; ++track) {
        auto known = std::span(m_xRecord.m_aiTracks).first(size_t(m_xRecord.m_iCount));
        bool isNew = std::ranges::find(known, track) == known.end();
        if (!isNew || tracks->GetState(size_t(track)) != CItemState::Bought || known.size() == NoTrack) continue;
        auto place = size_t(m_xRecord.m_iCount++);
        // Added at the same place in all three orders, so a new track is missing from none of
        // them.
        m_xRecord.m_aiTracks[place] = m_xRecord.m_aiPlaylist[place] = m_xRecord.m_aiRandomOrder[place] = track;
        m_xRecord.m_abInPlaylist[place] = isWanted;
    }
}

void CPhoneMusic::Shuffle() {
    auto pool = std::vector(m_xRecord.m_aiTracks.begin(), m_xRecord.m_aiTracks.begin() + m_xRecord.m_iCount);
    for (int32_t& track : std::span(m_xRecord.m_aiRandomOrder).first(pool.size())) {
        // Drawn without putting back: three tracks take % 3, % 2 and % 1, so each comes once and
        // the pool is never empty here.
        auto chosen = pool.begin() + qkRandom() % int(pool.size());
        track = *chosen;
        pool.erase(chosen);
    }
}
