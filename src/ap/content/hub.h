// Roads between the hubs: the next hub is loaded while the player drives towards it.
#pragma once

struct LoadQueue;

void Hub_CheckExitZones(LoadQueue& queue);  // at every swap of the frame buffers
