// The six moving figures of the title. When their show is over the main menu opens.
#pragma once

struct GameState;

void TitleScene_Birth(GameState& game);  // nothing on other levels
