/*
 * Holds the one camera of the display and derives its matrices. The setters rebuild at once
 * whatever cached matrix depends on their value, so there is no separate update step. Vectors are
 * rows, so products read from left to right: object, view, projection. Drawing takes a copy of the
 * state through qdLoadCamera, while the visibility and projection functions run the same matrices
 * on the processor.
 */
#include "Quessa/Display/Camera.h"

#include <cmath>

#include "Quessa/Display/Display.h"
#include "Quessa/Display/Pipe.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/RenderTarget.h"

namespace {

// Adds to the view that other files read through qdGetView what only this one needs.
struct Camera : qdView {
    qdProjection m_eMode = qdProjection::Perspective;
    qmMatrix m_xScreen;  // the projection of that mode
    float m_fDepthBias = 0;
};

// The share of the screen that the viewport covers, and where its centre lies on it.
struct ViewportPlace {
    float m_fScaleX, m_fScaleY, m_fCentreX, m_fCentreY;
};

struct Projected {
    qmVector m_xPoint;
    uint32_t m_iCode;
};

}  // namespace

static Camera s_xCamera;

const qdView& qdGetView() {
    return s_xCamera;
}

// Clearing the state also resets the mode, the depth bias and the object matrix. The scissor is
// empty after it until qdSetViewport fills it. The angles are 70 and 52.5 degrees.
void qdResetCamera() {
    s_xCamera = {};
    qdResetView();
    qdScreen screen = qdGetScreenSize();
    qdSetViewport(0, 0, screen.m_iWidth, screen.m_iHeight);
    qdSetFieldOfView(1.2217305f, 0.9162979f);
    qdSetClipPlanes(10, 10000);
}

// ---- View

// Behind the rotation z turns round: the pipe looks along -z.
static void UpdateView() {
    Camera& camera = s_xCamera;
    // The transpose is the inverse only as long as the rotation has no scale.
    camera.m_xCameraRotation = qmMatrixTranspose(camera.m_xViewRotation);
    // The eye has to go to the origin before the turn. With the eye at (0, 0, -10) and no
    // rotation, the world's origin moves to z = 10 and the flip makes that -10, in front of the
    // pipe.
    camera.m_xViewMatrix =
        qmMatrixPostScale(qmMatrixSetTranslation(-camera.m_xEye) * camera.m_xViewRotation, {1, 1, -1});
}

void qdSetViewPosition(const qmVector& position) {
    s_xCamera.m_xEye = {position.x, position.y, position.z};
    UpdateView();
}
void qdSetViewRotation(const qmMatrix& worldToView) {
    // Any position in the matrix is dropped, because UpdateView takes it from the eye.
    s_xCamera.m_xViewRotation = qmMatrixSetPosition(worldToView, {});
    UpdateView();
}
void qdSetViewEuler(qmEulerOrder order, const qmEuler& angles) {
    qdSetViewRotation(qmMatrixFromEuler(order, {-angles.x, -angles.y, -angles.z}));
}
void qdSetViewLookAt(const qmVector& eye, const qmVector& target, float roll) {
    // From (0, 10, -10) to the origin this is (0, 10, -10): yaw is -pi/2 + pi/2 = 0, straight
    // along z, and pitch is pi/4, downwards.
    qmVector back = eye - target;
    // Straight up or down it turns as if it came from looking back along z.
    float yaw = back.x == 0 && back.z == 0 ? qmPi : qmAtan2(back.z, back.x) + qmPi / 2;
    float pitch = qmAtan2(back.y, std::hypot(back.x, back.z));
    qdSetViewPosition(eye);
    qdSetViewEuler(qmEulerOrder::YXZ, {pitch, -yaw, roll});
}

void qdResetView() {
    // Set directly, since the call below rebuilds the view matrix with both.
    s_xCamera.m_xEye = {};
    qdSetViewRotation({});
}

