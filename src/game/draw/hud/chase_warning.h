// Warns a driver of a missile or warp ball that chases the kart.
#pragma once

struct Driver;

void Hud_DrawChaseWarning(Driver* driver);
