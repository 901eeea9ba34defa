/*
 * Loads small worlds from templates and checks what a frame draws, in which order, through which
 * camera and with which lights. Order is checked with brush nodes that append their name and pass
 * to one shared string, which is emptied before each frame. Sprites are checked by reading a pixel
 * back, and the lights, light grids and ambient colour by asking the objects or the display pipe
 * for their values.
 */
#include <bit>

#include "Quessa/Display/Pipe.h"
#include "Tests/Pictures.h"
#include "Tests/Quessa/Actor/Walker.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/ActorWriter.h"
#include "Tools/Pack/LightMatrixWriter.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/Nodes/Camera.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/Nodes/LightMatrix.h"
#include "Veltra/World/Nodes/Prop.h"
#include "Veltra/World/Nodes/RefPoint.h"

// Brushes and render callbacks both write here, so the string shows how the two interleave.
static std::string s_sDrawn;

// Draws in all passes.
class Brush : public CVWorldNodeRefPoint {
public:
    Brush() { m_iPasses = CVPassBackground | CVPassSolid | CVPassTranslucent | CVPassLightMesh; }
    void RenderPass(CVPass pass, const CVPortalView*) override {
        // A pass is a single bit, and the count of zeros below it gives its number: bit value 4 is
        // written as 2.
        s_sDrawn += GetName() + std::to_string(std::countr_zero<unsigned>(pass)) + " ";  // from 0
    }
};

class WorldDrawing : public WorldTest {
protected:
    // The class must be known before a template that names it is loaded.
    WorldDrawing() { m_pxEngine->m_xNodes.RegisterClass<Brush>("Brush"); }

    std::string DrawFrame() {
        s_sDrawn.clear();
        Run(1);
        return s_sDrawn;
    }
};

TEST_F(WorldDrawing, GoesByPriorityAndDistance) {
    auto world = Load(R"(
sectors:
  - nodes:
      - {keyword: camera}
      - {keyword: refpoint, class: Brush, name: far, placement: {position: [0, 0, 900]}}
      - {keyword: refpoint, class: Brush, name: near, placement: {position: [0, 0, 300]}}
      - {keyword: refpoint, class: Brush, name: behind, placement: {position: [0, 0, -300]}}
      - {keyword: refpoint, class: Brush, name: hidden, visible: no, placement: {position: [0, 0, 300]}}
      - {keyword: refpoint, class: Brush, name: small, farDistance: 200, placement: {position: [0, 0, 300]}}
      - {keyword: refpoint, class: Brush, name: other, viewMask: 2, placement: {position: [0, 0, 300]}}
  - {name: Shut, shown: no, nodes: [{keyword: refpoint, class: Brush, name: shut, placement: {position: [0, 0, 300]}}]}
)");
    // Pass 1 goes from near to far, the others from far to near. The rest are left out: one is
    // behind the camera, one is invisible, one stands at 300 with a far distance of 200, one is
    // masked for another view and one is in a sector that is not shown.
    EXPECT_EQ(DrawFrame(), "far0 near0 near1 far1 far2 near2 far3 near3 ");

    auto note = [](const char* what) { return [what] { s_sDrawn += what; }; };
    using enum CVRenderCallbacks::Place;
    CVRenderCallbacks& callbacks = world->m_xRenderCallbacks;
    // A callback that brings its own number keeps it. Without one it gets the next free number,
    // here 8.
    EXPECT_EQ(callbacks.AddRenderCallback(64, Behind, note("| "), 7), 7);
    EXPECT_EQ(callbacks.AddRenderCallback(64, Before, note("( ")), 8);
    callbacks.AddRenderCallback(64, Before, note("[ "));
    callbacks.AddRenderCallback(100, Before, note(". "));
    for (int priority : {-10, 0, 10, 96, 200}) {
        for (auto place : {Before, Behind}) callbacks.AddRenderCallback(priority, place, note("* "), 0, true);
    }
    // Callbacks of equal priority and place run in the order they were added, as "( " and "[ " do.
    // Of the ten star callbacks four are heard, one after the brushes of each pass, and the next
    // frame has the same four again.
    EXPECT_EQ(DrawFrame(), "far0 near0 * near1 far1 * ( [ far2 near2 | * far3 near3 * . ");
    EXPECT_TRUE(callbacks.RemoveRenderCallback(8));
    // A number that has already been removed is reported as not found.
    EXPECT_FALSE(callbacks.RemoveRenderCallback(8));
    EXPECT_EQ(DrawFrame(), "far0 near0 * near1 far1 * [ far2 near2 | * far3 near3 * . ");
}

