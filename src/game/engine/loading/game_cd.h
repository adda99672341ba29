// Opens files of the disc for the game, and reads the directory of the game's archive.
#pragma once
#include "game/engine/loading/cd.h"
#include "game/engine/loading/load_queue.h"

bool GameCd_SearchFile(CdFileRecord* out, const char* name);
// reads the directory into the level memory and sets GameGlobals::bigfile; null if there is no such file
ArchiveDirectory* GameCd_LoadBigfileDirectory(const char* name);
