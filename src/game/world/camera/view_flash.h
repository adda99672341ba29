// The white flash over a player's view after an explosion.
#pragma once

struct Driver;

void View_Flash(const Driver& driver);  // does nothing for computer-driven karts
