// Actions that change how a world is seen: its cameras and views, lights, models and shadows.
#include "Quessa/Actor/Drawing/Shadow.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Records/EngineFunctions.h"
#include "Veltra/Records/ResourceRef.h"
#include "Veltra/Resources/AnimatedActorResource.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/DisplayContext.h"
#include "Veltra/World/Nodes/Camera.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

namespace {

// ---- Cameras

// The world that has the view, or null.
CVMode_World* GetWorldWithView(int view) {
    // The cast turns a negative number into a huge one, so a single comparison rejects both -1 and
    // anything from ViewCount upwards.
    return size_t(view) < CVMode_World::ViewCount ? &CVScriptCall::Get().m_xWorld : nullptr;
}

struct vaSetActiveCameraParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetActiveCamera", 0x999e236e};

    ECNodeRef m_pxCamera;
    ECAmount<uint8_t> m_iView;

    void Fields(CVFieldList& list) override { LIST(m_pxCamera, m_iView); }
    void Run() override {
        auto* camera = dynamic_cast<CVWorldNodeCamera*>(CVFindScriptNode(m_pxCamera));
        CVMode_World* world = GetWorldWithView(m_iView);
        // Both must be there: a node that is no camera, or a view out of range, leaves the present
        // camera in place.
        if (camera && world) world->SetViewCamera(camera, m_iView);
    }
};

struct vaCameraWobbleParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaCameraWobble", 0x73e080f6};

    float m_fAmplitude = 0, m_fTime = 1, m_fFrequency = 0;  // seconds; swings in each
    ECChoice<"none, sideways, up and down, random"> m_iKind = CVShake::Random;

    void Fields(CVFieldList& list) override { LIST(m_fAmplitude, m_fTime, m_fFrequency, m_iKind); }
    void Run() override {
        const CVMode_World& world = CVScriptCall::Get().m_xWorld;
        // The kind is a plain number from the script, so it's checked before the cast makes a
        // CVShake of it. The upper bound relies on Random being the last kind. A world without a
        // camera context has nothing to shake.
        if (!world.m_pxCameraContext || m_iKind < 0 || m_iKind > int32_t(CVShake::Random)) return;
        world.m_pxCameraContext->Shake(CVShake(m_iKind), m_fAmplitude, m_fTime, m_fFrequency);
    }
};

// ---- Views

struct vaEnableViewportParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaEnableViewport", 0xd65c4646};

    ECAmount<uint8_t> m_iView;
    uint8_t m_bEnable = 1;

    void Fields(CVFieldList& list) override { LIST(m_iView, m_bEnable); }
    void Run() override {
        // The view's number is checked first, so ShowView isn't called with one the world doesn't
        // have.
        if (CVMode_World* world = GetWorldWithView(m_iView)) world->ShowView(m_iView, m_bEnable);
    }
};

// The area is given for a screen of fixed size and stretched to the real one, each direction by
// its own factor, so it covers the same share of any screen.
struct vaSetViewportAreaParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetViewportArea", 0x7f872519};

    ECAmount<uint8_t> m_iView;
    float m_fX = -320, m_fY = -240, m_fWidth = 640, m_fHeight = 480;  // of a screen of 640 x 480, from its middle

    void Fields(CVFieldList& list) override { LIST(m_iView, m_fX, m_fY, m_fWidth, m_fHeight); }
    void Run() override {
        CVMode_World* world = GetWorldWithView(m_iView);
        if (!world) return;
        // Divided as float, since whole numbers would lose the fraction: a width of 800 has to
        // give 1.25 and not 1.
        float scaleX = float(CVEngineObject::Get().m_iScreenWidth) / 640;
        float scaleY = float(CVEngineObject::Get().m_iScreenHeight) / 480;
        CVDisplayContext& display = world->GetViewDisplayContext(m_iView);
        // Adding 320 and 240 moves the origin from the middle to the corner. On a screen of 1280 x
        // 960 both factors are 2, so the defaults give 0, 0, 1280, 960, and an m_fX of -160 gives
        // 320. The casts drop fractions.
        display.SetViewport(int((m_fX + 320) * scaleX), int((m_fY + 240) * scaleY), int(m_fWidth * scaleX),
                            int(m_fHeight * scaleY));
        display.m_bSetViewport = true;
    }
};

