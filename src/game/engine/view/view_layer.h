// A layer of one colour over a player's whole view.
#pragma once
#include "core/types.h"

struct CameraView;
struct GameState;

enum class LayerBlend : u32 { Add = 0x20, Subtract = 0x40 };
void View_AddLayer(GameState& game, const CameraView& view, LayerBlend blend, u32 rgb);
