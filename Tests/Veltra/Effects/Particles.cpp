/*
 * Runs particles, sparks and decals in small worlds and looks at where they end up. Confetti is a
 * particle system that opens up its particles and notes the blend state it is drawn with; worlds
 * name it as the class of their effects. Emitters are tested without a world, with a function in
 * place of the particle store. Decals are added by hand to systems with few vertices, so that they
 * soon run out of room.
 */
#include "Veltra/Effects/Particles.h"

#include "Quessa/Display/RenderState.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Effects/DecalSystem.h"

struct Confetti : CVWorldNodeParticleSystem {
    using CVWorldNodeParticleSystem::m_axParticles;
    void CustomDraw(const CVPortalView*) override { m_bBlended = qdGetRenderState(QRENDERSTATE_ALPHABLEND); }

    // Empty until CustomDraw has been called, which is not the same as false.
    std::optional<bool> m_bBlended;
};

struct Particles : WorldTest {
    // Has to come before Load, since the worlds below ask for this class by name.
    Particles() { m_pxEngine->m_xNodes.RegisterClass<Confetti>("Confetti"); }

    Ref<CVMode_World> m_pxWorld;
};

TEST_F(Particles, BounceOffTheGround) {
    m_pxWorld = Load(R"(
unitScale: 100
sectors:
  - nodes:
      - {keyword: simulation, name: Physics}
      - {keyword: simulation_object, body: {SimBodyPlane: {moving: no}}}
      - {keyword: effect, class: Confetti, name: Solid, endless: yes, placement: {position: [0, 100, 0]},
         entityClass: {DefaultParticleSystem: {collide: yes, speed: 0, speedRange: 0, life: 9}}}
      - {keyword: effect, class: Confetti, name: Airy, endless: yes, placement: {position: [0, 100, 0]},
         entityClass: {DefaultParticleSystem: {speed: 0, speedRange: 0, life: 9}}}
)");
    Run(60);
    auto lowest = [&](const char* name) {
        const auto& particles = dynamic_cast<Confetti&>(*m_pxWorld->FindNode(name)).m_axParticles;
        // There must be particles by now, as the least of an empty range is undefined. The long
        // life of 9 keeps them through the test.
        return std::ranges::min(particles, {}, [](const auto& p) { return p.m_xPosition.y; }).m_xPosition.y;
    };
    // Both fall from 100. The one that collides may sink in a little, the other has gone right
    // through the plane.
    EXPECT_GT(lowest("Solid"), -2);
    EXPECT_LT(lowest("Airy"), -200);
    m_pxWorld->FindNode("Physics")->Destroy();  // then they hang in the air
    Run(5);
}

TEST_F(Particles, AreDrawnByTheirClass) {
    m_pxWorld = Load(R"(
sectors:
  - nodes:
      - {keyword: camera}
      - {keyword: effect, class: Confetti, name: Confetti, endless: yes, placement: {position: [0, 30, 0]},
         entityClass: {DefaultParticleSystem: {customDraw: 1, bounce: 1, bounciness: 0.5, speed: 0, speedRange: 0}}}
)");
    auto& confetti = dynamic_cast<Confetti&>(*m_pxWorld->FindNode("Confetti"));
    int bounces = 0;
    // Called when the speed has already been turned round, so a bounce shows as one going up.
    // There is no simulation in this world, and bouncing needs none.
    confetti.m_fnBounced = [&](Confetti::Particle& particle) { bounces += particle.m_xVelocity.y > 0; };
    Run(30);
    EXPECT_GT(bounces, 0);
    EXPECT_TRUE(confetti.m_bBlended.has_value());
    // Switched on by hand, so that false below can only come from DrawUnblended.
    qdSetRenderState(QRENDERSTATE_ALPHABLEND, 1);
    confetti.DrawUnblended(nullptr);
    EXPECT_EQ(confetti.m_bBlended, false);
}

TEST_F(Particles, SparksComeAsSoonAsThereIsRoom) {
    struct {
        bool m_bSingly;
        int m_iEmitted;
    } cases[] = {{false, 2}, {true, 6}};
    for (const auto& c : cases) {
        CVEmitter emitter;
        CVEmitter::Settings settings(CECDefaultSparkEffect{});
        settings.m_fInterval = 0.1f;
        settings.m_iBurstSize = 2;
        settings.m_bSingly = c.m_bSingly;
        int room = 0, emitted = 0;
        // Says whether there was room and counts only then; with room at 0 every spark is refused.
        auto emit = [&](const qmVector&, const qmVector&) { return emitted < room && ++emitted; };
        emitter.Update(CVTransform(), settings, 0.25f, emit);  // three bursts find no room
        room = 100;
        // Singly, the 3 times 2 sparks still owed come at once, without more time. Otherwise the
        // refused bursts are lost, and it takes another 0.1 seconds for a burst of 2.
        emitter.Update(CVTransform(), settings, 0.0f, emit);
        if (!c.m_bSingly) emitter.Update(CVTransform(), settings, 0.1f, emit);
        EXPECT_EQ(emitted, c.m_iEmitted);
    }
}

