// Tells a driver that a missile or a warp ball is behind him, and how near it is.
#pragma once

struct Driver;

void Hud_DrawChaseWarning(Driver* driver);  // in the driver's own view