// No cached matrix contains it. It counts from the next qdLoadCamera or projection on.
void qdSetObjectMatrix(const qmMatrix& objectToWorld) {
    s_xCamera.m_xObjectMatrix = objectToWorld;
}
void qdSetIdentityObjectMatrix() {
    s_xCamera.m_xObjectMatrix = {};
}

// ---- Projection

// The pipe's own viewport is always the whole screen; the projections bring the picture into ours. Here the screen goes
// from -1 to 1.
static ViewportPlace GetViewportPlace() {
    const Console::Rectangle& viewport = s_xCamera.m_xViewport;
    qdScreen screen = qdGetScreenSize();
    // A viewport at x 320, 320 wide on a screen of 640, has scale 0.5 and centre (640 + 320) / 640
    // - 1 = 0.5. In y the sign turns, as rectangles count downwards and the projection upwards.
    return {.m_fScaleX = float(viewport.m_iWidth) / float(screen.m_iWidth),
            .m_fScaleY = float(viewport.m_iHeight) / float(screen.m_iHeight),
            .m_fCentreX = float(2 * viewport.m_iX + viewport.m_iWidth) / float(screen.m_iWidth) - 1,
            .m_fCentreY = 1 - float(2 * viewport.m_iY + viewport.m_iHeight) / float(screen.m_iHeight)};
}

static void qdBuildPerspective() {
    Camera& camera = s_xCamera;
    auto [scaleX, scaleY, centreX, centreY] = GetViewportPlace();
    float nearPlane = camera.m_fNear, depth = camera.m_fFar - camera.m_fNear;
    // The last column makes w = -z, the distance in front of the eye. The centre stands in the z
    // row, so that the division by w leaves it constant. Depth after the division goes from -1 at
    // the near plane to 0 at the far one, and the bias, divided too, weakens with distance.
    camera.m_xPerspective = {{{scaleX / std::tan(camera.m_fFieldOfViewX / 2), 0, 0, 0},
                              {0, scaleY / std::tan(camera.m_fFieldOfViewY / 2), 0, 0},
                              {-centreX, -centreY, -nearPlane / depth, -1},
                              {0, 0, -camera.m_fFar * nearPlane / depth + camera.m_fDepthBias, 0}}};
}

// Depth 1 stays just before the far end, so that it is still drawn.
static void qdBuildScreenMatrix() {
    auto [scaleX, scaleY, centreX, centreY] = GetViewportPlace();
    qdScreen screen = qdGetScreenSize();
    // Here w stays 1, so the centre and the bias stand in the last row. Without bias z = 0 gives
    // -1 and z = 1 gives -0.00001.
    s_xCamera.m_xScreen = {{{scaleX * 2 / float(screen.m_iWidth), 0, 0, 0},
                            {0, scaleY * 2 / float(screen.m_iHeight), 0, 0},
                            {0, 0, 0.99999f, 0},
                            {centreX, centreY, s_xCamera.m_fDepthBias - 1, 1}}};
}

// Only the viewport's corner matters here, not its size: nothing is scaled to fit. A corner at x
// 320 of 640 lands on 0, the middle. It is made anew for each load, so no setter has to keep it up
// to date.
static qmMatrix GetPixelProjection() {
    qdScreen screen = qdGetScreenSize();
    float x = 2 / float(screen.m_iWidth), y = 2 / float(screen.m_iHeight);
    return {{{x, 0, 0, 0},
             {0, -y, 0, 0},
             {0, 0, 1, 0},
             {float(s_xCamera.m_xViewport.m_iX) * x - 1, 1 - float(s_xCamera.m_xViewport.m_iY) * y, 0, 1}}};
}

// Nothing is rebuilt, as the matrices of the other modes are kept side by side. What was loaded
// into a pipe state before keeps its old projection.
void qdSetProjectionMode(qdProjection mode) {
    s_xCamera.m_eMode = mode;
}
qdProjection qdGetProjectionMode() {
    return s_xCamera.m_eMode;
}

