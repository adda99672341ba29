/*
 * Keeps two copies of video memory in step: the mirror in main memory and a texture on the GPU.
 * Changes to the mirror enter a queue of rectangles, which a flush copies to the texture. Drawings
 * into the texture mark tiles, and `Vram_InvalidateRect` reads marked tiles back before the mirror
 * is used. Code that touches the mirror must therefore invalidate before reading and queue after
 * writing.
 */
#include "renderer/vram.h"

#include "core/perf.h"
#include "core/window_view.h"
#include "renderer/draw.h"
#include "renderer/gl.h"
#include "renderer/gl_state.h"
#include "renderer/present.h"
#include <algorithm>
#include <bitset>
#include <cstring>

u16 g_vramMirror[kVramHeight][kVramWidth];

// `right` and `bottom` lie just outside the rectangle, so the width is `right - left`.
struct Rect {
    int left, top, right, bottom;
    bool empty() const { return left >= right || top >= bottom; }
    bool covers(const Rect& o) const { return left <= o.left && top <= o.top && right >= o.right && bottom >= o.bottom; }
};

constexpr int kQueueSize = 128;
static Rect uploadQueue[kQueueSize];  // parts of the mirror that have changed and must still be copied to the texture
static int queued;

constexpr int kTileSize = 8, kTileColumns = kVramWidth / kTileSize, kTileRows = kVramHeight / kTileSize;
static std::bitset<kTileColumns * kTileRows> gpuTiles;  // tiles where the renderer has drawn, so that the mirror is out of date

static u32 vramTexture, vramFramebuffer;

static Rect clipped(int x, int y, int width, int height) {
    return {std::max(x, 0), std::max(y, 0), std::min(x + width, kVramWidth), std::min(y + height, kVramHeight)};
}

void Vram_Create() {
    std::memset(g_vramMirror, 0, sizeof g_vramMirror);
    gl.GenTextures(1, &vramTexture);
    GlState_BindTexture(vramTexture);
    // Each pixel is stored as its two bytes, the low one in red and the high one in green.
    // Smoothing would mix bytes of different pixels, hence `GL_NEAREST`.
    gl.TexImage2D(GL_TEXTURE_2D, 0, GL_RG8, kVramWidth, kVramHeight, 0, GL_RG, GL_UNSIGNED_BYTE, nullptr);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    gl.GenFramebuffers(1, &vramFramebuffer);
    GlState_BindFramebuffer(vramFramebuffer, {0, 0, kVramWidth, kVramHeight});
    gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, vramTexture, 0);
    queued = 0;
    gpuTiles.reset();
    // The new texture has undefined contents, so the whole black mirror is queued. This must
    // follow the creation of the texture, because without one nothing is queued.
    Vram_QueueDirtyRect(0, 0, kVramWidth, kVramHeight);
}

void Vram_Destroy() {
    gl.DeleteFramebuffers(1, &vramFramebuffer);
    Texture_Delete(vramTexture);
    vramTexture = vramFramebuffer = 0;
    Vram_DropGpuTiles();
}

u32 Renderer_VramTexture() { return vramTexture; }
void VramTexture_BindTarget(const VramRect& rect) { GlState_BindFramebuffer(vramFramebuffer, {rect.x, rect.y, rect.width, rect.height}); }

// Merges only where the result covers no pixel outside the two rectangles. Columns 0 to 8 and 8 to
// 16 of the same rows become 0 to 16. Diagonal neighbours stay apart: their common box would also
// upload mirror pixels that may be older than the texture's.
static bool mergeInto(Rect& old, const Rect& added) {
    if (old.covers(added)) return true;
    const bool sameRows = old.top == added.top && old.bottom == added.bottom && added.left <= old.right && old.left <= added.right;
    const bool sameColumns = old.left == added.left && old.right == added.right && added.top <= old.bottom && old.top <= added.bottom;
    if (!added.covers(old) && !sameRows && !sameColumns) return false;
    old = {std::min(old.left, added.left), std::min(old.top, added.top), std::max(old.right, added.right), std::max(old.bottom, added.bottom)};
    return true;
}

void Vram_QueueDirtyRect(int x, int y, int width, int height) {
    const Rect added = clipped(x, y, width, height);
    if (added.empty() || !vramTexture) return;  // without a texture there is nothing to update
    for (int i = 0; i < queued; ++i)
        if (mergeInto(uploadQueue[i], added)) return;
    // The flush empties the queue, so the new entry then goes into slot 0.
    if (queued == kQueueSize) VramTexture_FlushUploads();
    uploadQueue[queued++] = added;
}

