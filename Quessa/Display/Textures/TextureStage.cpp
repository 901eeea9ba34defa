/*
 * Binds textures to the stages of the pipe and keeps what each stage needs to make their
 * coordinates; the state lies in the pipe's own stage array. A bound texture changes only through
 * qdUploadTexture, which drops the stage's palette and tells the old texture, while qdSetTexture
 * first asks the new texture's callback. The stage number is used as an index as it comes, so
 * callers keep it from 0 to qdStageCount - 1.
 */
#include "Quessa/Display/Textures/TextureStage.h"

#include <utility>

#include "Quessa/Display/Pipe.h"
#include "Quessa/Display/RenderState.h"

static qdStage& GetStage(int stage) {
    return qdGetPipe().m_axStages[size_t(stage)];
}

static void qdUploadTexture(int stage, qdTexture* texture) {
    // The new texture is in place before the old one's callback runs, so that callback already
    // finds it with qdGetTexture.
    qdTexture* before = std::exchange(GetStage(stage).m_pxTexture, texture);
    if (before == texture) return;
    GetStage(stage).m_aiPalette.clear();
    if (before && before->m_fnUnbind) before->m_fnUnbind(*before, stage);
}

bool qdSetTexture(int stage, qdTexture* texture) {
    if (!GetStage(stage).m_bEnabled) return false;
    // The callback may take itself off the texture while it runs.
    auto bind = texture ? texture->m_fnBind : nullptr;
    // A callback that returns false leaves the stage as it was, and the result is still true.
    if (!bind || bind(*texture, stage)) qdUploadTexture(stage, texture);
    return true;
}

qdTexture* qdGetTexture(int stage) {
    return GetStage(stage).m_pxTexture;
}

static void BindAnew(qdTexture& texture) {
    for (int stage = 0; stage < qdStageCount; ++stage) {
        if (qdGetTexture(stage) != &texture || !GetStage(stage).m_bEnabled) continue;
        // Taken off first, since qdUploadTexture does nothing for a texture that is already there.
        qdUploadTexture(stage, nullptr);
        qdSetTexture(stage, &texture);
    }
}

void qdSetTextureCallback(qdTexture& texture, qdTextureEvent event, qdTextureCallback callback) {
    if (event == qdTextureEvent::Unbind) {
        BindAnew(texture);  // the old one still hears of the end
        texture.m_fnUnbind = std::move(callback);
    } else {
        // Set before the textures are bound anew, so that the new callback hears of it.
        texture.m_fnBind = std::move(callback);
        BindAnew(texture);
    }
}

void qdForgetTexture(qdTexture& texture) {
    for (int stage = 0; stage < qdStageCount; ++stage) {
        // Not through qdSetTexture, which refuses stages that are switched off.
        if (qdGetTexture(stage) == &texture) qdUploadTexture(stage, nullptr);
    }
}

bool qdSetStagePalette(int stage, std::span<const uint16_t> palette, std::optional<qdTextureFormat> format) {
    const qdTexture* texture = qdGetTexture(stage);
    if (!texture || palette.size_bytes() < size_t(qdGetPaletteSize(texture->m_eFormat))) return false;
    GetStage(stage).m_aiPalette.assign(palette.begin(), palette.end());
    GetStage(stage).m_ePaletteFormat = format.value_or(texture->m_eFormat);
    return true;
}

void qdSetDisplayValue(int stage, bool repeatS, bool repeatT) {
    if (stage == 0) {
        // S is bit 0 and T bit 1: T alone gives 2, both give 3.
        qdSetRenderState(QRENDERSTATE_TEXTUREWRAP, repeatS | repeatT << 1);
        return;
    }
    GetStage(stage).m_bRepeatS = repeatS;
    GetStage(stage).m_bRepeatT = repeatT;
}

bool qdSetTexCoordGen(int stage, qdTexCoordGen generation) {
    int number = int(generation);
    if (number < 0 || number > 9 || number == 8) return false;
    GetStage(stage).m_eGeneration = generation;
    return true;
}

void qdSetTextureMatrix(int stage, const qmMatrix& matrix, const qmMatrix* post) {
    GetStage(stage).m_xMatrix = qdMakePipeMatrix(matrix);
    // Without a post matrix the stage keeps the one it had.
    if (post) GetStage(stage).m_xPostMatrix = qdMakePipeMatrix(*post);
}