TEST_F(Particles, BurstWhereTheEffectStarts) {
    m_pxWorld = Load(R"(
sectors:
  - nodes:
      - {keyword: effect, class: Confetti, name: Confetti, duration: 0.1, placement: {position: [0, 0, 0]},
         entityClass: {DefaultParticleSystem: {burstInterval: 1, burstSize: 30, life: 0.1, lifeRange: 0, speed: 10, speedRange: 0}}}
)");
    auto& confetti = dynamic_cast<Confetti&>(*m_pxWorld->FindNode("Confetti"));
    // Long enough for the effect to end and its particles to die, so that the count below is of
    // the new burst alone.
    Run(30);
    EXPECT_FALSE(confetti.Has(CVNodeEnabled));
    const qmVector elsewhere{5000, 0, 0};
    // Moved and started in one go after the updates, so the burst has to use the new place and not
    // the one from the last update.
    m_pxWorld->RunAfterUpdates([&] {
        confetti.m_pxLocalTransform->m_xPosition = elsewhere;
        confetti.Start();
    });
    Run(2);
    EXPECT_EQ(confetti.m_axParticles.size(), 30);
    for (const auto& particle : confetti.m_axParticles) EXPECT_LT(qmDistance(particle.m_xPosition, elsewhere), 100);
}

TEST_F(Particles, DecalsTakeTheirPlaces) {
    m_pxWorld = Load(R"(
sectors:
  - nodes:
      - {keyword: camera}
      - {keyword: decalsystem, name: Steps, vertices: 60, slotSize: 6}
      - {keyword: decalsystem, name: Few, vertices: 12, recycles: 0}
      - {keyword: refpoint, name: Cart}
)");
    auto& steps = dynamic_cast<CVWorldNodeDecalSystem&>(*m_pxWorld->FindNode("Steps"));
    EXPECT_EQ(steps.m_iPasses, 0);
    // 60 vertices in slots of 6 hold ten triangles. With lives from 20 to 30 the eleventh needs
    // the slot of the first.
    for (float life = 20; life < 31; ++life) ASSERT_TRUE(steps.AddTriangle({.m_fLife = life}));
    EXPECT_EQ(steps.GetCount(), 10u);  // the eleventh has replaced the one with the shortest life
    CVWorldNodeDecalSystem::Decal& step = *steps.AddTriangle({});
    // The size is the whole width, so corners lie 10 from the middle.
    steps.MoveTriangle(step, {0, 5, 0}, {0, 1, 0}, 20);
    const qdVertex& corner = step.m_axCorners[1];
    EXPECT_EQ(qmVector(corner.x, corner.y, corner.z), qmVector(-10, 5, -10));

    auto& few = dynamic_cast<CVWorldNodeDecalSystem&>(*m_pxWorld->FindNode("Few"));
    CVWorldNodeDecalSystem::Decal* mark = few.AddQuad({.m_xPosition = {1, 0, 0}});
    EXPECT_TRUE(few.AddQuad({.m_fLife = 0.05f}));
    // Two quads fill the 12 vertices, and with recycles at 0 a third is refused instead of taking
    // a place.
    EXPECT_FALSE(few.AddQuad({}));
    CVWorldNode& cart = *m_pxWorld->FindNode("Cart");
    // Attached before the cart moves, so the mark has to follow it by 70.
    few.AttachDecal(*mark, cart);
    cart.m_pxLocalTransform->m_xPosition = {0, 0, 70};
    Run(10);
    EXPECT_EQ(few.GetCount(), 1u);
    // Corners 0 and 3 lie across from each other, so their sum is twice the middle: 2 times 70.
    EXPECT_NEAR(mark->m_axCorners[0].z + mark->m_axCorners[3].z, 140, 0.1f);
    few.RemoveAttachedDecals(&cart);
    Run(1);
    EXPECT_EQ(few.m_iPasses, 0);
}

// Of any shape. One that may look past the camera by 60 degrees stays as it is.
TEST_F(Particles, DecalsTurnToTheCamera) {
    m_pxWorld = Load(R"(
sectors:
  - nodes:
      - {keyword: camera, placement: {position: [0, 100, 100]}}
      - {keyword: decalsystem, name: Marks, turnRate: 10}
)");
    auto& marks = dynamic_cast<CVWorldNodeDecalSystem&>(*m_pxWorld->FindNode("Marks"));
    const float side = std::sqrt(0.5f);
    // From the camera the mark is seen about 45 degrees off its normal. With -1 it turns all the
    // way, and its normal gets y = cos 45; 45 is within 60, so the other keeps y = 1.
    for (auto [angle, y] : {std::pair(-1.0f, side), {60, 1}}) {
        // A flat square of 10 by 10 with one corner at the origin. Its diagonal, sqrt(200), must
        // stay the same however it turns.
        std::vector<qdVertex> strip(4, {.ny = 1});
        strip[1].x = strip[3].x = 10;
        strip[2].z = strip[3].z = 10;
        auto* mark = marks.AddVertices(strip, 10);
        ASSERT_TRUE(mark);
        marks.MakeFacing(*mark, angle);
        Run(6);
        const qdVertex &a = mark->m_axCorners[0], &b = mark->m_axCorners[3];
        EXPECT_NEAR(a.ny, y, 0.05f);
        EXPECT_NEAR(qmDistance({a.x, a.y, a.z}, {b.x, b.y, b.z}), std::sqrt(200.0f), 0.01f);
        EXPECT_NEAR(a.y + b.y, 0, 0.01f) << "about its middle";
    }
}
