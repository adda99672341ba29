// Video memory as a whole: copies, dumps for developers, and the colour test for textures of custom tracks.
#include "core/files.h"
#include "renderer/draw.h"
#include "renderer/vram.h"
#include <cstdio>
#include <cstring>
#include <string>

static void readBackAll() { Vram_InvalidateRect(0, 0, kVramWidth, kVramHeight); }

static void restoreMirror(const void* pixels) {
    Area_Drop();
    Vram_DropGpuTiles();
    std::memcpy(g_vramMirror, pixels, kVramBytes);
    Vram_QueueDirtyRect(0, 0, kVramWidth, kVramHeight);
}

int Vram_Size() { return kVramBytes; }

int Vram_CopyOut(void* buffer, int size) {
    if (!buffer || size < kVramBytes) return 0;
    readBackAll();
    std::memcpy(buffer, g_vramMirror, kVramBytes);
    return 1;
}

int Vram_CopyIn(const void* buffer, int size) {
    if (!buffer || size < kVramBytes) return 0;
    restoreMirror(buffer);
    return 1;
}

static int writeFile(const char* path, Bytes header) {
    readBackAll();
    std::FILE* file = std::fopen(path, "wb");
    if (!file) return 0;
    bool whole = header.empty() || std::fwrite(header.data(), 1, header.size(), file) == header.size();
    const bool bottomFirst = !header.empty();
    for (int row = 0; row < kVramHeight; ++row)
        whole &= std::fwrite(g_vramMirror[bottomFirst ? kVramHeight - 1 - row : row], 2, kVramWidth, file) == kVramWidth;
    return (std::fclose(file) == 0) & whole;
}

int Vram_DumpRaw(const char* folder, int frame) {
    char name[32];
    std::snprintf(name, sizeof name, "/vram%06d.bin", frame);
    return writeFile((std::string(folder) + name).c_str(), {});
}

int Vram_DumpTga(const char* path, int width, int height) {
    const u8 trueColour = 2, bits = 16;
    const u8 header[18] = {0,
                           0,
                           trueColour,
                           0,
                           0,
                           0,
                           0,
                           0,
                           0,
                           0,
                           0,
                           0,
                           static_cast<u8>(width),
                           static_cast<u8>(width >> 8),
                           static_cast<u8>(height),
                           static_cast<u8>(height >> 8),
                           bits,
                           0};
    return writeFile(path, header);
}

static bool isColoured(u16 pixel) {
    const int red = pixel & 31, green = pixel >> 5 & 31, blue = pixel >> 10 & 31;
    return red != green || green != blue;
}

// The 16-bit pixel behind a texel; `depth` is 0, 1 or 2 for 4, 8 and 16 bits.
static u16 texelOf(int pageX, int pageY, int u, int v, int depth, const u16* palette) {
    const u16 word = g_vramMirror[pageY + v][pageX + (u >> (2 - depth))];
    if (depth == 2) return word;
    return depth == 1 ? palette[word >> (u & 1) * 8 & 255] : palette[word >> (u & 3) * 4 & 15];
}

int Vram_TextureLooksGrey(const TexturedPrim& prim, int* coloured, int* total) {
    int u0 = 255, v0 = 255, u1 = 0, v1 = 0;
    for (const u8(&corner)[2] : prim.uv) {
        u0 = corner[0] < u0 ? corner[0] : u0;
        v0 = corner[1] < v0 ? corner[1] : v0;
        u1 = corner[0] > u1 ? corner[0] : u1;
        v1 = corner[1] > v1 ? corner[1] : v1;
    }
    if (coloured) *coloured = 0;
    if (total) *total = 0;
    const int depth = prim.page >> 7 & 3, pageX = (prim.page & 15) * 64, pageY = (prim.page >> 4 & 1) * 256;
    const int paletteX = (prim.palette & 63) * 16, paletteY = prim.palette >> 6 & 511, colours = depth == 0 ? 16 : 256;
    const int width = u1 - u0 + 1, height = v1 - v0 + 1;
    if (depth == 3 || width >= 256 || height >= 256 || pageX + (u1 >> (2 - depth)) >= kVramWidth) return 1;
    if (depth < 2 && paletteX + colours > kVramWidth) return 1;

    Vram_InvalidateRect(pageX + (u0 >> (2 - depth)), pageY + v0, (u1 >> (2 - depth)) - (u0 >> (2 - depth)) + 1, height);
    if (depth < 2) Vram_InvalidateRect(paletteX, paletteY, colours, 1);
    int count = 0;
    for (int v = v0; v <= v1; ++v)
        for (int u = u0; u <= u1; ++u) count += isColoured(texelOf(pageX, pageY, u, v, depth, &g_vramMirror[paletteY][paletteX]));
    if (coloured) *coloured = count;
    if (total) *total = width * height;
    return count * 10 <= width * height;
}
