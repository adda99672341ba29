// A blast blinds who is next to it for a moment.
#pragma once

struct Driver;

void View_Flash(const Driver& driver);  // in the view of that player; nothing for computer-driven karts
