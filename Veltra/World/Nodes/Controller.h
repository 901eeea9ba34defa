// A controller that a template describes: others find the node by its name and read its channels.
#pragma once

#include "Veltra/World/Node.h"

class CVController;
struct qiChannel;

struct CVControllerRecord : CVNodeRecord {
    // qiKey
    using Input = ECChoice<
        "none, dpad left = 223, dpad right, dpad up, dpad down, stick x, stick y, cstick x, cstick y, analogue A, "
        "analogue B, A, B, analogue L, analogue R, L, R, X, Y, Z, start">;
    struct Binding {
        Input m_iInput, m_iNegativeInput;
        int32_t m_iPercent = 0, m_iFlag = 0;
        void Fields(CVFieldList& list) { LIST(m_iInput, m_iNegativeInput, m_iPercent, m_iFlag); }
    };
    struct Channel {
        std::string m_sName;
        int32_t m_iRepeats = 0;
        float m_fRepeatDelay = 0, m_fRepeatInterval = 0;  // seconds
        int32_t m_iRange = 0;
        std::vector<Binding> m_axBindings;
        void Fields(CVFieldList& list) {
            LIST(m_sName, m_iRepeats, m_fRepeatDelay, m_fRepeatInterval, m_iRange, m_axBindings);
        }
    };
    struct Stick {
        int32_t m_iXChannel = 0, m_iYChannel = 0;  // both 0: it has none
        float m_fDamping = 0;
        void Fields(CVFieldList& list) { LIST(m_iXChannel, m_iYChannel, m_fDamping); }
    };
    int32_t m_iPort = -1;
    std::vector<Channel> m_axChannels;
    Stick m_axSticks[2];

    void Fields(CVFieldList& list) override;
};

class CVWorldNodeController : public CVWorldNode {
public:
    using Record = CVControllerRecord;

    CVWorldNodeController() : CVWorldNode(CVNodeType::Controller) {}

    void Load(CVNodeRecord& record) override;
    void Unresolve() override;

    CVController* GetController() const { return m_pxController; }

private:
    void Create();

    CVController* m_pxController = nullptr;  // its world owns it
};

// The controller that a node describes, and one of its channels; null when there is none.
const CVController* CVFindController(const ECNodeRef& node);
const qiChannel* CVFindChannel(const ECNodeRef& node, int32_t channel);
