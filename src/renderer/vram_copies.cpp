// Copies the whole video memory into saved states and back, and into files for developers.
#include "core/files.h"
#include "renderer/draw.h"
#include "renderer/vram.h"
#include <cstdio>
#include <cstring>
#include <string>

// Runs before each read of `g_vramMirror` here and covers the whole video memory; a new reader of
// the mirror needs it too.
static void readBackAll() { Vram_InvalidateRect(0, 0, kVramWidth, kVramHeight); }

static void restoreMirror(const void* pixels) {
    Area_Drop();
    Vram_DropGpuTiles();
    std::memcpy(g_vramMirror, pixels, kVramBytes);
    // Comes after the copy, so that the area is queued with the restored pixels in the mirror and
    // not the old ones.
    Vram_QueueDirtyRect(0, 0, kVramWidth, kVramHeight);
}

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

int Vram_DumpRaw(const char* folder, int frame) {
    // Frame 42 gives "/vram000042.bin", and even the widest int fits in the 32 bytes.
    char name[32];
    std::snprintf(name, sizeof name, "/vram%06d.bin", frame);
    readBackAll();
    return File_WriteWhole(std::string(folder) + name, {reinterpret_cast<const u8*>(g_vramMirror), kVramBytes}) == FileError::None;
}
