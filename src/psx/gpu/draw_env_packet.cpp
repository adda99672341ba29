/*
 * Turns a `DrawEnv` into GPU command words and links packets into an ordering table. The packet's
 * head is written last, because its top byte holds the number of words that follow.
 */
#include "psx/gpu/draw_env_packet.h"

#include "psx/gpu/environments.h"
#include "psx/gpu/link_bridge.h"
#include "renderer/draw_split.h"

#include <algorithm>

namespace {
u32 place(i32 x, i32 y, int bits) { return (u32(x) & ((1u << bits) - 1)) | (u32(y) & ((1u << bits) - 1)) << bits; }
u32 windowPart(i32 value) { return u32(value >> 3) & 31; }
}  // namespace

u32 DrawEnv_TextureWindow(const DrawEnv& environment) {
    // The size becomes a mask in steps of 8: a width of 64 gives (256 - 64) / 8 = 24. A width of 0
    // gives 32, which is cut to 0 and so means no repeat.
    const i16(&window)[4] = environment.texWindow;
    return 0xE2000000 | windowPart(256 - window[2]) | windowPart(256 - window[3]) << 5 | windowPart(window[0]) << 10 | windowPart(window[1]) << 15;
}

void DrawEnv_FillPacket(u32* packet, const DrawEnv& e) {
    const i16(&clip)[4] = e.clip;
    u32* word = packet;
    *++word = 0xE3000000 | place(clip[0], clip[1], 10);
    *++word = 0xE4000000 | place(clip[0] + clip[2] - 1, clip[1] + clip[3] - 1, 10);
    *++word = 0xE5000000 | place(e.offset[0], e.offset[1], 11);
    *++word = 0xE1000000 | (e.texturePage & 0x1FF) | u32(e.dither != 0) << 9 | u32(e.drawToDisplay != 0) << 10;
    *++word = DrawEnv_TextureWindow(e);
    *++word = 0xE6000000;
    // The GPU adds the draw offset to this rectangle, so the offset is subtracted from its corner
    // first.
    if (e.clearBackground) {
        *++word = 0x60000000 | u32(e.colour[0] | e.colour[1] << 8 | e.colour[2] << 16);
        *++word = u32(u16(clip[0] - e.offset[0])) | u32(u16(clip[1] - e.offset[1])) << 16;
        *++word = u32(std::clamp<i32>(clip[2], 0, 1023)) | u32(std::clamp<i32>(clip[3], 0, 511)) << 16;
    }
    *packet = u32(word - packet) << 24;
}

// The packet takes over the entry's old link and keeps its word count; the entry then points to
// the packet.
u32 GpuShim_AddPrim(u32* entry, u32* packet) {
    *packet = (*packet & ~OtEnd) | (*entry & OtEnd);
    return *entry = PsxBridge_TokenForHostPointer(packet);
}
