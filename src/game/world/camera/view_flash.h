// The white flash on the view of a player beside an explosion.
#pragma once

struct Driver;

void View_Flash(const Driver& driver);  // does nothing for computer-driven karts
