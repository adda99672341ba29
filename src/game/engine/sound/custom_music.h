// Music of custom tracks in place of the disc's. The track's runtime fills the state, the sound engine plays from it.
#pragma once
#include "core/types.h"
#include <span>
#include <vector>

struct CustomMusicState {
    bool ownMusic = false;        // the track brings its own song
    bool logged = false;          // its start was told
    i32 fallbackLevel = -1;       // whose music plays instead; -1 none
    std::span<const u8> archive;  // read instead of the disc from CustomMusicSector on
    struct ReplacedSize {
        u32 sample;
        u16 size;
    };
    std::vector<ReplacedSize> replacedSizes;  // of the sound archive's sample table, oldest first
};
extern CustomMusicState g_customMusic;
inline constexpr u32 CustomMusicSector = 0x10000000;

void CustomMusic_ResetState();  // the disc's own music again
void CustomMusic_ClearSource();
bool CustomMusic_ReadSectors(void* out, u32 position, u32 count);  // false: the position is on the disc
i32 CustomMusic_FallbackLevel();
i32 CustomMusic_SongBankForFallback();
i32 CustomMusic_SampleBankForFallback();
void CustomMusic_Log(const char* message);  // with the fallback level

bool CustomMusic_NoteSongStart(bool started);  // tells of the first start; false when the track's own song cannot play
void CustomMusic_ForgetLog();

void CustomMusic_ReleaseArchives();  // of the track's runtime
