// Where the game makes its classes known. Each folder has a function of its own, in its Register.cpp.
#pragma once

#include "Veltra/Core/ClassRegistry.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/ScriptTables.h"
#include "Veltra/World/NodeRegistry.h"

// The engine's tables, in which the classes are entered.
struct CClassTables {
    CECEntityClassRegistry& m_xRecords = CECEntityClassRegistry::Get();  // entity classes and rows of tables
    CVWorldNodeRegistry& m_xNodes =
        CVWorldNodeRegistry::Get();                        // RegisterClass<CRoom>("CRoom"): as the record names it
    CVScriptTables& m_xFunctions = CVScriptTables::Get();  // of scripts
    CVClassRegistry& m_xModes = CVClassRegistry::Get();    // and cameras

    // Cameras, and the nodes that have one: "CDebugCamera" and "CDebugCameraNode".
    template <class Camera, class Node>
    void RegisterCamera(const std::string& name) const {
        m_xModes.Register<Camera>(Name(name));
        m_xNodes.RegisterClass<Node>(ClassName(name + "Node"));
    }
};

void CRegisterWorldClasses(const CClassTables& tables);
void CRegisterProgressClasses(const CClassTables& tables);
void CRegisterCommonClasses(const CClassTables& tables);
void CRegisterMenusClasses(const CClassTables& tables);
void CRegisterCamerasClasses(const CClassTables& tables);
void CRegisterCharactersClasses(const CClassTables& tables);
void CRegisterPeopleClasses(const CClassTables& tables);
void CRegisterPetsClasses(const CClassTables& tables);
void CRegisterScenesClasses(const CClassTables& tables);
void CRegisterHubClasses(const CClassTables& tables);
void CRegisterTasksClasses(const CClassTables& tables);
void CRegisterClothesClasses(const CClassTables& tables);
void CRegisterErrandsClasses(const CClassTables& tables);
void CRegisterRacesClasses(const CClassTables& tables);
void CRegisterPhotographyClasses(const CClassTables& tables);
void CRegisterPosingClasses(const CClassTables& tables);
void CRegisterShopsClasses(const CClassTables& tables);
void CRegisterMiniGamesClasses(const CClassTables& tables);
void CRegisterEditorsClasses(const CClassTables& tables);
void CRegisterPhoneClasses(const CClassTables& tables);
void CRegisterContentClasses(const CClassTables& tables);
void CRegisterFrontEndClasses(const CClassTables& tables);
