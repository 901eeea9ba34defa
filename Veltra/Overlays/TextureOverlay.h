// Overlays that show a picture: as it is, as a sector of a circle, or as a panel whose corners keep their size.
#pragma once

#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Veltra/Overlays/Overlay.h"
#include "Veltra/Resources/TextureResource.h"

struct CVPictureRecord : CVOverlayRecord {
    std::string m_sTexture;
    ECSourceChoice m_iTextureSource = CVResourceSource::Any;
    int32_t m_aiColour[4] = {127, 127, 127, 127};
    ECBlendChoice m_iBlendMode = qdBlendAlpha;

    void Fields(CVFieldList& list) override {
        CVOverlayRecord::Fields(list);
        LIST(m_sTexture, m_iTextureSource, m_aiColour, m_iBlendMode);
    }
};

struct CVTextureOverlayRecord : CVPictureRecord {
    float m_fLeftU = 0, m_fRightU = 1, m_fTopV = 0, m_fBottomV = 1;

    void Fields(CVFieldList& list) override {
        CVPictureRecord::Fields(list);
        LIST(m_fLeftU, m_fRightU, m_fTopV, m_fBottomV);
    }
};

struct CVTextureBoxRecord : CVPictureRecord {
    CVTextureBoxRecord() { std::ranges::fill(m_aiColour, 128); }

    float m_fBorder = 5;             // on the screen
    float m_fBorderFraction = 0.5f;  // of the texture

    void Fields(CVFieldList& list) override {
        CVPictureRecord::Fields(list);
        LIST(m_fBorder, m_fBorderFraction);
    }
};

class CVWorldNodeTextureOverlay : public CVWorldNodeOverlay {
public:
    using Record = CVTextureOverlayRecord;

    void Load(CVNodeRecord& record) override;
    void Activate() override;
    void Deactivate() override;
    void CopyTo(CVWorldNode& target) const override;
    void Render() override;

    // Shows this texture in place of the template's.
    void SetTexture(const Ref<CVTextureResource>& texture);
    const Ref<CVTextureResource>& GetTexture() const { return m_pxTexture; }

    // Shows a texture that is no resource, such as a photograph. The caller keeps it as long as it is shown.
    void SetPlatformTexture(qdTexture* texture) { m_pxPlatformTexture = texture; }

    // The part of the texture that is shown. Beyond 1 it repeats.
    void SetTextureRect(float leftU, float rightU, float topV, float bottomV);
    // What of the texture is seen there on the overlay: parts of their sizes, from the left and from the top.
    std::pair<float, float> GetPointOnTexture(float x, float y) const {
        return {std::lerp(m_fLeftU, m_fRightU, x), std::lerp(m_fTopV, m_fBottomV, y)};
    }

    int m_iBlendMode = qdBlendOpaque;
    int m_iFrame = -1;  // frame of the texture that is shown; -1: the one for the overlay's time

protected:
    void LoadPicture(const CVPictureRecord& record, float fullColour);

    // States and texture of a drawing.
    void BeginPicture(int textureWrap);

private:
    Name m_xTextureName;
    CVResourceSource m_eTextureSource = CVResourceSource::None;
    Ref<CVTextureResource> m_pxTexture;
    qdTexture* m_pxPlatformTexture = nullptr;
    float m_fLeftU = 0, m_fRightU = 1, m_fTopV = 0, m_fBottomV = 1;
};

// Its angles stand in its entity class (CECPieChartOverlay).
class CVWorldNodePieChartOverlay : public CVWorldNodeTextureOverlay {
public:
    void Render() override;
};

class CVWorldNodeTextureBoxOverlay : public CVWorldNodeTextureOverlay {
public:
    using Record = CVTextureBoxRecord;

    void Load(CVNodeRecord& record) override;
    void CopyTo(CVWorldNode& target) const override;
    void Render() override;

    float m_fBorder = 5, m_fBorderFraction = 0.5f;
};
