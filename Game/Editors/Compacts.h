// The palettes that lie open beside her face: up to four. She chooses them on a wheel, among those that she owns.
#pragma once

#include <vector>

#include "Game/Editors/MakeupRecords.h"

class CMakeupPointer;

class CCompacts {
public:
    explicit CCompacts(CMakeupPointer& pointer) : m_xPointer(pointer) {}

    void Begin();  // with the first one that she owns
    bool IsEmpty() const { return m_aiOpen.empty(); }

    void ShowWheel(bool show);
    bool IsWheelShown() const { return m_bWheel; }
    void AddCompact(const CECMakeupColourSet& palette);  // or takes it away again
    bool HasAdded() const;                               // since the wheel was shown, or there is none to add

private:
    const CECMakeupPointer& GetSettings() const;
    std::vector<const CECMakeupColourSet*> ListPalettes() const;
    bool IsOpen(const CECMakeupColourSet& palette) const;
    void ShowCompacts();
    void ShowWheelMarkers();

    CMakeupPointer& m_xPointer;
    std::vector<int> m_aiOpen;  // their numbers
    bool m_bWheel = false, m_bAdded = false;
};
