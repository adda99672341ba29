// Loads the models of the racers, and usually chooses the opponents.
#pragma once
#include "game/engine/loading/load_queue.h"

namespace DriverModels {                                                             // which models a level needs, as in GameGlobals::modelLoadType
enum Type : i32 { OnePlayer = 1, TwoPlayers, ThreePlayers, FourPlayers, Duel = 8 };  // OnePlayer: also menus and scenes; Duel: time trials and relic races
}

// Queues the models for this kind of race, and usually chooses the opponents. `completion` gets the pack with the remaining models, a DriverPack.
void Race_QueueDriverModels(const ArchiveDirectory* archive, i32 loadType, LoadDone completion);
bool Race_DriverModelsArrived();
