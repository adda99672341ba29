#include "psx/gpu/draw_env_packet.h"

#include "game/engine/game_state.h"
#include "game/engine/ordering_buffers.h"
#include "psx/gpu/link_bridge.h"
#include "renderer/draw_split.h"

#include <algorithm>

namespace {
constexpr u32 MainEntry = 4;

u32 place(i32 x, i32 y, int bits) { return (u32(x) & ((1u << bits) - 1)) | (u32(y) & ((1u << bits) - 1)) << bits; }
u32 windowPart(i32 value) { return u32(value >> 3) & 31; }
}  // namespace

u32 DrawEnv_TextureWindow(const DrawEnv& environment) {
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
    if (e.clearBackground) {
        *++word = 0x60000000 | u32(e.colour[0] | e.colour[1] << 8 | e.colour[2] << 16);
        *++word = u32(u16(clip[0] - e.offset[0])) | u32(u16(clip[1] - e.offset[1])) << 16;
        *++word = u32(std::clamp<i32>(clip[2], 0, 1023)) | u32(std::clamp<i32>(clip[3], 0, 511)) << 16;
    }
    *packet = u32(word - packet) << 24;
}

u32 GpuShim_AddPrim(u32* entry, u32* packet) {
    *packet = (*packet & ~OtEnd) | (*entry & OtEnd);
    return *entry = PsxBridge_TokenForHostPointer(packet);
}

void Gpu_AddDrawEnvPacket(u32* entry, const CameraView& view, DisplayBuffer& buffer, const VramRect* clip, bool clearBackground) {
    DrawEnv environment = buffer.draw;
    i16(&area)[4] = environment.clip;
    if (clip) {
        const i16 given[4] = {clip->x, clip->y, clip->width, clip->height};
        std::copy(given, given + 4, area);
        std::copy(given, given + 2, environment.offset);
    } else {
        const i16 corner[2] = {view.x, view.y};
        for (int axis = 0; axis < 2; ++axis) {
            area[axis] = i16(area[axis] + corner[axis]);
            environment.offset[axis] = i16(environment.offset[axis] + corner[axis]);
        }
        area[2] = view.width;
        area[3] = view.height;
    }
    environment.clearBackground = clearBackground;

    PrimArena& arena = buffer.primitives;
    u32* const packet = arena.cursor;
    if (!packet || packet + DrawEnvPacketWords > arena.end.get()) return;
    arena.cursor = packet + DrawEnvPacketWords;
    DrawEnv_FillPacket(packet, environment);
    GpuShim_AddPrim(entry, packet);
}

void Gpu_AddDrawEnvPackets(GameState& game) {
    for (int i = 0; i < game.playerCount; ++i)
        Gpu_AddDrawEnvPacket(game.viewOt[i] + OtEntriesPerView - 1, game.viewRecords[i], *game.drawBuffer, nullptr, false);
}

void Gpu_AddDrawEnvPacketMain(GameState& game) {
    Gpu_AddDrawEnvPacket(game.swapchainOt[game.buildIndex] + MainEntry, game.hudView, *game.drawBuffer, nullptr, false);
}
