// Draws what Instances_DrawPass prepared, into the ordering tables of the views. The effect passes run between the two: they decide which
// view sees an instance (ViewFlag::Visible).
#pragma once

struct GameState;

void Models_DrawInstanceList(GameState& game);
