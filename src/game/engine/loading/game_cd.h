// Opens files of the disc, and reads the directory of the game's archive.
#pragma once
#include "game/engine/loading/cd.h"
#include "game/engine/loading/load_queue.h"

bool GameCd_SearchFile(CdFileRecord* out, const char* name);
// sets GameGlobals::bigfile; null: there is no such file
ArchiveDirectory* GameCd_LoadBigfileDirectory(const char* name);
