// Short texts that rise from places in the world and fade.
#pragma once

#include <string>
#include <vector>

#include "Quessa/Display/Text/Font.h"
#include "Veltra/Core/Singleton.h"
#include "Veltra/Resources/GenericResource.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CFloatyTextManager : public CVWorldNodeRefPoint, public CVSingleton<CFloatyTextManager> {
public:
    CFloatyTextManager();
    void Activate() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    struct Text {
        std::u16string m_sText;
        qmVector m_xPosition;
        float m_fAge = 0;  // seconds
    };
    std::vector<Text> m_axTexts;  // whoever wants one to rise adds it

private:
    Ref<CVGenericResource<qdFont>> m_pxFont;
};
