// The console's disc drive: up to eight open files, read in sectors of 2048 bytes. Each function ends its read before it returns, even Cd_ReadFileAsync.
#pragma once
#include "core/types.h"

struct CdFileRecord {
    u32 position;   // number of the open file (0 to 7) << 24 | sector within the file
    u32 size;       // bytes
    char name[16];  // cut to 15 characters; Cd_FileName returns the whole name
};
static_assert(sizeof(CdFileRecord) == 24);

// values of GameGlobals::cdReadStatus; nothing sets Busy, since each read ends before its function returns
enum class CdStatus : i32 { Failed = -1, Done = 0, Busy = 1 };

void Cd_Init();  // closes all files
// Opens a file from the assets folder, else from the game's folder, else from the disc. Names have the console's form: "\\BIGFILE.BIG;1".
bool Cd_SearchFileRecord(CdFileRecord* out, const char* name);
u32 Cd_FileSize(u32 position);          // bytes of the open file that `position` names; 0 if there is no such file
const char* Cd_FileName(u32 position);  // name without the version, such as "BIGFILE.BIG"; empty if no such file is open

bool DiscFile_SeekSector(u32 position);
bool Cd_ReadSectors(u32 count, void* out);  // reads the next `count` sectors; DiscFile_SeekSector chooses the file and the first sector

// Reads `count` sectors of the file, from `sector` on. Returns false if the file is too short. After true, call Cd_ReadSync until that returns true, too: a
// failed read is repeated up to three times, then the program ends with a message that names the file.
bool Cd_ReadFileAsync(const CdFileRecord& file, void* out, u32 sector, u32 count);
bool Cd_ReadSync();  // true: the data have been read; false: the last read had failed and was repeated, so call this function until the result is true
// Reads `count` sectors, from `position` on (as in CdFileRecord). A failed read is repeated up to three times, then the program ends with a message that names
// the file.
void Cd_ReadOrStop(u32 position, void* out, u32 count);
