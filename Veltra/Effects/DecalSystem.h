// Small pictures that stick to surfaces: footprints, splashes, marks. Code puts them there; a template says how many
// there may be and what they look like.
#pragma once

#include <limits>
#include <list>

#include "Quessa/Display/Primitive.h"
#include "Veltra/Resources/TextureResource.h"
#include "Veltra/World/NodeAdvanced.h"

struct CVDecalSystemRecord : CVAdvancedNodeRecord {
    int32_t m_iVertices = 600, m_iDecals = 100, m_iAttached = 100;
    Name m_iTexture;
    ECSourceChoice m_iSource = CVResourceSource::Any;
    int32_t m_iSlotSize = 6, m_iReserved = 5;  // vertices that each decal takes at least
    float m_fDepthBias = 0;

    // How many decals can turn to the camera, and how often in a second each is turned.
    int32_t m_iFacing = 100, m_iTurnRate = 60;

    // A decal may look past the camera by so many degrees, but not while the camera is nearer than the distance.
    float m_fAngle = 0, m_fDistance = 0;
    int32_t m_iRecycles = 1;  // when all places are taken, a new decal replaces the one with the shortest life

    void Fields(CVFieldList& list) override {
        CVAdvancedNodeRecord::Fields(list);
        LIST(m_iVertices, m_iDecals, m_iAttached, m_iTexture, m_iSource, m_iSlotSize, m_iReserved, m_fDepthBias,
             m_iFacing, m_iTurnRate, m_fAngle, m_fDistance, m_iRecycles);
    }
};

class CVWorldNodeDecalSystem : public CVWorldNodeAdvanced {
public:
    using Record = CVDecalSystemRecord;

    static constexpr float ForEver = std::numeric_limits<float>::max();
    struct Picture {
        qmVector m_xPosition, m_xNormal{0, 1, 0};
        float m_fSize = 50;
        float m_fLife = ForEver;  // seconds
        qColour m_xColour = qWhite;
        float m_fLeftU = 0, m_fTopV = 0, m_fRightU = 1, m_fBottomV = 1;
    };
    struct Decal {
        Picture m_xPicture;
        std::vector<qdVertex> m_axCorners;  // a strip
        int m_iVertices = 0;                // that this decal takes of the system's
        enum class Follows { Nothing, Node, Camera } m_eFollows = Follows::Nothing;
        ECNodeRef m_xNode;                // that the decal sticks to
        std::vector<qmVector> m_axLocal;  // corners and normal, seen from that node, or from the decal's own middle
        qmVector m_xMiddle;
        float m_fAngle = 0, m_fDistance = 0;  // as in the template
    };

    CVWorldNodeDecalSystem();

    void Activate() override;
    void Deactivate() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    // Null when there is no room. The last one adds a strip of any shape, which takes at least so many vertices.
    Decal* AddQuad(const Picture& picture);
    Decal* AddTriangle(const Picture& picture);
    Decal* AddVertices(std::vector<qdVertex> strip, float life, int least = 0);

    // Puts a decal of that shape elsewhere.
    static void MoveQuad(Decal& decal, const qmVector& position, const qmVector& normal, float size);
    static void MoveTriangle(Decal& decal, const qmVector& position, const qmVector& normal, float size);

    // From now on the decal sticks to the node, or turns towards the camera. An angle or distance below 0 means the
    // template's. Nothing happens when as many decals as the template allows do so already.
    void AttachDecal(Decal& decal, CVWorldNode& node);
    void MakeFacing(Decal& decal, float angle = -1, float distance = -1);
    void RemoveAttachedDecals(const CVWorldNode* node);  // null: those of all nodes

    size_t GetCount() const { return m_axDecals.size(); }

private:
    bool MakeRoom(int vertices);
    bool FreeOldest();  // false: all are to stay
    Decal* Insert(Decal decal);
    bool MayFollow(Decal::Follows what, int most) const;
    void Changed();

    std::list<Decal> m_axDecals;  // a list, since callers keep pointers to its items
    Ref<CVTextureResource> m_pxTexture;
};
