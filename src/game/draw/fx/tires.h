// The wheels of karts, drawn as pictures that face the camera.
#pragma once

struct GameState;
struct PrimArena;
struct Thread;

void Kart_DrawTiresPass(GameState& game);
void Kart_DrawShownTires(GameState& game);  // for karts that nobody drives, such as those of menus (InstanceFlag::WithTyres)
void Kart_DrawTires(Thread* first, PrimArena* arena, int views);
void Kart_DrawTireReflections(Thread* first, PrimArena* arena, int views);
