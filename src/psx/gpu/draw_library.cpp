/*
 * Passes the game's packets to the parser, which fills the current batch, and makes small packets
 * of its own for fills and moves. Drawing starts a frame if none is pending. `DrawOTag` draws the
 * batch at once, but `Gpu_DrawPrim` leaves it waiting until `Gpu_DrawSync` or another flush.
 */
#include "psx/gpu/draw_library.h"

#include "core/dev_switches.h"
#include "core/perf.h"
#include "psx/gpu/draw_env_packet.h"
#include "psx/gpu/draw_splits.h"
#include "psx/gpu/frame_end.h"
#include "psx/gpu/gpu_state.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gpu/packet_words.h"
#include "psx/gpu/packets.h"
#include "psx/vblank.h"
#include "renderer/present.h"
#include "renderer/renderer.h"
#include "renderer/vram.h"

#include <algorithm>
#include <utility>

namespace {
constexpr u32 xy(u32 x, u32 y) { return x | y << 16; }

template <class... Words> void drawWords(Words... words) {
    // A list of one packet: its link is the end mark and its top byte is the word count.
    const u32 packet[] = {OtEnd | u32(sizeof...(words)) << 24, u32(words)...};
    Gpu_DrawPrim(packet);
}

void drawFill(u32 rgb, u32 corner, u32 size) { drawWords(0x02000000 | rgb, corner, size); }
void drawMove(u32 from, u32 to, u32 size) { drawWords(0x01000000, 0x80000000, from, to, size); }

void beginFrame() {
    // The reset below empties the batch, so it mustn't run again while a frame is pending, or
    // waiting primitives would be lost.
    if (Frame_IsPending() || !g_renderer.glReady) return;
    Frame_BeginOnce();
    Gpu_ResetBatch();
}
}  // namespace

void Gpu_ParsePacketChain(const u32* packet, int single) {
    if (packet && !Dev_NoPictures()) ParsePrimitivesLinkedList(packet, single);
}

void DrawOTag(const u32* packet) {
    const PerfSection section(PerfSlot::DrawOtag);
    // With the polygon inspector on, the same table is drawn again and again until the inspector
    // is turned off.
    do {
        beginFrame();
        Gpu_ParsePacketChain(packet, 0);
        DrawPendingSplits(0);
    } while (g_polygonInspector.on);
}

void Gpu_DrawPrim(const u32* packet) {
    beginFrame();
    Gpu_ParsePacketChain(packet, 1);
}

int Gpu_DrawSync() {
    VramTexture_FlushUploads();
    DrawPendingSplits(0);
    return 0;
}

void Gpu_ResetVram() {
    DrawEnv& environment = g_gpuState.draw;
    environment.texWindow[2] = environment.texWindow[3] = 0;
    const i16 everything[4] = {0, 0, kVramWidth, kVramHeight};
    std::copy(everything, everything + 4, environment.clip);
    environment.texturePage = 10;
    environment.dither = environment.drawToDisplay = 1;
    drawFill(0, xy(0, 0), xy(1023, 511));
    // The first fill covers rows 0 to 510, so row 511 needs its own.
    drawFill(0, xy(0, 511), xy(1023, 1));
}

void Gpu_EndFrame() {
    constexpr u32 PictureX = 512, PictureY = 268, HalfWidth = 256, Height = 216;
    // The buffers start at rows 0 and 296. Each gets columns 512 to 767 and then 768 to 1023 of
    // the source as its left and right half.
    for (const u32 top : {0u, 296u})
        for (const u32 left : {0u, HalfWidth}) {
            drawMove(xy(PictureX + left, PictureY), xy(left, top), xy(HalfWidth, Height));
            Gpu_DrawSync();
        }
    Fps_TickHeld();
}
