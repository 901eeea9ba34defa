// The picture that is designed: a poster, or the print of a T-shirt.
#pragma once

#include <any>

#include "Game/Editors/PosterImage.h"
#include "Game/Editors/PosterRecords.h"
#include "Veltra/Overlays/TextureOverlay.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CPosterGenerator : public CVWorldNodeRefPoint {
public:
    void Join() override;

    void SetStyle(int style);  // the cut of the shirt, which is shown
    void SetGround(const qColour& colour);
    int GetStyle() const { return m_iStyle; }
    const qColour& GetGround() const { return m_xGround; }
    bool IsForShirts() const { return GetEntityClass<CECPosterGenerator>()->m_pxStyle.Get(); }
    bool IsEmpty() const;  // nothing was laid on it or painted, and its ground is as it was
    void Clear();          // all but its ground
    // What a rubber prints. Null: it uncovers what is below, but not the last poster.
    const qColour* GetRubber() const {
        return m_xFirstBase.m_pxPicture && m_xImage.m_axLayers[0] == m_xFirstBase ? &m_xGround : nullptr;
    }

    void ShowStyle(CVWorldNodeTextureOverlay& overlay, int style) const;

    // ---- Each change can be taken back

    // What a hand carries that lies in a layer only while it is over the picture stands there as it was before.
    void Remember(int carried, const CPosterLayer& before);
    bool TakeBack();  // false: there is nothing
    bool HasChanged() const { return m_axSteps.size() > 1; }

    // ---- Whoever comes back finds it as she left it, with all its layers. A shirt that is done begins anew.

    void PutAside() const;
    void Forget() const;

    // As it is now. It is laid out only after a change.
    qdTexture& GetPreview();

    CPosterImage m_xImage;
    int m_iLast = -1;   // layer of the sticker that was laid down last
    int m_iPrints = 0;  // so often the print layer has changed

    // Only the last sticker is seen, over what covers everything. False: there is none.
    bool ShowAlone(bool alone);
    bool IsAlone() const { return m_bAlone; }

private:
    struct State {
        std::array<CPosterLayer, CPosterImage::LayerCount> m_axLayers;
        qColour m_xGround;
        int m_iHidden = -1, m_iChosen = -1, m_iPrints = 0;
        bool operator==(const State&) const = default;
    };

    qColour m_xGround{255, 255, 255, 255}, m_xFirstGround = m_xGround;
    CPosterLayer m_xFirstBase;  // after a load a poster begins with the last one, which is flat
    int m_iStyle = 0;
    Ref<CVTextureResource> m_pxOwnStyle;  // for those without a picture
    bool m_bAlone = false;
    std::unique_ptr<qdTexture> m_pxPreview;
    State m_xShown;

    struct Step {
        std::array<CPosterLayer, CPosterImage::LayerCount> m_axLayers;
        qColour m_xGround;
        int m_iStyle = 0, m_iPrints = 0;
        std::vector<uint8_t> m_aiPaper;  // texels of the print layer
    };
    struct Left {
        Step m_xStep;
        std::array<uint32_t, CPosterImage::LayerCount> m_aiPictures{};  // by their names: they are loaded anew
    };
    std::any* FindLeft() const;
    void TakeUp();
    void GoTo(const Step& step);

    std::vector<Step> m_axSteps;  // the last one is as it is now
};

// Shows what its generator makes.
class CPosterOverlay : public CVWorldNodeTextureOverlay {
public:
    void Render() override;
};
