/*
 * Keeps the state that packet decoding changes, derives the shown rectangle and background from
 * it, and saves or restores it together with video memory. A saved chunk is a fixed header
 * followed directly by the contents of video memory. Writing and reading share the header type and
 * size constant, so a change to one needs the same change in the other.
 */
#include "psx/gpu/gpu_state.h"

#include "psx/gpu/draw_splits.h"
#include "renderer/console_asks.h"
#include "renderer/vram.h"

#include <algorithm>
#include <cstring>

GpuState g_gpuState;

VramRect Display_Area() {
    constexpr VramRect currentMode = {0, 0, 512, 240};
    const i16(&shown)[4] = g_gpuState.display.display;
    // Sizes are capped at those of video memory; an empty rectangle is replaced by 512 x 240 at
    // the origin.
    const VramRect rect = {shown[0], shown[1], std::min<i16>(shown[2], kVramWidth), std::min<i16>(shown[3], kVramHeight)};
    return rect.empty() ? currentMode : rect;
}

DisplayGround Display_Ground() {
    const DrawEnv& environment = g_gpuState.draw;
    return {environment.clearBackground != 0, environment.colour[0], environment.colour[1], environment.colour[2]};
}

struct VramStateHeader {
    u32 magic, version, size;
    DrawEnv draw;
    DispEnv display;
    u32 altMode, maskSet;
};
// The header is copied byte for byte, so its layout is the saved format. Offset 104 leaves 92
// bytes for `DrawEnv` behind the three leading words.
static_assert(sizeof(VramStateHeader) + kVramBytes == kVramStateBytes && offsetof(VramStateHeader, display) == 104);
constexpr u32 kVramStateMagic = 0x474B4556, kVramStateVersion = 1;  // "VEKG"

int VramState_Write(u8* chunk, u32 size) {
    if (!chunk || size < kVramStateBytes) return 0;
    const GpuState& gpu = g_gpuState;
    // Both flags are reduced to 0 or 1, the only values that `VramState_Read` accepts.
    const VramStateHeader header = {kVramStateMagic, kVramStateVersion, kVramStateBytes, gpu.draw, gpu.display, gpu.altMode != 0, gpu.maskSet != 0};
    std::memcpy(chunk, &header, sizeof header);
    return Vram_CopyOut(chunk + sizeof header, kVramBytes);
}

int VramState_Read(const u8* chunk, u32 size) {
    if (!chunk || size < kVramStateBytes) return 0;
    VramStateHeader header;
    std::memcpy(&header, chunk, sizeof header);
    if (header.magic != kVramStateMagic || header.version != kVramStateVersion || header.size != kVramStateBytes) return 0;
    // The last check comes before the first change, so a refused chunk leaves the state and video
    // memory as they were.
    if (header.altMode > 1 || header.maskSet > 1) return 0;
    Vram_CopyIn(chunk + sizeof header, kVramBytes);
    g_gpuState = {header.draw, header.display, static_cast<i32>(header.altMode), static_cast<u8>(header.maskSet)};
    Gpu_ResetBatch();
    return 1;
}
