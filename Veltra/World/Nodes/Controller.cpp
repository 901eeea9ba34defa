/*
 * Turns the channels, bindings and sticks of a record into a controller that the world makes and
 * owns. Load() creates it and Unresolve() gives it back, so the node's pointer is valid only
 * between the two. The functions at the end let other nodes reach the controller or a channel
 * through a node reference, and give null where there is none.
 */
#include "Veltra/World/Nodes/Controller.h"

#include "Veltra/Core/Controller.h"
#include "Veltra/World/WorldMode.h"

void CVControllerRecord::Fields(CVFieldList& list) {
    CVNodeRecord::Fields(list);
    LIST(m_iPort, m_axChannels, m_axSticks);
    for (const Stick& stick : m_axSticks) {
        for (int32_t channel : {stick.m_iXChannel, stick.m_iYChannel}) {
            // Channel 0 passes even if there are no channels, because two zeros stand for no
            // stick. A negative number becomes huge in the cast and is rejected.
            if (channel != 0 && size_t(channel) >= m_axChannels.size())
                return list.Reject("a stick without that channel");
        }
    }
}

// Templates bind the keys of a pad, and nothing else that has a code.
static bool IsKey(int32_t code) {
    // That is 223 to 242, from "dpad left" to "start" in the record's list.
    return code >= 0xdf && code <= 0xf2;
}

static bool IsUsable(const CVControllerRecord::Binding& binding) {
    if (binding.m_iFlag & 1) return false;
    // A negative input may stand alone. Where both are given, both must be keys.
    if (binding.m_iInput == 0) return IsKey(binding.m_iNegativeInput);
    return IsKey(binding.m_iInput) && (binding.m_iNegativeInput == 0 || IsKey(binding.m_iNegativeInput));
}

void CVWorldNodeController::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    Create();
}

void CVWorldNodeController::Create() {
    const CVControllerRecord& own = GetRecord<Record>();
    std::vector<CVControllerChannelDesc> channels;
    std::vector<CVControllerBinding> bindings;
    for (const CVControllerRecord::Channel& channel : own.m_axChannels) {
        for (const CVControllerRecord::Binding& binding : channel.m_axBindings) {
            if (!IsUsable(binding)) continue;
            // The channel is added after its bindings, so the present size is the index it will
            // get.
            bindings.push_back({int(channels.size()), qiInputCode(uint32_t(binding.m_iInput)),
                                qiInputCode(uint32_t(binding.m_iNegativeInput)),
                                uint32_t(binding.m_iPercent & 0xffff)});
        }
        // The name is a pointer into the record's string, which is why the loop goes by reference:
        // a copied channel would be gone before AddController() reads it.
        CVControllerChannelDesc description{channel.m_sName.c_str(), 0, channel.m_iRange};
        if (channel.m_iRepeats != 0) {
            // From seconds to milliseconds: 0.25 becomes 250.
            description.m_iRepeatDelay = int(channel.m_fRepeatDelay * 1000);
            description.m_iRepeatRate = int(channel.m_fRepeatInterval * 1000);
        }
        channels.push_back(description);
    }
    m_pxController = &GetWorld().AddController(own.m_iPort, channels, bindings);

    for (size_t i = 0; i < m_pxController->m_axSticks.size(); ++i) {
        const CVControllerRecord::Stick& stick = own.m_axSticks[i];
        if (stick.m_iXChannel == 0 && stick.m_iYChannel == 0) continue;
        // Damping is turned round: 0.25 is passed on as 0.75.
        m_pxController->SetStick(i, stick.m_iXChannel, stick.m_iYChannel, 1 - stick.m_fDamping);
    }
}

void CVWorldNodeController::Unresolve() {
    // The pointer is cleared before the removal, so a second call does nothing.
    if (m_pxController) GetWorld().RemoveController(*std::exchange(m_pxController, nullptr));
}

const CVController* CVFindController(const ECNodeRef& node) {
    const auto* pad = node.As<CVWorldNodeController>();
    return pad ? pad->GetController() : nullptr;
}

const qiChannel* CVFindChannel(const ECNodeRef& node, int32_t channel) {
    const CVController* controller = CVFindController(node);
    if (!controller || channel < 0 || size_t(channel) >= controller->GetChannelCount()) return nullptr;
    return &controller->GetChannel(size_t(channel));
}