// ---- Lights and shadows

struct vaSetLightColourParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetLightColour", 0x127f42c8};

    ECNodeRef m_pxLight;
    qColour m_xColour = qWhite;

    void Fields(CVFieldList& list) override { LIST(m_pxLight, m_xColour); }
    void Run() override {
        // A reference to anything but a light gives null, and no colour is set.
        if (auto* light = m_pxLight.As<CVWorldNodeLight>()) light->SetColour(m_xColour);
    }
};

// Opens what vaDisableStencilShadows closes, so a script uses the two as a pair, in this order.
struct vaEnableStencilShadowsParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaEnableStencilShadows", 0x87cc467d};

    float m_fUnused1 = 0, m_fUnused2 = 0;

    void Fields(CVFieldList& list) override { LIST(m_fUnused1, m_fUnused2); }
    void Run() override {
        qaEnableStencilShadows();
        qaBeginStencilShadows();
    }
};

struct vaDisableStencilShadowsParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaDisableStencilShadows", 0x1c82fe6b};

    ECAmount<int32_t> m_iDarkness = 64;

    void Fields(CVFieldList& list) override { LIST(m_iDarkness); }
    void Run() override {
        // The darkness is applied at the end of the pair, and before the disabling, while stencil
        // shadows are still on.
        qaFillStencilShadows(m_iDarkness);
        qaDisableStencilShadows();
    }
};

// ---- Models

CVActorResource* GetActor(const ECNodeRef& node) {
    // Null stands both for a node of another class and for one without an actor, so callers need
    // only one test.
    const auto* model = node.As<CVWorldNodeAdvanced>();
    return model ? model->GetActor() : nullptr;
}

struct vaSetPropMeshParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetPropMesh", 0x0003090a};

    ECNodeRef m_pxProp;
    ECActorDataRef m_pxMesh;  // held for the time when it is wanted

    void Fields(CVFieldList& list) override { LIST(m_pxProp, m_pxMesh); }
    void Run() override {
        // Only the name of the mesh is handed over, for level 0. Other levels keep what they have.
        if (CVActorResource* actor = GetActor(m_pxProp)) actor->SetLevelName(0, m_pxMesh.m_iName);
    }
};

struct vaPlayAnimParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaPlayAnim", 0xa463fdae};

    ECNodeRef m_pxNode;
    ECTextRef m_xAnimation{.m_iTable = {}};
    uint8_t m_bLoop = 0;
    uint8_t m_bAfterOthers = 0;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_xAnimation, m_bLoop, m_bAfterOthers); }
    void Run() override {
        // Not every actor resource can play animations, so the class is checked too. The cast
        // passes on a null from GetActor, which the next line catches together with a wrong class.
        auto* actor = dynamic_cast<CVChannelActorResource*>(GetActor(m_pxNode));
        if (!actor) return;
        // Members that aren't named here keep their defaults. Without m_bLoop the animation plays
        // once. The blend is fixed, so scripts can't choose it.
        CVAnimPlay play{.m_eTurns = m_bLoop ? CVAnimTurns::LoopVariants : CVAnimTurns::Once, .m_fBlend = 0.12f};
        // Whether it waits its turn behind other animations is the script's choice, and by default
        // it doesn't.
        play.m_bAfterOthers = m_bAfterOthers;
        actor->PlayAnimation(m_xAnimation.m_iKey, play);
    }
};

}  // namespace

void CVRegisterViewActions(CVScriptTables& tables) {
    // Cameras and views come first, then lights, shadows and models. GetActor and GetWorldWithView
    // are helpers and have no place in the lists.
    tables.Register<vaSetActiveCameraParms, vaCameraWobbleParms, vaEnableViewportParms, vaSetViewportAreaParms>();
    tables.Register<vaSetLightColourParms, vaEnableStencilShadowsParms, vaDisableStencilShadowsParms,
                    vaSetPropMeshParms, vaPlayAnimParms>();
}
