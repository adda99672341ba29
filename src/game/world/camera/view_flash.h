// A white flash over a player's view.
#pragma once

struct Driver;

void View_Flash(const Driver& driver);  // does nothing for computer-driven karts and for karts without a view