// The planes must differ, because the projection divides by the distance between them.
void qdSetClipPlanes(float nearPlane, float farPlane) {
    s_xCamera.m_fNear = nearPlane;
    s_xCamera.m_fFar = farPlane;
    qdBuildPerspective();
}
void qdSetFieldOfView(float horizontal, float vertical) {
    s_xCamera.m_fFieldOfViewX = horizontal;
    s_xCamera.m_fFieldOfViewY = vertical != 0 ? vertical : qdConvertFieldOfView(horizontal);
    qdBuildPerspective();
}
float qdConvertFieldOfView(float angle, float from, float to) {
    constexpr float Aspect = 4.f / 3;
    // The tangents of the half angles have the ratio of the sides, the angles themselves don't.
    // Without from it is 4 to 3 whatever the screen's size: 90 degrees across give 2 * atan(0.75),
    // about 73.7 down.
    return 2 * std::atan(std::tan(angle / 2) * (from != 0 ? to / from : 1 / Aspect));
}
void qdSetDepthBias(float bias) {
    // Both cached projections contain the bias.
    s_xCamera.m_fDepthBias = bias;
    qdBuildPerspective();
    qdBuildScreenMatrix();
}

// ---- Viewport

static Console::Rectangle Intersect(const Console::Rectangle& a, const Console::Rectangle& b) {
    int left = std::max(a.m_iX, b.m_iX), top = std::max(a.m_iY, b.m_iY);
    int right = std::min(a.m_iX + a.m_iWidth, b.m_iX + b.m_iWidth);
    int bottom = std::min(a.m_iY + a.m_iHeight, b.m_iY + b.m_iHeight);
    // Rectangles that don't meet get size 0 instead of a negative one: 0 to 10 and 20 to 30 give
    // left 20, right 10, width 0.
    return {left, top, std::max(0, right - left), std::max(0, bottom - top)};
}
// A render target replaces the screen here, though the projections still reckon with the screen's
// size.
static Console::Rectangle GetTargetArea() {
    if (const qdTexture* target = qdGetRenderTarget()) return {0, 0, target->m_iWidth, target->m_iHeight};
    qdScreen screen = qdGetScreenSize();
    return {0, 0, screen.m_iWidth, screen.m_iHeight};
}
static bool IsEmpty(const Console::Rectangle& rectangle) {
    return rectangle.m_iWidth <= 0 || rectangle.m_iHeight <= 0;
}

void qdSetViewport(int x, int y, int width, int height) {
    // Keeps the sums of position and size in Intersect far from overflowing an int.
    static constexpr int Far = 1 << 20;
    auto near = [](int v) { return std::clamp(v, -Far, Far); };
    Console::Rectangle viewport{near(x), near(y), near(width), near(height)};
    // A viewport wholly off the target becomes a single pixel, so its size is never 0. One that is
    // partly off stays uncut, so that the picture keeps its place; only the scissor is cut.
    if (IsEmpty(Intersect(viewport, GetTargetArea()))) viewport = {0, 0, 1, 1};
    s_xCamera.m_xViewport = viewport;
    qdBuildPerspective();
    qdBuildScreenMatrix();
    // Must follow the new viewport, which limits the window.
    qdSetScissorWindow(viewport.m_iX, viewport.m_iY, viewport.m_iWidth, viewport.m_iHeight);
}

void qdSetScissorWindow(int x, int y, int width, int height) {
    Console::Rectangle window = Intersect({x, y, width, height}, s_xCamera.m_xViewport);
    // A window that misses the viewport leaves the last scissor in force.
    if (!IsEmpty(window)) s_xCamera.m_xScissor = Intersect(window, GetTargetArea());
}

// ---- What the pipe takes

