/*
 * Registers the game's classes by calling one function for each area, from the world to the front
 * end, and gives the same tables to all of them.
 */
#include "Game/App/Classes.h"

#include "Game/World/Classes.h"

void CRegisterGameClasses() {
    // The tables end with this call, so whatever a registration keeps must not point into them.
    const CClassTables tables;
    CRegisterWorldClasses(tables);
    CRegisterProgressClasses(tables);
    CRegisterCommonClasses(tables);
    CRegisterMenusClasses(tables);
    CRegisterCamerasClasses(tables);
    CRegisterCharactersClasses(tables);
    CRegisterPeopleClasses(tables);
    CRegisterPetsClasses(tables);
    CRegisterScenesClasses(tables);
    CRegisterHubClasses(tables);
    CRegisterTasksClasses(tables);
    CRegisterClothesClasses(tables);
    CRegisterErrandsClasses(tables);
    CRegisterRacesClasses(tables);
    CRegisterPhotographyClasses(tables);
    CRegisterPosingClasses(tables);
    CRegisterShopsClasses(tables);
    CRegisterMiniGamesClasses(tables);
    CRegisterEditorsClasses(tables);
    CRegisterPhoneClasses(tables);
    CRegisterContentClasses(tables);
    CRegisterFrontEndClasses(tables);
}
