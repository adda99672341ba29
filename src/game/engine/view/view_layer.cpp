/*
 * Adds a translucent rectangle of one colour to a view, between commands that set the blending and
 * pixel marking and commands that reset them.
 */
#include "game/engine/view/view_layer.h"

#include "game/engine/game_state.h"
#include "game/engine/picture/packet.h"

void View_AddLayer(GameState& game, const CameraView& view, LayerBlend blend, u32 rgb) {
    constexpr u32 Normal = 0xE1000A00, MarkPixels = 0xE6000001, MarkNone = 0xE6000000, TranslucentF4 = 0x2A000000;
    PrimArena& arena = game.drawBuffer->primitives;
    if (!Packet_HasSpace(arena, 9)) return;
    const i32 right = view.x + view.width, bottom = view.y + view.height;
    const auto at = [](i32 x, i32 y) { return u32(u16(x)) | u32(u16(y)) << 16; };
    // This is entry 0, the end of the drawing chain, so the layer comes after what the higher
    // entries hold.
    Packet_Add(arena, game.swapchainOt[game.buildIndex], Normal | u32(blend), MarkPixels, TranslucentF4 | rgb, at(view.x, view.y), at(right, view.y),
               at(view.x, bottom), at(right, bottom), Normal, MarkNone);
}
