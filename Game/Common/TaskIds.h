// The tasks that code knows by their numbers: rows of the task manager's table.
#pragma once

// Names task numbers for code that asks CTasks about one certain task, as the buy menu does with
// CTaskMusicTutorial, 105, to see whether it is active and later to complete it. Each value is
// written out, so a new entry shifts none of the others; a changed value makes callers mean
// another row.
enum CTaskId {
    CTaskPhoneTutorial = 0,
    CTaskMakeupAgain = 2,  // in the editor for faces
    CTaskPetPicture = 5,
    CTaskParty = 7,
    CTaskLanternDash = 10,
    CTaskMakeup = 11,
    CTaskStolenInstruments = 13,
    CTaskPhotoShoot = 17,
    CTaskTickets = 22,
    CTaskSkatingShowdown = 26,
    CTaskPerfectPose = 32,
    CTaskFakeSale = 46,
    CTaskPhotoBooth = 48,
    CTaskPairs = 86,
    CTaskIceCool = 87,
    CTaskFloridaFashions = 88,
    CTaskPosters = 96,
    CTaskCatchTheContract = 98,
    CTaskRescueHalbert = 99,
    CTaskAfterPosters = 100,
    CTaskPetTutorial = 103,
    CTaskTalkTutorial = 104,
    CTaskMusicTutorial = 105,
    CTaskPetShopTutorial = 106,
    CTaskTreatTutorial = 107,
    CTaskMakeupTutorial = 112,
    CTaskPhotoBoothTutorial = 114,
    CTaskPhotoTutorial = 115,
    CTaskFloridaPetShow = 116,
    CTaskPetHomeTutorial = 117,
    CTaskModavillePetShow = 128,
    CTaskJossesCardCrisis = 139,
    CTaskBlingHoliday = 141,
    CTaskLastPetShow = 142
};
