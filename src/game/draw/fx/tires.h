// The wheels of karts, drawn as pictures that face the camera. The angle at which a wheel is seen chooses one of 17 pictures.
#pragma once

struct GameState;
struct PrimArena;
struct Thread;

void Kart_DrawTiresPass(GameState& game);
void Kart_DrawTires(Thread* first, PrimArena* arena, int views);
void Kart_DrawTireReflections(Thread* first, PrimArena* arena, int views);  // draws the wheels' reflections, in the views that show the kart's reflection
