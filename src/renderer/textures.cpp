/*
 * Creates, updates and deletes RGBA textures, and owns two fixed ones: a white texel and a table
 * that turns 16-bit pixels into colours. The other functions work on unit 0, so `Textures_Create`
 * must leave that unit active. A handle of 0 stands for no texture, and updating or deleting it
 * does nothing.
 */
#include "renderer/textures.h"

#include "renderer/gl.h"
#include "renderer/gl_state.h"

static u32 whiteTexture, lookupTexture;

static u32 create(int width, int height, GLint filter, const void* pixels) {
    u32 texture = 0;
    gl.GenTextures(1, &texture);
    GlState_BindTexture(texture);
    gl.TexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    // There is just one mipmap level. OpenGL's default minifying filter expects more, and the
    // texture would count as incomplete without this line.
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return texture;
}

u32 Texture_CreateRgba(int width, int height) { return width < 1 || height < 1 ? 0 : create(width, height, GL_NEAREST, nullptr); }

u32 Texture_CreateLinearRgba(int width, int height, const void* pixels) { return width < 1 || height < 1 ? 0 : create(width, height, GL_LINEAR, pixels); }

void Texture_UpdateRgba(u32 texture, int width, int height, const void* pixels) {
    if (!texture || !pixels || width < 1 || height < 1) return;
    GlState_BindTexture(texture);
    gl.TexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

void Texture_Delete(u32 texture) {
    if (!texture) return;
    gl.DeleteTextures(1, &texture);
    // OpenGL may hand out the deleted name again, so an old binding under this name must not be
    // taken for the new texture's.
    GlState_TextureDeleted(texture);
}

u32 Renderer_WhiteTexture() { return whiteTexture; }

// Colours of the console's 16-bit pixels: the texel at (low byte, high byte) belongs to the pixel with these two bytes.
static void ColourLut_Build(u8 (&table)[256][256][4]) {
    for (u32 high = 0; high < 256; ++high)
        for (u32 low = 0; low < 256; ++low) {
            const u32 pixel = low | high << 8;
            u8* texel = table[high][low];
            // Bytes 0xFF and 0x03 make pixel 0x03FF: red and green are 31, which becomes 248, and
            // blue is 0.
            for (int channel = 0; channel < 3; ++channel) texel[channel] = static_cast<u8>((pixel >> (5 * channel) & 31) << 3);
            texel[3] = pixel & 0x8000 ? 128 : 0;
        }
}

void Textures_Create() {
    static const u8 white[4] = {255, 255, 255, 255};
    whiteTexture = create(1, 1, GL_NEAREST, white);
    static u8 table[256][256][4];
    ColourLut_Build(table);
    // The table stays on texture unit 1; other textures use unit 0.
    gl.ActiveTexture(GL_TEXTURE1);
    // Nothing is deleted here. Bindings belong to a texture unit, so the one made on unit 0
    // doesn't hold for unit 1; the second call does the same for the way back.
    GlState_TextureDeleted(whiteTexture);
    lookupTexture = create(256, 256, GL_NEAREST, table);
    gl.ActiveTexture(GL_TEXTURE0);
    GlState_TextureDeleted(lookupTexture);
}

void Textures_Destroy() {
    Texture_Delete(whiteTexture);
    Texture_Delete(lookupTexture);
    whiteTexture = lookupTexture = 0;
}