void VramTexture_FlushUploads() {
    if (!vramTexture) queued = 0;
    if (!queued) return;
    const PerfSection section(PerfSlot::RendererUpdateVram);
    GlState_BindTexture(vramTexture);
    // The rows of a part lie a whole mirror row apart. The setting must return to 0 afterwards,
    // since the uploads in textures.cpp have rows without gaps.
    gl.PixelStorei(GL_UNPACK_ROW_LENGTH, kVramWidth);
    for (int i = 0; i < queued; ++i) {
        const Rect& r = uploadQueue[i];
        gl.TexSubImage2D(GL_TEXTURE_2D, 0, r.left, r.top, r.right - r.left, r.bottom - r.top, GL_RG, GL_UNSIGNED_BYTE, &g_vramMirror[r.top][r.left]);
    }
    gl.PixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    queued = 0;
}

void Vram_FlushIfPending() {
    if (queued) VramTexture_FlushUploads();
}

// `rect` must not be empty. The -1 keeps the excluded edge out: pixels 8 to 16 touch just column
// 1.
template <class F> static void forEachTile(const Rect& rect, F&& visit) {
    for (int row = rect.top / kTileSize; row <= (rect.bottom - 1) / kTileSize; ++row)
        for (int column = rect.left / kTileSize; column <= (rect.right - 1) / kTileSize; ++column) visit(static_cast<std::size_t>(row * kTileColumns + column));
}

void Vram_MarkGpuWritten(int x, int y, int width, int height) {
    const Rect rect = clipped(x, y, width, height);
    if (!rect.empty()) forEachTile(rect, [](std::size_t tile) { gpuTiles.set(tile); });
}

// Forgets drawn tiles without reading them back, and pending uploads too, so whoever refills the
// mirror must queue it again.
void Vram_DropGpuTiles() {
    gpuTiles.reset();
    queued = 0;
}

void Vram_InvalidateRect(int x, int y, int width, int height) {
    const Rect rect = clipped(x, y, width, height);
    if (rect.empty() || gpuTiles.none()) return;
    bool drawn = false;
    forEachTile(rect, [&](std::size_t tile) { drawn |= gpuTiles[tile]; });
    if (!drawn) return;

    // Whole tiles are read back below. Mirror changes still in the queue must reach the texture
    // first, or the older pixels from there would overwrite them.
    VramTexture_FlushUploads();
    const PerfSection section(PerfSlot::FramebufferReadback);
    // Rounds outwards to whole tiles, because a tile's mark is cleared as a whole: columns 13 to
    // 21 become 8 to 24. Video memory's size is a multiple of 8, so this stays inside the mirror.
    const int left = rect.left / kTileSize * kTileSize, top = rect.top / kTileSize * kTileSize;
    const int right = (rect.right + kTileSize - 1) / kTileSize * kTileSize, bottom = (rect.bottom + kTileSize - 1) / kTileSize * kTileSize;
    // The video memory framebuffer stays bound afterwards, so a caller that is about to draw
    // elsewhere must bind its target again.
    VramTexture_BindTarget({0, 0, kVramWidth, kVramHeight});
    gl.PixelStorei(GL_PACK_ROW_LENGTH, kVramWidth);
    gl.PixelStorei(GL_PACK_ALIGNMENT, 2);
    gl.ReadPixels(left, top, right - left, bottom - top, GL_RG, GL_UNSIGNED_BYTE, &g_vramMirror[top][left]);
    gl.PixelStorei(GL_PACK_ROW_LENGTH, 0);
    gl.PixelStorei(GL_PACK_ALIGNMENT, 4);
    forEachTile(rect, [](std::size_t tile) { gpuTiles.reset(tile); });
}

void Vram_WriteRect(const u16* source, int fromX, int fromY, int width, int height, int toX, int toY) {
    if (width < 1 || height < 1) return;
    int stride = width;
    if (!source) {
        Vram_InvalidateRect(fromX, fromY, width, height);
        // Parts outside video memory can't be copied: cut source and target alike.
        const int cutLeft = std::max(-fromX, 0), cutTop = std::max(-fromY, 0);
        // With `fromX` = -3 and a width of 10, three columns are cut: the width becomes 7 and
        // `toX` moves right by 3.
        width = std::min(width, kVramWidth - fromX) - cutLeft;
        height = std::min(height, kVramHeight - fromY) - cutTop;
        if (width < 1 || height < 1) return;
        toX += cutLeft;
        toY += cutTop;
        source = &g_vramMirror[fromY + cutTop][fromX + cutLeft];
        stride = kVramWidth;
    }
    const Rect to = clipped(toX, toY, width, height);
    if (to.empty()) return;
    // Skips what was cut at the target's top and left: with `toX` = -2 each row starts at its
    // third pixel. `stride` still counts the uncut row of the source.
    source += static_cast<std::ptrdiff_t>(to.top - toY) * stride + (to.left - toX);
    const std::size_t rowBytes = static_cast<std::size_t>(to.right - to.left) * 2;
    const int rows = to.bottom - to.top;
    // Begins with the last row if the source lies before the target, so that overlapping rows aren't overwritten before they are read.
    const bool upwards = source < &g_vramMirror[to.top][to.left];
    for (int i = 0; i < rows; ++i) {
        const int row = upwards ? rows - 1 - i : i;
        // `memmove` because source and target can overlap within one row; the order of the rows
        // takes care of overlaps between rows.
        std::memmove(&g_vramMirror[to.top + row][to.left], source + static_cast<std::ptrdiff_t>(row) * stride, rowBytes);
    }
    Vram_QueueDirtyRect(to.left, to.top, to.right - to.left, rows);
}

