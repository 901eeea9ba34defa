// What somebody says to who designs her first T-shirt: each hint once in a game.
#pragma once

#include "Game/Save/StateStore.h"

class CVWorldNode;

class CPosterHints {
public:
    // Only in the world of shirts, while its task runs.
    void Begin(const CVWorldNode& owner);
    void End() { m_pxKept = nullptr; }
    void Update();
    void SayHint(int hint);  // 0 to 15

    bool IsTeaching() const;

    // Before these are done the shirt isn't finished.
    bool m_bHasImage = false, m_bHasColour = false, m_bHasDecal = false;

private:
    static constexpr int Again = 6, Finished = 8;

    bool WasSaid(int hint) const { return m_iSaid >> (31 - hint) & 1; }
    void Write(ByteWriter& block) const;
    void RestoreProgress(ByteReader* block);

    bool m_bForShirts = false, m_bGreets = true;
    uint32_t m_iSaid = 0;  // hint 0 has the highest bit
    float m_fTime = 0;     // seconds since she knows all of the first ones
    CStateStore::Kept m_pxKept;
};
