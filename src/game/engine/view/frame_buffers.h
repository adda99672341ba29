// Sets up the memory for a frame's packets and ordering tables.
#pragma once
#include "game/engine/view/display_buffer.h"

inline constexpr i32 PrimBufferMargin = 256;  // bytes between PrimArena::limit and the end of the packet memory

void PrimBuffer_Set(PrimArena& arena, void* start, i32 size);
void ArenaBuffer_Set(OrderingBuffer& buffer, void* start, i32 size);

struct GameState;
void PrimArena_UseLargeBuffers(GameState& game);  // gives each frame buffer 2 MiB outside the level memory