// `pixels` must not be null, which `Vram_WriteRect` takes as a copy from the top left corner of
// video memory.
void Vram_LoadImage(const VramRect& rect, const u16* pixels) { Vram_WriteRect(pixels, 0, 0, rect.width, rect.height, rect.x, rect.y); }

// `out` has rows of `width` pixels, and places for pixels outside video memory keep their old
// contents. With `x` = -2, writing starts at the third place of each row.
void Vram_ReadRect(u16* out, int x, int y, int width, int height) {
    const Rect rect = clipped(x, y, width, height);
    if (rect.empty()) return;
    Vram_InvalidateRect(x, y, width, height);
    for (int row = rect.top; row < rect.bottom; ++row)
        std::memcpy(out + static_cast<std::ptrdiff_t>(row - y) * width + (rect.left - x), &g_vramMirror[row][rect.left],
                    static_cast<std::size_t>(rect.right - rect.left) * 2);
}

void Vram_FillRect(const VramRect& rect, u8 red, u8 green, u8 blue) {
    const Rect filled = clipped(rect.x, rect.y, rect.width, rect.height);
    if (filled.empty()) return;
    // Drops the low three bits of each channel and leaves the mask bit clear: 255, 128, 0 becomes
    // 31 | 16 << 5 = 0x021F.
    const u16 pixel = static_cast<u16>(red >> 3 | green >> 3 << 5 | blue >> 3 << 10);
    for (int row = filled.top; row < filled.bottom; ++row)
        std::fill(&g_vramMirror[row][filled.left], &g_vramMirror[row][filled.left] + (filled.right - filled.left), pixel);
    Vram_QueueDirtyRect(rect.x, rect.y, rect.width, rect.height);
    Scene_FillRect(rect, red, green, blue);
}

// A first word of 32 marks a list, in which each picture follows its length in bytes; any other
// file is taken as one picture. The place and size are four 16-bit numbers at byte 12 of the
// picture's header. `memcpy` reads them because they may lie at unaligned addresses.
void Vram_LoadImageFile(const u8* file, std::size_t size) {
    constexpr u32 kListMark = 32;
    constexpr std::size_t kImageHeader = 20;
    const auto word = [&](std::size_t at) {
        u32 value;
        std::memcpy(&value, file + at, 4);
        return value;
    };
    const auto load = [&](std::size_t at, std::size_t length) {
        i16 box[4];
        if (length < kImageHeader) return;
        std::memcpy(box, file + at + 12, sizeof box);
        if (box[2] < 1 || box[3] < 1) return;
        // If the data ends too early, only the complete rows are loaded.
        const int rows =
            static_cast<int>(std::min<std::size_t>(static_cast<std::size_t>(box[3]), (length - kImageHeader) / 2 / static_cast<std::size_t>(box[2])));
        // For a picture 16 pixels wide with 100 bytes after the header, 100 / 2 / 16 gives 3 rows.
        // With 0 rows `Vram_WriteRect` returns at once.
        Vram_WriteRect(reinterpret_cast<const u16*>(file + at + kImageHeader), 0, 0, box[2], rows, box[0], box[1]);
    };
    if (size < 4) return;
    if (word(0) != kListMark) return load(0, size);
    for (std::size_t at = 4; size - at >= 4;) {
        // Lengths are rounded down to a multiple of 4, so 23 counts as 20, and 0 to 3 end the
        // list.
        const std::size_t length = word(at) & ~3u;
        at += 4;
        if (!length) return;
        load(at, std::min(length, size - at));
        // Stops when the picture reaches the end of the file. `at` therefore never passes `size`,
        // and the unsigned `size - at` can't wrap round.
        if (length >= size - at) return;
        at += length;
    }
}
