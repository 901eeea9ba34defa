// Where somebody stands, as blocks hold it.
#pragma once

#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Maths/Rotation.h"

struct CSavedPlace {
    qmVector m_xPosition;
    qmQuat m_xRotation;

    void Write(ByteWriter& block) const;
    static CSavedPlace Read(ByteReader& block);  // refused when it is outside of every world
};
