// Who races, and which model files that takes.
#pragma once
#include "game/engine/loading/load_queue.h"

namespace DriverModels {                                                             // GameGlobals::modelLoadType
enum Type : i32 { OnePlayer = 1, TwoPlayers, ThreePlayers, FourPlayers, Duel = 8 };  // one: menus and scenes, too; duel: against one other, as ghosts are
}

// Fills the seats and queues the models that such a race needs. The completion gets the pack with the rest of them: a DriverPack.
void Race_QueueDriverModels(const ArchiveDirectory* archive, i32 loadType, LoadDone completion);
bool Race_DriverModelsArrived();  // those that were queued by themselves
