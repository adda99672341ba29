// The console's disc drive: up to eight open files, read in sectors of 2048 bytes. Each function ends its read before it returns, even Cd_ReadFileAsync.
#pragma once
#include "core/types.h"

struct CdFileRecord {
    u32 position;   // number of the open file (0 to 7) << 24 | sector within the file
    u32 size;       // bytes
    char name[16];  // cut to 15 characters
};
static_assert(sizeof(CdFileRecord) == 24);

enum class CdStatus : i32 { Failed = -1, Done = 0, Busy = 1 };  // values of GameGlobals::cdReadStatus

void Cd_Init();  // closes all files
// Opens a file from the assets folder, else from the game's folder, else from the disc. Names have the console's form: "\\BIGFILE.BIG;1".
bool Cd_SearchFileRecord(CdFileRecord* out, const char* name);
u32 Cd_FileSize(u32 position);          // bytes of the open file that `position` names; 0 if there is no such file
const char* Cd_FileName(u32 position);  // name without the version, such as "BIGFILE.BIG"; empty if no such file is open

bool DiscFile_SeekSector(u32 position);
bool Cd_ReadSectors(u32 count, void* out);  // reads on from the last seek or read

// Cd_ReadSync repeats a read of Cd_ReadFileAsync that failed. When the third repeat fails, the program ends with a message that names the file.
// false: the file ends before the last of these sectors; otherwise Cd_ReadSync returns whether the read worked
bool Cd_ReadFileAsync(const CdFileRecord& file, void* out, u32 sector, u32 count);
bool Cd_ReadSync();  // true: the data have been read; false: the last read had failed and was repeated, so call this function until the result is true
// Reads immediately and returns only if that worked; otherwise the program ends.
void Cd_ReadOrStop(u32 position, void* out, u32 count);
