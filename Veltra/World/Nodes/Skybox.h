// The sky around the camera: six pictures, and before them a sun with its glare and the flares that it leaves in a
// lens.
#pragma once

#include <array>

#include "Veltra/Resources/TextureResource.h"
#include "Veltra/World/NodeAdvanced.h"

class CVCamera;

struct CVSkyboxRecord : CVAdvancedNodeRecord {
    float m_fTop = 0, m_fBottom = 1;  // the part of the side pictures that is shown, from above
    float m_fTurnPeriod = 0;          // seconds; 0: it stands still
    qColour m_xColour = qWhite;
    bool m_bSun = false;
    float m_fSunSize = 25;                  // pixels
    bool m_bSunFollows = false;             // the camera
    float m_fSunYaw = 0, m_fSunPitch = 45;  // degrees
    bool m_bGlare = false;
    qColour m_xGlareColour = qWhite;
    bool m_bLensFlare = false;
    ECSourceChoice m_iSource = CVResourceSource::Any;
    Name m_aiFaces[6];  // top, bottom, -x, +x, +z, -z
    Name m_iSunTexture, m_iFlareTexture;

    void Fields(CVFieldList& list) override;
};

// A flare that the sun leaves in the lens.
struct CVLensGhost {
    float m_fSize, m_fPlace;  // half its side; on the line from the middle of the screen to the sun, which is at 1
    int m_iQuarter;           // of the picture
    uint8_t m_iRed = 127, m_iGreen = 127, m_iBlue = 127;
};

class CVWorldNodeSkybox : public CVWorldNodeAdvanced {
public:
    using Record = CVSkyboxRecord;

    CVWorldNodeSkybox();

    void Load(CVNodeRecord& record) override;
    void Activate() override;
    void Deactivate() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

protected:
    // How much of the sun can be seen, from 0 to 1.
    virtual float SunVisibility() { return 1; }

    std::vector<CVLensGhost> m_axGhosts;

private:
    void RenderFaces(const CVCamera& camera);
    void RenderSun(const CVCamera& camera);
    void RenderGlare(float x, float y, float visibility) const;
    void RenderLensFlare(float x, float y, float visibility) const;
    qdTexture* GetTexture(size_t index) const;

    std::array<Ref<CVTextureResource>, 8> m_apxTextures;  // the faces', the sun's and the flares'
};