Console::Matrix3x4 qdMakePipeMatrix(const qmMatrix& matrix) {
    Console::Matrix3x4 result;
    for (int row = 0; row < 3; ++row) {
        // The pipe multiplies by columns, so the matrix is transposed: the position in our row 3
        // becomes its column 3. Our last column is left out, so projections don't fit in here.
        for (int column = 0; column < 4; ++column) result[row][column] = matrix[column][row];
    }
    return result;
}

// Normals stay upright on surfaces that are stretched.
Console::Matrix3x3 qdMakePipeNormalMatrix(const qmMatrix& matrix) {
    // Normals need the inverse transposed, and the pipe's layout transposes once more, so the
    // indices stay in order. A stretch of x by 2 halves the normal's x. A matrix without an
    // inverse leaves normals unturned.
    qmMatrix inverse = qmMatrixInverseSafe(matrix).value_or(qmMatrix{});
    Console::Matrix3x3 result;
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) result[row][column] = inverse[row][column];
    }
    return result;
}

// On the screen the object matrix counts only while QRENDERSTATE_2DTRANSFORM is set; in pixels it
// never does.
static qmMatrix GetModelView() {
    switch (s_xCamera.m_eMode) {
        case qdProjection::Perspective:
            return s_xCamera.m_xObjectMatrix * s_xCamera.m_xViewMatrix;
        case qdProjection::Screen:
            return qdGetRenderState(QRENDERSTATE_2DTRANSFORM) ? s_xCamera.m_xObjectMatrix : qmMatrix{};
        default:
            return {};
    }
}

// In the mode Pixels, too, the functions on the processor work with the perspective.
static const qmMatrix& GetProcessorProjection() {
    return s_xCamera.m_eMode == qdProjection::Screen ? s_xCamera.m_xScreen : s_xCamera.m_xPerspective;
}

static void qdLoadModelView(Console::PipeConstants& constants) {
    qmMatrix modelView = GetModelView();
    constants.m_axPositionMatrices[0] = qdMakePipeMatrix(modelView);
    constants.m_axNormalMatrices[0] = qdMakePipeNormalMatrix(modelView);
}

// Copies the state as it is now; later changes need another load. All four rows of the projection
// are transposed, since it needs its w.
void qdLoadCamera(Console::PipeConstants& constants) {
    qdLoadModelView(constants);
    qmMatrix projection = s_xCamera.m_eMode == qdProjection::Pixels ? GetPixelProjection() : GetProcessorProjection();
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) constants.m_xProjection[row][column] = projection[column][row];
    }
    qdScreen screen = qdGetScreenSize();
    constants.m_fViewportWidth = float(screen.m_iWidth);
    constants.m_fViewportHeight = float(screen.m_iHeight);
    constants.m_xScissor = s_xCamera.m_xScissor;
    constants.m_fFogNear = s_xCamera.m_fNear;
    constants.m_fFogFar = s_xCamera.m_fFar;
}

// ---- What is where

qdVisibility qdTestVisibility(const qmMatrix& objectToWorld, const qmVector& minimum, const qmVector& maximum) {
    qmMatrix toClip = objectToWorld * s_xCamera.m_xViewMatrix * GetProcessorProjection();
    // The first starts full and is narrowed with &, the second starts empty and gathers with |.
    qdClipCodes codes{~0u, 0};
    for (int corner = 0; corner < 8; ++corner) {
        // The bits of the number pick the sides: corner 5 takes the maximum of x and z and the
        // minimum of y.
        qmVector at =
            qmMatrixTransformVector4(toClip, {corner & 1 ? maximum.x : minimum.x, corner & 2 ? maximum.y : minimum.y,
                                              corner & 4 ? maximum.z : minimum.z});
        // Compared with w before any division, so that corners behind the eye do no harm. The
        // limits are those of the whole screen, not of the viewport.
        uint32_t code = (at.x <= -at.w) * qdClipLeft | (at.x >= at.w) * qdClipRight | (at.y <= -at.w) * qdClipBottom |
                        (at.y >= at.w) * qdClipTop | (at.z + at.w <= 0) * qdClipNear | (at.z >= 0) * qdClipFar;
        codes.m_iAll &= code;
        codes.m_iAny |= code;
    }
    // Outside needs one plane that all corners are beyond. A large box that passes a corner of the
    // view can count as crossing though none of it shows.
    if (codes.m_iAll != 0) return qdVisibility::Outside;
    return codes.m_iAny == 0 ? qdVisibility::Inside : qdVisibility::Crossing;
}

