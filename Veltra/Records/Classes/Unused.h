// Classes that templates may name, and that configure nothing.
#pragma once

#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/ResourceRef.h"

// Gives names to classes that hold no values, except the last, which walks a flag and a row of
// textures. Once registered, each can be found by its name, and those with a node class by that as
// well; an empty node class is not entered in that table. The classes without members have a
// schema of 0.
struct CECEntityClassNULL : CECEntityClass {
    static constexpr ECInfo Info{0, "CECEntityClassNULL", "", 0};
};

struct CECDefaultSoundEmitter : CECEntityClass {
    static constexpr ECInfo Info{10, "DefaultSoundEmitter", "", 0};
};
struct CECDefaultAudioStreamEmitter : CECEntityClass {
    static constexpr ECInfo Info{7, "DefaultAudioStreamEmitter", "", 0};
};

struct CECDefaultSHLightSourceIrradianceMap : CECEntityClass {
    static constexpr ECInfo Info{8, "DefaultSHLightSourceIrradianceMap", "CVWorldNodeSHLightSourceIrradianceMap", 0};
};
struct CECDefaultSHLightSourceIrradianceVolume : CECEntityClass {
    static constexpr ECInfo Info{20, "DefaultSHLightSourceIrradianceVolume", "CVWorldNodeSHLightSourceIrradianceVolume",
                                 0};
};
struct CECDefaultSHLightSourceSkyModel : CECEntityClass {
    static constexpr ECInfo Info{23, "DefaultSHLightSourceSkyModel", "CVWorldNodeSHLightSourceSkyModel", 0};
};
struct CECDefaultSHLightSourceSphericalFunction : CECEntityClass {
    static constexpr ECInfo Info{41, "DefaultSHLightSourceSphericalFunction",
                                 "CVWorldNodeSHLightSourceSphericalFunction", 0};
};
struct CECDefaultSHLightSourceEnvironmentMap : CECEntityClass {
    static constexpr ECInfo Info{44, "DefaultSHLightSourceEnvironmentMap", "CVWorldNodeSHLightSourceEnvironmentMap",
                                 0x1b06f1b9};

    bool m_bFlag = false;
    // A fixed array: its six items are walked one by one with no count before them, unlike those
    // of a vector, so the number here is part of the format.
    ECTextureRef m_apxTextures[6];

    void Fields(CVFieldList& list) override { LIST(m_bFlag, m_apxTextures); }
};