// Whatever was drawn before may leave its own place behind.
TEST_F(WorldDrawing, ShowsSpritesWhereTheyAre) {
    auto world = Load(R"(
sectors:
  - spriteBatches: [{sprites: [{position: [0, 0, 300], width: 50, height: 50}]}]
    nodes: [{keyword: camera}]
)");
    int brightness = 0;
    using enum CVRenderCallbacks::Place;
    // Moves the object matrix far to the side just before the sprites are drawn. They must set
    // their own or they would miss the pixel read below.
    world->m_xRenderCallbacks.AddRenderCallback(64, Before, [] {
        qdSetObjectMatrix(qmMatrixSetTranslation({999, 0, 0}));
    });
    world->m_xRenderCallbacks.AddRenderCallback(64, Behind, [&] { brightness = ReadFrame({32, 32, 1, 1})[0].r; });
    Run(1);
    EXPECT_GT(brightness, 100);

    ASSERT_TRUE(world->FindNode("SPR")) << "scripts reach a sector's sprites by this name";
    world->FindNode("SPR")->SetVisible(false);
    Run(1);
    EXPECT_LT(brightness, 100);
}

TEST_F(WorldDrawing, ShowsEachViewThroughItsCamera) {
    auto world = Load(R"(
sectors:
  - nodes:
      - {keyword: camera, name: North}
      - {keyword: camera, name: South, placement: {rotation: [0, 1, 0, 0]}}
      - {keyword: refpoint, class: Brush, name: n, placement: {position: [0, 0, 300]}}
      - {keyword: refpoint, class: Brush, name: s, placement: {position: [0, 0, -300]}}
)");
    EXPECT_EQ(DrawFrame(), "n0 n1 n2 n3 ");
    for (size_t view : {0, 2}) world->GetViewDisplayContext(view);
    CVDisplayContext& first = world->GetViewDisplayContext(0);
    first.SetClearColour({100, 0, 0, 127}, CVRampKind::Linear, 10);
    Run(5);
    // Five of ten steps bring red from 0 to 50. Had the shared context been updated twice a frame,
    // red would already be 100.
    EXPECT_NEAR(first.GetClearColour().r, 50, 1);  // it is the world's own too, and has its time once
    world->SetViewCamera(dynamic_cast<CVWorldNodeCamera*>(world->FindNode("South")), 0);
    world->SetViewCamera(dynamic_cast<CVWorldNodeCamera*>(world->FindNode("North")), 2);
    // Views are drawn one after the other in rising order, each with all its passes: view 0 looks
    // south, view 2 north.
    EXPECT_EQ(DrawFrame(), "s0 s1 s2 s3 n0 n1 n2 n3 ");
    // Mask 3 has the bits of views 0 and 1 only, so n drops out of view 2, and the south camera of
    // view 0 has it behind its back.
    world->FindNode("n")->m_iViewMask = 3;
    EXPECT_EQ(DrawFrame(), "s0 s1 s2 s3 ");
}

TEST_F(WorldDrawing, LightsFadeIn) {
    auto world = Load(R"(
lights: 2
sectors:
  - nodes:
      - {keyword: camera, name: C}
      - {keyword: dynamic_light, name: Near, kind: 2, placement: {position: [0, 0, 100]}}
      - {keyword: dynamic_light, name: Far, kind: 2, placement: {position: [0, 0, 500]}}
      - {keyword: dynamic_light, name: Farther, kind: 2, placement: {position: [0, 0, 900]}}
      - {keyword: dynamic_light, name: Off, kind: 1, enabled: no}
)");
    // The table holds two lights and moves their weights by 100 a selection, with 256 as full
    // weight.
    CVLightTable table(2, 100);
    auto select = [&] {
        table.SelectLights(*world, nullptr, 1);
        std::string weights;
        for (const CVLightTable::Entry& entry : table.GetEntries()) {
            weights += entry.m_xLight->GetName() + std::to_string(entry.m_iWeight) + " ";
        }
        return weights;
    };
    Run(1);  // the camera must have been looked through
    EXPECT_EQ(select(), "Near256 Far256 ");
    world->FindNode("Near")->SetEnabled(false);
    EXPECT_EQ(select(), "Near156 Far256 ");
    EXPECT_EQ(select(), "Near56 Far256 ");
    // Near had 56 left, less than one step, so it gives up its place and Farther begins to fade
    // in.
    EXPECT_EQ(select(), "Far256 Farther101 ");
    EXPECT_EQ(select(), "Far256 Farther201 ");
    table.SelectLights(*world, nullptr, 0);
    // The selection with 0 in between keeps Farther from going on to 256: it comes out at 201 once
    // more.
    EXPECT_EQ(select(), "Far256 Farther201 ");
    table.Reset();
    // After a reset nothing fades, and the chosen lights start at full weight.
    EXPECT_EQ(select(), "Far256 Farther256 ");
}

