/*
 * Freezes the picture behind the pause menu. PauseBackdrop_Capture copies the screen into texture
 * memory and hides the instances, and Game_DrawPauseBackdrop then draws that copy in each frame.
 * PauseBackdrop_RestoreState requests the end, which the next draw carries out by putting back the
 * textures and instances; PauseBackdrop_Drop does it at once. The shared state `pauseBackdrop`
 * connects these steps.
 */
#include "game/draw/pause_backdrop.h"

#include "core/ids/game_mode.h"
#include "core/ids/object.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/view/frame_submit.h"
#include "psx/gpu/draw_env_packet.h"
#include "psx/gpu/draw_library.h"
#include "renderer/vram.h"

using namespace ids;

namespace {
constexpr int BlockX = 512, BlockWidth = 64, BlockHeight = 256;  // must match pause_picture.cpp
// The grid covers 4 * 128 = 512 by 14 * 16 = 224 pixels. A texture page is 256 texels wide, so it
// holds two cells side by side.
constexpr int Columns = 4, Rows = 14, CellWidth = 128, CellHeight = 16, CellsOfPage = 2;
constexpr u16 FirstPage = 8, Palette = 0x3FE0;
constexpr u32 FullScreenEntry = 4, QuadWords = 10, TexturedQuad = 0x2C808080;

void setHighlight(Instance* instance, bool on) {
    constexpr u32 Marked = InstanceFlag::Highlight | InstanceFlag::Hidden;
    u32& flags = instance->flags;
    if (on) {
        // Remembers that the instance was already hidden. Marking it twice without unmarking would
        // take the pause's own Hidden for an earlier one and leave the instance invisible.
        if (flags & InstanceFlag::Hidden) flags |= InstanceFlag::SavedHidden;
        // Highlight marks the instances hidden by the pause; one without it keeps its Hidden flag
        // when the pause ends.
        flags |= Marked;
    } else if ((flags & (InstanceFlag::Highlight | InstanceFlag::SavedHidden)) == InstanceFlag::Highlight) {
        flags &= ~Marked;
    } else {
        flags &= ~(InstanceFlag::Highlight | InstanceFlag::SavedHidden);  // an instance that was hidden before the pause stays hidden
    }
}

void freezeWorld(GameState& game, bool on) {
    for (ListNode* node = game.pools[int(PoolId::Instance)].takenList.first; node; node = node->next) setHighlight(reinterpret_cast<Instance*>(node), on);
    LevelHeader* const level = game.level;
    InstanceDef* const defs = level ? Level_Part(level, level->instances, level->instanceCount) : nullptr;
    for (u32 i = 0; defs && i < level->instanceCount; ++i)
        if (defs[i].live) setHighlight(defs[i].live, on);
}

void restore(GameState& game) {
    // The captured picture lies over textures of the level, so both saved blocks must be written
    // back before the world is drawn again.
    for (int i = 0; i < 2; ++i) Vram_WriteRect(Globals().pauseBlocks[i].as<u16>(), 0, 0, BlockWidth, BlockHeight, BlockX + i * BlockWidth, 0);
    Gpu_DrawSync();
    freezeWorld(game, false);
}

u32 place(int x, int y) { return u32(x) | u32(y) << 16; }

void drawCell(GameState& game, int column, int row) {
    PrimArena& arena = game.drawBuffer->primitives;
    u32* const packet = arena.cursor;
    // With a full arena the cell is left out.
    if (packet + QuadWords > arena.end.get()) return;
    arena.cursor = packet + QuadWords;
    const int x = column * CellWidth, y = row * CellHeight, u = column % CellsOfPage * CellWidth;
    const u32 page = FirstPage + u32(column / CellsOfPage);
    packet[0] = (QuadWords - 1) << 24;
    packet[1] = TexturedQuad;
    for (int corner = 0; corner < 4; ++corner) {
        const int dx = corner & 1 ? CellWidth : 0, dy = corner & 2 ? CellHeight : 0;
        // Coordinates are single bytes, so the right edge of a page's second cell, 128 + 128 =
        // 256, is limited to 255.
        const int textureU = u + dx > 255 ? 255 : u + dx, textureV = y + dy;
        packet[2 + 2 * corner] = place(x + dx, y + dy);
        // The packet format has the palette beside the first corner's coordinates and the page
        // beside the second's.
        packet[3 + 2 * corner] = u32(textureU) | u32(textureV) << 8 | (corner == 0 ? Palette << 16 : corner == 1 ? page << 16 : 0);
    }
    GpuShim_AddPrim(game.swapchainOt[game.buildIndex] + FullScreenEntry, packet);
}
}  // namespace

void PauseBackdrop_Capture(GameState& game) {
    // The flags are changed without being saved here; pauseSavedStateFlags and
    // pauseSavedRenderFlags must already hold the values from before the pause.
    game.stateFlags &= u8(~(StateFlag::HudShown | StateFlag::TitleCard));
    game.renderFlags = (game.renderFlags & RenderFlag::Transition) | RenderFlag::Instances;
    Gpu_SnapshotScreenToTexture();
    freezeWorld(game, true);
    Globals().pauseBackdrop = PauseBackdrop::Showing;
}

void Game_DrawPauseBackdrop(GameState& game) {
    i16& state = Globals().pauseBackdrop;
    // Tested before Restore, so Over lasts from the call that restores until the next one.
    if (state == PauseBackdrop::Over) state = PauseBackdrop::None;
    if (state == PauseBackdrop::Restore) {
        restore(game);
        state = PauseBackdrop::Over;
    }
    if (state != PauseBackdrop::Showing) return;
    for (int row = 0; row < Rows; ++row)
        for (int column = 0; column < Columns; ++column) drawCell(game, column, row);
}

bool PauseBackdrop_IsBeingDrawn() { return Globals().pauseBackdrop == PauseBackdrop::Capture; }

void PauseBackdrop_Drop(GameState& game) {
    const bool holdsTextures = Globals().pauseBackdrop == PauseBackdrop::Showing || Globals().pauseBackdrop == PauseBackdrop::Restore;
    PauseBackdrop_RestoreState(game);
    // While the state is still Capture no picture has been taken, so only the flags are put back.
    if (holdsTextures) restore(game);
    Globals().pauseBackdrop = PauseBackdrop::None;
}

void PauseBackdrop_RestoreState(GameState& game) {
    GameGlobals& g = Globals();
    // In other states the saved flags are old or already back in use, and copying them would undo
    // newer changes.
    if (g.pauseBackdrop != PauseBackdrop::Capture && g.pauseBackdrop != PauseBackdrop::Showing) return;
    g.pauseBackdrop = g.pauseBackdrop == PauseBackdrop::Showing ? PauseBackdrop::Restore : PauseBackdrop::None;
    game.stateFlags = u8(g.pauseSavedStateFlags);
    // The Transition bit keeps its present value, so a transition that began or ended during the
    // pause isn't reversed.
    game.renderFlags = (g.pauseSavedRenderFlags & ~RenderFlag::Transition) | (game.renderFlags & RenderFlag::Transition);
}
