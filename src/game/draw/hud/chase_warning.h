// Warns a driver of a missile or warp ball behind the kart, and shows its distance.
#pragma once

struct Driver;

void Hud_DrawChaseWarning(Driver* driver);  // in the driver's own view
