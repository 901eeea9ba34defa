// Overlays that show text: what the game gives them, or an entry of a string table, which follows the player's
// language.
#pragma once

#include <functional>

#include "Quessa/Display/VertexBuffer.h"
#include "Veltra/Overlays/Overlay.h"
#include "Veltra/Overlays/TextLayout.h"
#include "Veltra/Resources/GenericResource.h"
#include "Veltra/Resources/StringTableResource.h"

struct CVStringOverlayRecord : CVOverlayRecord {
    int32_t m_aiColour[4] = {128, 128, 128, 128};
    ECBlendChoice m_iBlendMode;
    ECChoice<"left, centre, right"> m_iAlignX;
    ECChoice<"top, centre, bottom"> m_iAlignY;
    bool m_bWrap = false, m_bFixedLength = false, m_bShadow = false;
    float m_fLineSpacing = 0;
    int32_t m_iMaximumLength = 0;  // of no use: a text has the room that it needs
    float m_fShadowOffset = 2, m_fScale = 1;
    std::string m_sFont;
    ECSourceChoice m_iFontSource = CVResourceSource::Any;
    std::string m_sTable = "stringtable";
    ECSourceChoice m_iTableSource = CVResourceSource::Any;
    std::string m_sKey;
    qColour m_xShadowColour{0, 0, 0, 127};

    void Fields(CVFieldList& list) override {
        CVOverlayRecord::Fields(list);
        LIST(m_aiColour, m_iBlendMode, m_iAlignX, m_iAlignY, m_bWrap, m_bFixedLength, m_bShadow, m_fLineSpacing,
             m_iMaximumLength, m_fShadowOffset, m_fScale, m_sFont, m_iFontSource, m_sTable, m_iTableSource, m_sKey,
             m_xShadowColour);
    }
};

class CVWorldNodeStringOverlay : public CVWorldNodeOverlay {
public:
    using Record = CVStringOverlayRecord;
    using Font = CVGenericResource<qdFont>;

    void Load(CVNodeRecord& record) override;
    void Activate() override;
    void Deactivate() override;
    void CopyTo(CVWorldNode& target) const override;
    void Render() override;

    // ---- What it shows

    void SetText(std::u16string_view text);
    void SetInteger(int value);
    void SetFloat(float value, int decimals);

    // Shows the table's text of this key, or the one that stands "following" places behind it. A key of 0 shows
    // nothing.
    void SetStringId(Name key, uint32_t following = 0);
    void SetStringTable(const Ref<CVStringTableResource>& table, Name key, uint32_t following = 0);

    // When set, answers in each frame the text to show. "entry" is the table's text, or null.
    std::function<std::u16string(const std::u16string* entry)> m_fnText;

    const std::u16string& GetText() const { return m_sText; }
    const CVTextLayout& GetLayout() const { return m_xLayout; }  // as it was drawn last

    int m_iBlendMode = 0;
    bool m_bShadow = false;
    float m_fShadowOffset = 0;  // to the right and downwards
    qColour m_xShadowColour;    // its alpha is the text's

protected:
    // May move and fade the letters, of four corners each, before they are drawn.
    virtual void LayoutText(std::span<qdVertex2D> /*vertices*/) const {}

    const CVTextBox& GetBox() const { return m_xBox; }

private:
    void Show(std::u16string_view text);
    bool UpdateText();
    void UpdateLayout(const qdFont& font);
    void MakeVertices(const qdFont& font, qdVertexBuffer<qdVertex2D>& vertices) const;
    void MakeShadows(std::span<qdVertex2D> vertices) const;
    void Draw(const qdFont& font) const;

    Name m_xFontName, m_xTableName;
    CVResourceSource m_eFontSource = CVResourceSource::None, m_eTableSource = CVResourceSource::None;
    Ref<Font> m_pxFont;
    Ref<CVStringTableResource> m_pxTable;
    Name m_xKey;                // of the text in the table; none: the game has given the text itself
    uint32_t m_iFollowing = 0;  // how many places behind that key the text stands

    std::u16string m_sText;
    CVTextBox m_xBox;
    CVTextLayout m_xLayout;
    bool m_bChanged = true;                        // the text or its box has changed since the layout was made
    uint32_t m_iFontStamp = 0, m_iTableStamp = 0;  // of what it was made from
};

// Bends its text around a circle and turns it (CECCircularStringOverlay).
class CVWorldNodeCircularStringOverlay : public CVWorldNodeStringOverlay {
    void LayoutText(std::span<qdVertex2D> vertices) const override;
};

// Lets its text run through its rectangle (CECScrollingStringOverlay).
class CVWorldNodeScrollingStringOverlay : public CVWorldNodeStringOverlay {
    void LayoutText(std::span<qdVertex2D> vertices) const override;
};