static Projected Project(const qmMatrix& toClip, const qmVector& point) {
    qdScreen screen = qdGetScreenSize();
    const Console::Rectangle& viewport = s_xCamera.m_xViewport;
    qmVector clip = qmMatrixTransformVector4(toClip, point);
    float scale = clip.w != 0 ? 1 / clip.w : 1;
    float x = (clip.x * scale + 1) * float(screen.m_iWidth) / 2 - float(viewport.m_iX);
    float y = (1 - clip.y * scale) * float(screen.m_iHeight) / 2 - float(viewport.m_iY);
    float z = -clip.z * scale, width = float(viewport.m_iWidth), height = float(viewport.m_iHeight);
    uint32_t code = (x < 0) * qdClipLeft | (x >= width) * qdClipRight | (y < 0) * qdClipTop |
                    (y >= height) * qdClipBottom | (z <= 0) * qdClipFar | (z > 1) * qdClipNear;
    // The fourth value is 1 / w, in perspective one over the distance. On a full screen of 640 x
    // 480 pixel (320, 240) becomes (0, 0).
    return {{x - width / 2, height / 2 - y, z, scale}, code};
}

static qmMatrix GetObjectToClip() {
    return s_xCamera.m_xObjectMatrix * s_xCamera.m_xViewMatrix * GetProcessorProjection();
}

// Out needs room for as many points as come in, and may be the same array, as each is read before
// it is written. Without points m_iAll keeps all six codes.
qdClipCodes qdProjectPointsClip(std::span<qmVector> out, std::span<const qmVector> points) {
    qmMatrix toClip = GetObjectToClip();
    qdClipCodes codes{0x3f, 0};
    for (size_t i = 0; i < points.size(); ++i) {
        Projected projected = Project(toClip, points[i]);
        out[i] = projected.m_xPoint;
        codes.m_iAll &= projected.m_iCode;
        codes.m_iAny |= projected.m_iCode;
    }
    return codes;
}

// The object matrix is applied too, so it has to be the identity for a point of the world.
qmVector qdWorldToScreen(const qmVector& point) {
    return Project(GetObjectToClip(), point).m_xPoint;
}

// Leaves the object matrix out, unlike qdWorldToScreen, and undoes the view matrix's flip of z.
qmVector qdWorldToView(const qmVector& point) {
    qmVector view = qmMatrixTransformPoint(s_xCamera.m_xViewMatrix, point);
    return {view.x, view.y, -view.z};
}

qdProjectedSize qdProjectSize(const qmVector& point, float width, float height) {
    qmMatrix toView = s_xCamera.m_xObjectMatrix * s_xCamera.m_xViewMatrix;
    float depth = -qmMatrixTransformPoint(toView, point).z;
    if (depth <= s_xCamera.m_fNear || depth >= s_xCamera.m_fFar) return {};
    qdScreen screen = qdGetScreenSize();
    // With 90 degrees across a full screen of 640 the matrix holds 1, so a width of 10 at depth
    // 100 gives 10 / 100 * 320 = 32 pixels. A scale in the object matrix doesn't change the size.
    return {depth, width * s_xCamera.m_xPerspective[0][0] / depth * float(screen.m_iWidth) / 2,
            height * s_xCamera.m_xPerspective[1][1] / depth * float(screen.m_iHeight) / 2};
}
