// A white flash over a player's view, for example after an explosion.
#pragma once

struct Driver;

void View_Flash(const Driver& driver);  // does nothing for computer-driven karts and for karts without a view
