/*
 * Moves a face by laying looped poses over whatever the body does, one layer for the feeling or
 * the blink and another for the mouth. Update runs the blink timers, while SetExpression and Speak
 * change what is shown. Show takes the old layer away and starts the new one without weight, and
 * Weigh then gives weight to joints of the head, so the rest of the body keeps its own movement.
 */
#include "Game/Characters/FacialExpression.h"

#include <array>

#include "Quessa/Kernel/Random.h"

namespace {

constexpr std::array<Name, 8> EmotionPoses{"seg_static_emotion_sad",         "seg_static_emotion_happy",
                                           "seg_static_emotion_surprised",   "seg_static_emotion_fear",
                                           "seg_static_emotion_disgust",     "seg_static_emotion_anger",
                                           "seg_static_emotion_questioning", "seg_static_emotion_embarassed"};
constexpr std::array<Name, 6> MouthPoses{"seg_static_phenome_m", "seg_static_phenome_u", "seg_static_phenome_o",
                                         "seg_static_phenome_a", "seg_static_phenome_e", "seg_static_phenome_f"};
constexpr Name BlinkPose = "seg_static_blink";

// A feeling, or a blink in its place, moves all of them, and speech the mouth. A figure may lack some.
constexpr std::array<Name, 3> Eyelids{"j_head_eyelid", "j_head_eyelid_l", "j_head_eyelid_r"};
constexpr std::array<Name, 3> Brows{"j_head_brow", "j_head_eyebrow_l", "j_head_eyebrow_r"};
constexpr std::array<Name, 3> Mouth{"j_head_mouth_lower", "j_head_mouth_cheeks", "j_head_mouth_jaw"};
constexpr float SpeakingWeight = 0.6f;

// Layers of lower priority lie over the others.
enum { OverExpression = -2, OverBody = -1 };

constexpr float BlinkTime = 0.1f;  // seconds

float ChooseNextBlink() {
    // A part of 0.5 gives 10 seconds until the next blink.
    return 5 + 10 * qkRandomPart();
}

}  // namespace

CFacialExpression::CFacialExpression(CVNodeActorResource& actor) : m_xActor(actor), m_fNextBlink(ChooseNextBlink()) {}

void CFacialExpression::Update(float seconds) {
    if (m_fBlinkLeft > 0) {
        m_fBlinkLeft -= seconds;
        // The time has run out by now, so ShowExpression picks the feeling again.
        if (m_fBlinkLeft <= 0) ShowExpression();
    } else if (m_bBlinks && (m_fNextBlink -= seconds) <= 0) {
        m_fNextBlink = ChooseNextBlink();
        // This has to be set first, since ShowExpression chooses the blink by it.
        m_fBlinkLeft = BlinkTime;
        ShowExpression();
    }
}

void CFacialExpression::SetExpression(int emotion) {
    // Neutral passes this test; Unchanged and numbers outside the list leave the face as it is.
    if (emotion < 0 || emotion >= Unchanged || std::exchange(m_iEmotion, emotion) == emotion) return;
    // During a blink the feeling is just kept, and Update shows it when the eyes open.
    if (m_fBlinkLeft <= 0) ShowExpression();
}

void CFacialExpression::ShowExpression() {
    // Neutral is 8, one past the last pose, so it must not be looked up; its empty name leaves no
    // layer.
    const Name feeling = m_iEmotion == Neutral ? Name() : EmotionPoses[size_t(m_iEmotion)];
    m_pxExpression = Show(m_pxExpression, m_fBlinkLeft > 0 ? BlinkPose : feeling, OverBody);
    for (std::span<const Name> joints : {std::span(Eyelids), std::span(Brows), std::span(Mouth)})
        Weigh(m_pxExpression, joints, 1);
}

void CFacialExpression::Speak(int mouth) {
    // Any other number closes the mouth, which keeps the index below within 0 to 5.
    if (mouth < 0 || mouth > Silent) mouth = Silent;
    if (mouth == m_iMouth) return;
    m_iMouth = mouth;
    m_pxMouth = Show(m_pxMouth, mouth == Silent ? Name() : MouthPoses[size_t(mouth)], OverExpression);
    Weigh(m_pxMouth, Mouth, SpeakingWeight);
}

// Another pose in place of the one before.
qaMotionLayer* CFacialExpression::Show(qaMotionLayer* before, Name pose, int priority) {
    if (before) qaRemoveMotionLayer(*m_xActor.GetInstance(), *before);
    if (!pose) return nullptr;
    qaMotionLayer* layer = m_xActor.PlayLayerAnimation(nullptr, pose, {.m_iFlags = qaLayerOverlay, .m_iLoops = -1});
    if (!layer) return nullptr;
    qaSetMotionLayerPriority(*layer, priority);
    qaSetLayerBoneWeight(*layer, m_xActor.GetInstance()->m_axNodes.front(), 0);
    return layer;
}

void CFacialExpression::Weigh(qaMotionLayer* layer, std::span<const Name> joints, float weight) const {
    for (Name joint : joints) {
        // Without a layer nothing is weighed, so callers may pass on what Show returned.
        const qaNodeInstance* node = layer ? m_xActor.FindBone(joint) : nullptr;
        if (node) qaSetLayerBoneWeight(*layer, *node, weight);
    }
}
