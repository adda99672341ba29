// Views inside an explosion: the camera shows only that explosion, and the picture flashes.
#pragma once

void Burst_UpdateViews();  // once a frame
