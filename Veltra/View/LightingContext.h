// The lights of a mode and its ambient colour. One context shines at a time.
#pragma once

#include <vector>

#include "Veltra/Core/NamedObject.h"
#include "Veltra/Core/Ramp.h"
#include "Veltra/View/Light.h"

class CVLightingContext : public CVNamedObject {
public:
    CVLightingContext() : CVNamedObject("CVLightingContext") {}
    ~CVLightingContext() override;

    // Times count sixtieths of a second.
    void SetAmbientColour(qColour colour, CVRampKind kind = CVRampKind::Immediate, float time = 0);
    void Update(float step);

    // From now on its lights shine in place of another context's.
    void Apply();

    Ref<CVLight> AddLight(Ref<CVLight> light, bool on);  // null: a new one
    void RemoveLight(const Ref<CVLight>& light);
    void EnableLight(CVLight& light, bool on);
    void DisableAllLights();

private:
    struct Member {
        Ref<CVLight> m_pxLight;
        bool m_bOn;
    };
    void Shine(bool on);

    CVRamp<3> m_xAmbientColour{{100, 100, 100}};
    std::vector<Member> m_axLights;
    static inline CVLightingContext* s_pxApplied = nullptr;
};
