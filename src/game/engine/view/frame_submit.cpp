/*
 * Puts drawing-area packets into the ordering tables, passes the finished chain to the GPU and
 * waits for blanks. Packets take their words from the arena of the frame's buffer by moving its
 * cursor, and are then linked into a table entry. Such packets must therefore be added before
 * Gpu_DrawGameFrame walks the tables.
 */
#include "game/engine/view/frame_submit.h"

#include "core/perf.h"
#include "game/asks/traps.h"
#include "game/engine/game_globals.h"
#include "game/engine/ordering_buffers.h"
#include "psx/gpu/draw_env_packet.h"
#include "psx/gpu/draw_library.h"
#include "psx/gpu/gpu_state.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gpu/packet_words.h"
#include "psx/gpu/packets.h"
#include "psx/vblank.h"
#include "renderer/draw_split.h"
#include "renderer/vram.h"

#include <algorithm>

static constexpr u32 MainEntry = 4;

void Gpu_AddDrawEnvPacket(u32* entry, const CameraView& view, DisplayBuffer& buffer, const VramRect* clip, bool clearBackground) {
    // A copy, so that the buffer's own area stays whole for the next view.
    DrawEnv environment = buffer.draw;
    i16(&area)[4] = environment.clip;
    if (clip) {
        const i16 given[4] = {clip->x, clip->y, clip->width, clip->height};
        std::copy(given, given + 4, area);
        std::copy(given, given + 2, environment.offset);
    } else {
        // Area and offset move together, so a view's coordinates start at its own corner. In a
        // buffer area that begins at (0, 216), a view at (259, 110) begins at (259, 326).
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
    // Without room the packet is left out, and neither the arena nor the table changes. The test
    // is against `end`, not `limit`, so these packets may use the margin.
    if (!packet || packet + DrawEnvPacketWords > arena.end.get()) return;
    arena.cursor = packet + DrawEnvPacketWords;
    DrawEnv_FillPacket(packet, environment);
    GpuShim_AddPrim(entry, packet);
}

// For the wireframe trap: afterwards only the edges of triangles are drawn, or whole triangles if `isOn` is false.
static void addOutlinesPacket(u32* entry, DisplayBuffer& buffer, bool isOn) {
    constexpr u32 Words = 2, Command = 0xB3000000;
    PrimArena& arena = buffer.primitives;
    u32* const packet = arena.cursor;
    if (!packet || packet + Words > arena.end.get()) return;
    arena.cursor = packet + Words;
    // The upper byte is the number of words after this one; the lower 24 bits are for the link to
    // the next packet.
    packet[0] = 1 << 24;
    packet[1] = Command | u32(isOn);
    GpuShim_AddPrim(entry, packet);
}

void Gpu_AddDrawEnvPackets(GameState& game) {
    // Drawing starts at a table's last entry, so the area is set before the view's other packets
    // are drawn.
    for (int i = 0; i < game.playerCount; ++i)
        Gpu_AddDrawEnvPacket(game.viewOt[i] + OtEntriesPerView - 1, game.viewRecords[i], *game.drawBuffer, nullptr, false);
    // Edge drawing stays on until the packet from Gpu_AddDrawEnvPacketMain turns it off, so a
    // frame needs both calls.
    if (ApTrap_Runs(ids::Trap::Wireframe)) addOutlinesPacket(game.viewOt[0] + OtEntriesPerView - 1, *game.drawBuffer, true);
}

void Gpu_AddDrawEnvPacketMain(GameState& game) {
    Gpu_AddDrawEnvPacket(game.swapchainOt[game.buildIndex] + MainEntry, game.hudView, *game.drawBuffer, nullptr, false);
    if (ApTrap_Runs(ids::Trap::Wireframe)) addOutlinesPacket(game.swapchainOt[game.buildIndex] + MainEntry, *game.drawBuffer, false);
}

void Gpu_DrawGameFrame(GameState& game) {
    const PerfSection section(PerfSlot::RenderSubmit);
    const int index = game.drawBuffer == &game.displayBuffers[1];
    g_gpuState.draw = game.displayBuffers[index].draw;
    Packet_EnvironmentWord(DrawEnv_TextureWindow(g_gpuState.draw));  // the game stores the texture window in points, but the GPU needs a mask
    // the `display` of each buffer is the area of the other buffer, so the new picture itself is shown
    g_gpuState.display = game.displayBuffers[!index].display;
    // The walk runs from the last entry to the first. The player count must be the one for which
    // the tables were laid out, or it starts at a wrong entry.
    DrawOTag(game.swapchainOt[index] + Ot_EntryCount(game.playerCount) - 1);
}

void Gpu_ClearScreen(u8 red, u8 green, u8 blue) {
    constexpr u32 Fill = 0x02000000;
    for (const DisplayBuffer& buffer : Game().displayBuffers) {
        Gpu_DrawSync();
        VSync_Wait(0);
        const i16(&clip)[4] = buffer.draw.clip;
        // Packs two coordinates into a word, the first in the lower half: (0, 216) becomes
        // 0x00D80000.
        const auto pair = [&](int first) { return u32(u16(clip[first])) | u32(u16(clip[first + 1])) << 16; };
        // One packet that ends its own list, with three words after the tag: command and colour,
        // corner, size.
        const u32 fill[] = {OtEnd | 3u << 24, Fill | u32(red | green << 8 | blue << 16), pair(0), pair(2)};
        Gpu_DrawPrim(fill);
    }
}

// Waits for at least one blank, even if `blanks` is 0. The loop doesn't lower the countdown
// itself, so it must fall elsewhere as blanks pass.
void Gpu_WaitFrameDrawn(i32 blanks) {
    Globals().vsyncCountdown = blanks;
    do {
        Gpu_DrawSync();
        VSync_Wait(0);
    } while (Globals().vsyncCountdown > 0);
}
