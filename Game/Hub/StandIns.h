// While this object exists, code may change the played girl as it likes. Its end brings back the girl who was played
// before. A game that is saved meanwhile is loaded with that girl, too.
#pragma once

#include "Veltra/Records/NodeRef.h"

class CStandIns {
public:
    explicit CStandIns(bool cameraFollows);  // when she comes back
    ~CStandIns();
    CStandIns(const CStandIns&) = delete;

private:
    bool m_bCameraFollows;
};
