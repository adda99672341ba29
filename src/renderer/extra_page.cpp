/*
 * Keeps one texture of video memory's size and copies blocks of 16-bit texels into it, each at the
 * place it would have in video memory. The first load that passes the checks creates the texture,
 * and later loads add to it under the same number. After ExtraPage_Destroy the next load starts
 * again from zeros.
 */
#include "renderer/extra_page.h"

#include "renderer/gl.h"
#include "renderer/gl_state.h"
#include "renderer/renderer.h"
#include "renderer/textures.h"
#include "renderer/vram.h"

#include <vector>

static u32 s_texture;

static void create() {
    // Zeros give the parts that no load has written a defined content; a null pointer would leave
    // them undefined.
    const std::vector<u16> empty(std::size_t(kVramWidth) * kVramHeight);
    gl.GenTextures(1, &s_texture);
    GlState_BindTexture(s_texture);
    // The two channels hold the two bytes of a texel. Filtering must stay at nearest, because a
    // mix of neighbours would blend each byte on its own and give a meaningless 16-bit value.
    gl.TexImage2D(GL_TEXTURE_2D, 0, GL_RG8, kVramWidth, kVramHeight, 0, GL_RG, GL_UNSIGNED_BYTE, empty.data());
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

u32 ExtraPage_Load(const VramRect& rect, const u16* texels) {
    const bool fits = rect.x >= 0 && rect.y >= 0 && !rect.empty() && rect.x + rect.width <= kVramWidth && rect.y + rect.height <= kVramHeight;
    if (!g_renderer.glReady || !fits) return 0;
    if (!s_texture) create();
    GlState_BindTexture(s_texture);
    // Rows are packed 16-bit texels: 3 texels take 6 bytes, but with an alignment of 4 OpenGL
    // would step 8 bytes to the next row. Afterwards OpenGL's default of 4 is put back for other
    // uploads.
    gl.PixelStorei(GL_UNPACK_ALIGNMENT, 2);
    gl.TexSubImage2D(GL_TEXTURE_2D, 0, rect.x, rect.y, rect.width, rect.height, GL_RG, GL_UNSIGNED_BYTE, texels);
    gl.PixelStorei(GL_UNPACK_ALIGNMENT, 4);
    return s_texture;
}

void ExtraPage_Destroy() {
    Texture_Delete(s_texture);
    s_texture = 0;
}
