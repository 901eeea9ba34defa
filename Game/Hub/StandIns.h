// While this is there others may be played, on a stage or behind it. Then the girl from before goes on, also when the
// game was saved meanwhile.
#pragma once

#include "Veltra/Records/NodeRef.h"

class CStandIns {
public:
    explicit CStandIns(bool cameraFollows);  // back to her
    ~CStandIns();
    CStandIns(const CStandIns&) = delete;

private:
    bool m_bCameraFollows;
};
