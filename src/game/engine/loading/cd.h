// The console's disc drive: eight open files, read in sectors of 2048 bytes. Reads are done when the call returns.
#pragma once
#include "core/types.h"

struct CdFileRecord {
    u32 position;   // slot << 24 | sector within the file
    u32 size;       // bytes
    char name[16];  // cut to 15 characters
};
static_assert(sizeof(CdFileRecord) == 24);

enum class CdStatus : i32 { Failed = -1, Done = 0, Busy = 1 };  // of GameGlobals::cdReadStatus

void Cd_Init();  // closes every file
// Loose files first, then the program's folder, then the disc. Names as the console has them: "\\BIGFILE.BIG;1".
bool Cd_SearchFileRecord(CdFileRecord* out, const char* name);
u32 Cd_FileSize(u32 position);          // of the open file that the position names, 0 none
const char* Cd_FileName(u32 position);  // as it was asked for

bool DiscFile_SeekSector(u32 position);
bool Cd_ReadSectors(u32 count, void* out);  // from the place of the last seek or read

// The game's own reads. One that fails is repeated by Cd_ReadSync, and the third repeat that fails ends the program with the file's name.
bool Cd_ReadFileAsync(const CdFileRecord& file, void* out, u32 sector, u32 count);  // false beyond the end of the file
bool Cd_ReadSync();                                                                 // done
// Reads now; returns only when it worked.
void Cd_ReadOrStop(u32 position, void* out, u32 count);
