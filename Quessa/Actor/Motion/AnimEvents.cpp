/*
 * Hands the events on an animation's frames either to the client's callbacks or to the kernel.
 * qaSetCallbacks fills one static record that loading, unloading and firing share, so it must run
 * before actors load if the client is to read its own events. qaDispatchLayerEvents goes through
 * the instance's nodes, so events come in the order of nodes and not of frames.
 */
#include "Quessa/Actor/Motion/AnimEvents.h"

#include <array>
#include <cstdio>

#include "Quessa/Actor/Motion/Sampling.h"
#include "Quessa/Kernel/Events.h"

static struct {
    qaEventLoadCallback m_pfnLoad;
    qaEventUnloadCallback m_pfnUnload;
    qaEventFireCallback m_pfnFire;
} s_xClient;

void qaSetCallbacks(qaEventLoadCallback load, qaEventUnloadCallback unload, qaEventFireCallback fire) {
    s_xClient = {load, unload, fire};
}

void qaLoadEvent(qaActorData& actor, qaActorNode& node, qaAnimEvent& event) {
    if (event.m_bClient && s_xClient.m_pfnLoad) s_xClient.m_pfnLoad(actor, node, event);
}

void qaUnloadEvent(qaActorData& actor, qaActorNode& node, qaAnimEvent& event) {
    if (event.m_bClient && s_xClient.m_pfnUnload) s_xClient.m_pfnUnload(actor, node, event);
}

static void FireEvent(qaActorInstance& instance, qaNodeInstance& node, const qaAnimEvent& event) {
    if (event.m_bClient) {
        if (s_xClient.m_pfnFire) s_xClient.m_pfnFire(instance, node, event);
        // The client's events never reach the kernel, with or without a callback.
        return;
    }
    // Room for two numbers of 8 hex digits, each with a space, and the closing zero: 9 + 9 + 1.
    std::array<char, 19> names;
    std::snprintf(names.data(), names.size(), "%08x %08x ", instance.m_pxActor->m_iNameHash, node.m_pxNode->m_iId);
    qkGenerateEvent(event.m_sName, names.data() + event.m_sText);
}

void qaDispatchLayerEvents(qaActorInstance& instance, const qaActorData& animation, int first, int last) {
    for (qaNodeInstance& node : instance.m_axNodes) {
        const qaActorNode* animated = qaFindAnimationNode(animation, node);
        if (!animated) continue;
        for (const qaAnimEvent& event : animated->m_axEvents) {
            if (event.m_iFrame >= first && event.m_iFrame <= last) FireEvent(instance, node, event);
        }
    }
}
