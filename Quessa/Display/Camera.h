// Camera, view and projection. The camera looks along +z of its rotation, with x to the right and y up.
#pragma once

#include <cstdint>
#include <span>

#include "Console/Graphics.h"
#include "Quessa/Maths/Rotation.h"

enum class qdProjection {
    Screen,       // pixels from the viewport's centre, y up; z goes from 0, near, to 1
    Perspective,  // the world
    Pixels,       // pixels from the viewport's top left, y down; z goes from -1, near, to 0
};
void qdSetProjectionMode(qdProjection mode);
qdProjection qdGetProjectionMode();

class qdProjectionChange {
public:
    explicit qdProjectionChange(qdProjection mode) : m_eMode(qdGetProjectionMode()) { qdSetProjectionMode(mode); }
    ~qdProjectionChange() { qdSetProjectionMode(m_eMode); }
    qdProjectionChange(const qdProjectionChange&) = delete;
    qdProjectionChange& operator=(const qdProjectionChange&) = delete;

private:
    qdProjection m_eMode;
};

void qdSetViewPosition(const qmVector& position);
void qdSetViewRotation(const qmMatrix& worldToView);
void qdSetViewEuler(qmEulerOrder order, const qmEuler& angles);
void qdSetViewLookAt(const qmVector& eye, const qmVector& target, float roll);
void qdResetView();

void qdSetClipPlanes(float nearPlane, float farPlane);
void qdSetFieldOfView(float horizontal, float vertical = 0);            // radians; 0: what the screen's shape gives
float qdConvertFieldOfView(float angle, float from = 0, float to = 0);  // from 0: horizontal to vertical
void qdSetDepthBias(float bias);

void qdSetViewport(int x, int y, int width, int height);
void qdSetScissorWindow(int x, int y, int width, int height);

void qdSetObjectMatrix(const qmMatrix& objectToWorld);
void qdSetIdentityObjectMatrix();

// The camera as the other files of the display read it.
struct qdView {
    qmVector m_xEye;
    qmMatrix m_xViewRotation, m_xCameraRotation;  // world to view, and back
    qmMatrix m_xViewMatrix;
    float m_fNear = 10, m_fFar = 10000, m_fFieldOfViewX = 1, m_fFieldOfViewY = 1;
    qmMatrix m_xPerspective;
    qmMatrix m_xObjectMatrix;
    Console::Rectangle m_xViewport, m_xScissor;
};
const qdView& qdGetView();
inline const qmMatrix& qdViewMatrix() {
    return qdGetView().m_xViewMatrix;
}

enum class qdVisibility { Outside, Inside, Crossing };
qdVisibility qdTestVisibility(const qmMatrix& objectToWorld, const qmVector& minimum, const qmVector& maximum);

enum qdClipCode : uint32_t {
    qdClipLeft = 1,
    qdClipRight = 2,
    qdClipTop = 4,
    qdClipBottom = 8,
    qdClipFar = 0x10,
    qdClipNear = 0x20
};
struct qdClipCodes {
    uint32_t m_iAll, m_iAny;  // codes that all points have, and that any has
};

// Pixels from the viewport's centre, y up; z is 1 at the near plane and 0 at the far one.
qdClipCodes qdProjectPointsClip(std::span<qmVector> out, std::span<const qmVector> points);
qmVector qdWorldToScreen(const qmVector& point);
qmVector qdWorldToView(const qmVector& point);  // depth is positive in front

struct qdProjectedSize {
    float m_fDepth;  // 0: outside near and far
    float m_fWidth, m_fHeight;
};
qdProjectedSize qdProjectSize(const qmVector& point, float width, float height);
