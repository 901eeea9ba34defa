// The picture that is designed: a poster, or the print of a T-shirt.
#pragma once

#include "Game/Editors/PosterImage.h"
#include "Game/Editors/PosterRecords.h"
#include "Veltra/Overlays/TextureOverlay.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CPosterGenerator : public CVWorldNodeRefPoint {
public:
    void Resolve() override;

    void SetStyle(int style);  // the cut of the shirt, which is shown
    void SetBackgroundColour(const qColour& colour);
    int GetStyle() const { return m_iStyle; }
    const qColour& GetBackgroundColour() const { return m_xGround; }

    // Its own picture is for a cut without one.
    void SetStylePreview(CVWorldNodeTextureOverlay& overlay, int style, const Ref<CVTextureResource>& own) const;

    // As it is now. It is laid out only after a change.
    qdTexture& GetPreview();

    CPosterImage m_xImage;
    int m_iSelected = 0;   // the layer that was taken last
    bool m_bAlone = true;  // only that one is seen, over what covers everything
    int m_iPrints = 0;     // so often the print layer has changed

private:
    struct State {
        std::array<CPosterLayer, CPosterImage::LayerCount> m_axLayers;
        qColour m_xGround;
        int m_iHidden = -1, m_iChosen = -1, m_iPrints = 0;
        bool operator==(const State&) const = default;
    };

    qColour m_xGround{255, 255, 255, 255};
    int m_iStyle = 0;
    Ref<CVTextureResource> m_pxOwnStyle;
    std::unique_ptr<qdTexture> m_pxPreview;
    State m_xShown;
};

// Buttons change its picture. Like every overlay it has its own again when its sector comes back.
using CChangeableImage = CVWorldNodeTextureOverlay;

// Shows what its generator makes.
class CPosterOverlay : public CVWorldNodeTextureOverlay {
public:
    void Render() override;
};
