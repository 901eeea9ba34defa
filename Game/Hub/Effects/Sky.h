// The sky of the city.
#pragma once

#include <vector>

#include "Quessa/Display/Primitive.h"
#include "Veltra/World/Nodes/Skybox.h"

// Whatever belongs to it comes and goes with it.
class CSkyBox : public CVWorldNodeSkybox {
public:
    void SetVisible(bool visible) override;
};

// Two layers of a dome over the camera, each with a picture that lies flat above it.
class CSkyPlane : public CVWorldNodeAdvanced {
public:
    CSkyPlane();
    void Link() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    std::vector<qdVertex> m_axDome;
};
