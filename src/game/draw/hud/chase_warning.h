// Warns a driver of a missile or warp ball that chases the kart, and shows how near the weapon is.
#pragma once

struct Driver;

void Hud_DrawChaseWarning(Driver* driver);  // draws a marker and arrows in the driver's own view, and beeps faster the nearer the weapon is
