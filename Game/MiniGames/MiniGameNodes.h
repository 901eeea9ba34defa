// The nodes that every small game has, whatever its rules: its settings name them.
#pragma once

#include "Veltra/Records/NodeRef.h"

struct CMiniGameNodes {
    ECNodeRef m_pxMessageFrame, m_pxMessage, m_pxContinuePrompt;
    ECNodeRef m_pxMenuFrame, m_apxMenuItems[3];  // once more, to where she came from, to the main menu
    ECNodeRef m_apxPauseTexts[2];                // whether to leave, over the frame of the menu
    ECNodeRef m_apxPlayerPortraits[2];
    ECNodeRef m_apxVoiceLists[4];  // of the girls
};
