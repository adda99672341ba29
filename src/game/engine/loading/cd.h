// The console's disc drive, with up to eight open files. Every read ends before its function returns, even in `Cd_ReadFileAsync`.
#pragma once
#include "core/types.h"

struct CdFileRecord {
    u32 position;   // number of the open file (0 to 7) << 24 | sector within the file
    u32 size;       // bytes
    char name[16];  // cut to 15 characters; `Cd_FileName` returns the whole name
};
static_assert(sizeof(CdFileRecord) == 24);

// values of GameGlobals::cdReadStatus; nothing sets Busy, since each read ends before its function returns
enum class CdStatus : i32 { Failed = -1, Done = 0, Busy = 1 };

void Cd_Init();  // closes all files
// Opens a file from the assets folder, else from the game's folder, else from the disc. Names have the console's form: "\\BIGFILE.BIG;1".
bool Cd_SearchFileRecord(CdFileRecord* out, const char* name);
u32 Cd_FileSize(u32 position);          // bytes; 0: no such file is open
const char* Cd_FileName(u32 position);  // without the version, such as "BIGFILE.BIG"; empty: no such file is open

bool DiscFile_SeekSector(u32 position);
bool Cd_ReadSectors(u32 count, void* out);  // reads the next sectors of the file that `DiscFile_SeekSector` chose

// False: the file is too short. After true, call `Cd_ReadSync` until that function returns true, too.
bool Cd_ReadFileAsync(const CdFileRecord& file, void* out, u32 sector, u32 count);
bool Cd_ReadSync();  // false: a failed read was repeated, so call this function once more
// Repeats a failed read; ends the program if the file can't be read.
void Cd_ReadOrStop(u32 position, void* out, u32 count);
