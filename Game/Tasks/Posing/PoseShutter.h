// Photographs whoever holds a pose for two seconds, once for each pose.
#pragma once

class CHubPlayer;

class CPoseShutter {
public:
    bool Update(const CHubPlayer& girl);  // in each frame; true: a photo is taken now

private:
    float m_fHeld = 0;  // seconds
    bool m_bTaken = false;
};
