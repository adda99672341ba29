// Reads whole files of the disc into the game's level memory.
#pragma once
#include "game/engine/loading/cd.h"
#include "game/engine/loading/load_queue.h"

bool GameCd_SearchFile(CdFileRecord* out, const char* name);
ArchiveDirectory* GameCd_LoadBigfileDirectory(const char* name);  // sets GameGlobals::bigfile, too; null if the disc has no such file