TEST_F(WorldDrawing, MixesTheColoursOfAGrid) {
    Pack("lanterns", {{Name("Lanterns"), qkResourceKind::LightMatrix, WriteLightMatrix({2, 1, {{20}, {120}}}, 1)}});
    m_pxEngine->m_xPackages.RequestByName("lanterns", 4, nullptr);
    auto world = Load("sectors: [{nodes: [{keyword: light_matrix, name: Lanterns, maximum: [100, 100, 100]}]}]");
    // Gives the requested package some frames to arrive before the colours are asked for.
    Run(10);
    const auto& lanterns = dynamic_cast<CVWorldNodeLightMatrix&>(*world->FindNode("Lanterns"));
    // Halfway between the two grid points red is (20 + 120) / 2 = 70.
    EXPECT_EQ(lanterns.GetColourAt({50, 5, 5}), (qColour{70, 0, 0, 127}));
    EXPECT_EQ(lanterns.GetColourAt({500, 5, 5}), std::nullopt);
    CVWorldNode* copy = world->FindNode("Lanterns")->Clone(*lanterns.GetSector(), nullptr);
    Run(10);
    EXPECT_EQ(dynamic_cast<CVWorldNodeLightMatrix&>(*copy).GetColourAt({50, 5, 5}), (qColour{70, 0, 0, 127}));
    // Beyond the grid GetColourAt has no answer, but SampleColour gives the colour of the nearest
    // edge, with false to say that the point lies outside.
    EXPECT_EQ(lanterns.SampleColour({500, 5, 5}), std::pair(qColour{120, 0, 0, 127}, false));
}

class Pane : public CVWorldNodeProp {
public:
    // Makes the size of the prop's own light table visible to the test.
    size_t CountLights() const { return m_xLights->GetEntries().size(); }
};

TEST_F(WorldDrawing, LightsWhatIsTranslucent) {
    m_pxEngine->m_xNodes.RegisterClass<Pane>("Pane");
    auto glass = std::make_unique<qaMeshBlock>();
    glass->m_axMaterials.resize(1);
    glass->m_axPrimitives = {{{}, 0, 3}};
    // The alpha pass is what makes this one triangle translucent.
    glass->m_axPrimitives[0].m_ePass = qaPassAlpha;
    glass->m_axVertices = {{0, 0, 0}, {9, 0, 0}, {0, 9, 0}};
    glass->m_aiIndices = {0, 1, 2};
    Walker walker;
    // The actor takes over the mesh, so this must come before the actor is written into the
    // package.
    walker.m_xActor.m_axNodes[0].m_pxMesh = std::move(glass);
    Pack("panes", {{Name("glass"), qkResourceKind::Actor, WriteActor(walker.m_xActor)}});
    m_pxEngine->m_xPackages.RequestByName("panes", 4, nullptr);
    // It is lit also where the template has no lights for the whole view.
    auto world = Load(R"(
sectors:
  - atmosphere: {ambientColour: [20, 40, 60], ownAmbientColour: yes}
    nodes:
      - {keyword: camera}
      - {keyword: dynamic_light, kind: 2}
      - {keyword: prop, class: Pane, name: Pane, ownLights: yes, meshes: [{name: glass}], placement: {position: [0, 0, 99]}}
)");
    Run(10);
    EXPECT_EQ(dynamic_cast<Pane&>(*world->FindNode("Pane")).CountLights(), 1);
    // The sector's ambient colour reaches the pipe doubled: 20, 40, 60 becomes 40, 80, 120.
    EXPECT_EQ(qdGetPipe().m_xState.m_xConstants.m_axAmbient[0], (Console::Colour{40, 80, 120, 255}));
}
