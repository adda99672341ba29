/*
 * Supplies a birth step for the title scene that leaves the game state untouched.
 */
#include "game/engine/title_scene.h"

void TitleScene_Birth(GameState&) {}
