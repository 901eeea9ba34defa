// A world as it stands in its file: a header, and behind it the sections "world", "sector" (one for each) and
// "globalclasses", in any number and mixture, up to the word "end".
#pragma once

#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/World/NodeRecord.h"
#include "Veltra/World/SectorSettings.h"

struct CVNodeClass;

struct CVTemplateHeader {
    static constexpr int32_t Version = 112, World = 2;

    int32_t m_iVersion = Version;
    std::string m_sTool;  // the tool that wrote the template
    int32_t m_iKind = World, m_iHeapSize = 0;

    void Fields(CVFieldList& list) { LIST(m_iVersion, m_sTool, m_iKind, m_iHeapSize); }
};

// ---- "world"

struct CVRenderCallbackRecord {
    int32_t m_iPriority = 0;
    int32_t m_iBehind = 0;  // the nodes of its priority
    CVActionList m_xActions;

    void Fields(CVFieldList& list) { LIST(m_iPriority, m_iBehind, m_xActions); }
};

struct CVWorldRecord {
    bool m_bPackageArenas = false, m_bOwnHeap = false;
    bool m_bStreams = false;            // its sectors have packages of their own
    bool m_bLocalisedPackages = false;  // one in each language

    // The packages of the global sector and of the others. Modes 2 to 4 let them take places in a slot group: 2 and 4
    // make that group, and 3 names it here.
    int32_t m_iGlobalPackageMode = 0, m_iSectorPackageMode = 0;
    std::string m_sGlobalPackage, m_sSectorPackage;
    int32_t m_iSectorSlots = 0, m_iGlobalSlotSize = 0, m_iSectorSlotSize = 0;  // kilobytes

    int32_t m_aiSpriteCounts[3] = {};
    float m_fUnitScale = 1;  // of the physics
    int32_t m_aiVertexCounts[2] = {};
    int32_t m_iLights = 0;  // that shine on a view at a time
    std::vector<CVRenderCallbackRecord> m_axRenderCallbacks;
    qmVector m_axCorners[2];
    int32_t m_iSectorCount = 0;

    void Fields(CVFieldList& list) {
        LIST(m_bPackageArenas, m_bOwnHeap, m_bStreams, m_bLocalisedPackages, m_iGlobalPackageMode, m_iSectorPackageMode,
             m_sGlobalPackage, m_sSectorPackage, m_iSectorSlots, m_iGlobalSlotSize, m_iSectorSlotSize, m_aiSpriteCounts,
             m_fUnitScale, m_aiVertexCounts, m_iLights, m_axRenderCallbacks, m_axCorners, m_iSectorCount);
    }
};

// ---- "sector"

struct CVNodeTemplate {
    std::string m_sKeyword, m_sName;
    ECClassRef m_xEntityClass;
    std::string m_sClass;  // takes the place of the keyword's, as may the one that the entity class names
    Ref<CVNodeRecord> m_pxRecord;
    std::optional<std::vector<CVNodeTemplate>> m_axChildren;

    ClassName GetClassName() const;
    const CVNodeClass* FindClass() const;  // null: there is no such keyword or class
    void Fields(CVFieldList& list);
};

struct CVSpriteRecord {
    qmVector m_xPosition;
    float m_fWidth = 1, m_fHeight = 1, m_fRotation = 0;
    uint8_t m_bFlipU = 0, m_bFlipV = 0;
    qColour m_xColour = qWhite;
    float m_fDepthOffset = 0;
    uint32_t m_iHash = 0;

    void Fields(CVFieldList& list) {
        LIST(m_xPosition, m_fWidth, m_fHeight, m_fRotation, m_bFlipU, m_bFlipV, m_xColour, m_fDepthOffset, m_iHash);
    }
};

struct CVSpriteBatchRecord {
    int32_t m_iSpriteCount = 0;
    Name m_iTexture;
    ECSourceChoice m_iTextureSource = CVResourceSource::Any;
    ECBlendChoice m_iBlendMode;
    std::vector<CVSpriteRecord> m_axSprites;

    void Fields(CVFieldList& list) {
        LIST(m_iSpriteCount, m_iTexture);
        if (m_iTexture != 0) LIST(m_iTextureSource);
        LIST(m_iBlendMode);
        list.Items("m_axSprites", m_axSprites, m_iSpriteCount);
    }
};

struct CVSectorRecord : CVSectorSettings {
    std::string m_sName = "World";  // the one of this name is the global sector
    ECClassRef m_xEntityClass;
    std::string m_sClass;
    int32_t m_iPackageArena = 0;
    bool m_bOwnSlotGroup = false;
    qmVector m_xBoundsMinimum, m_xBoundsMaximum;
    std::vector<CVSpriteBatchRecord> m_axSpriteBatches;
    std::optional<std::vector<CVNodeTemplate>> m_axNodes;

    void Fields(CVFieldList& list);
};
