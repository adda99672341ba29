// Opens files of the disc for the game, and reads the directory of the game's archive.
#pragma once
#include "game/engine/loading/cd.h"
#include "game/engine/loading/load_queue.h"

bool GameCd_SearchFile(CdFileRecord* out, const char* name);
ArchiveDirectory* GameCd_LoadBigfileDirectory(const char* name);  // sets GameGlobals::bigfile, too; null if the disc has no such file
