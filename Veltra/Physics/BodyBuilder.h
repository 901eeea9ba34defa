// Makes the body, or the system of bodies, that a thing's class describes, where the thing stands.
#pragma once

#include "Quessa/Physics/System.h"
#include "Quessa/Physics/SystemData.h"
#include "Veltra/Core/Transform.h"
#include "Veltra/Records/Classes/Simulation.h"

qcGeometryPtr CVBuildGeometry(const CECSimBody& settings);
qcBodyPtr CVBuildBody(const CECSimBody& settings, qcGeometryPtr geometry, const CVTransform& place, void* owner);

// A system of bodies and joints (data) that move the model (actor), or water, which needs neither of the two. Null when
// something that the settings need is missing.
qcSystemPtr CVBuildSystem(const CECSimSystem& settings, const qcSimulationData* data, qaActorInstance* actor,
                          const CVTransform& place, float unitsPerMetre, void* owner);
