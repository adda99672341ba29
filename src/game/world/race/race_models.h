// Who races, and which model files that takes.
#pragma once
#include "game/engine/loading/load_queue.h"

// Fills the seats and queues the models. The completion gets the pack with the rest of them: a DriverPack.
void Race_QueueDriverModels(const ArchiveDirectory* archive, i32 loadType, void (*completion)(LoadRequest*));
bool Race_DriverModelsArrived();  // those that were queued by themselves
