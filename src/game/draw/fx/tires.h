// The wheels of karts: sprites that face the camera, one of 17 pictures by the angle from which a wheel is seen.
#pragma once

struct GameState;
struct PrimArena;
struct Thread;

void Kart_DrawTiresPass(GameState& game);
void Kart_DrawTires(Thread* first, PrimArena* arena, int views);
void Kart_DrawTireReflections(Thread* first, PrimArena* arena, int views);  // for views that show the kart's mirror image
