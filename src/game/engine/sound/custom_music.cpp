#include "game/engine/sound/custom_music.h"

#include "core/ids/level.h"
#include "core/ids/sound.h"
#include "core/log.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound_state.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

using namespace ids;

CustomMusicState g_customMusic;

void CustomMusic_ResetState() {
    CustomMusicState& m = g_customMusic;
    for (; !m.replacedSizes.empty(); m.replacedSizes.pop_back()) Sound_State().samples[m.replacedSizes.back().sample].size = m.replacedSizes.back().size;
    m = {};
    CustomMusic_ReleaseArchives();
}
void CustomMusic_ClearSource() { g_customMusic.archive = {}; }
void CustomMusic_ForgetLog() { g_customMusic.logged = false; }

bool CustomMusic_ReadSectors(void* out, u32 position, u32 count) {
    static constexpr std::size_t SectorBytes = 2048;
    const std::span<const u8> archive = g_customMusic.archive;
    if (archive.empty() || position < CustomMusicSector || !count) return false;
    const std::size_t start = (position & 0xFFFFFF) * SectorBytes, wanted = count * SectorBytes;
    const std::size_t there = start < archive.size() ? std::min(archive.size() - start, wanted) : 0;
    if (there) std::memcpy(out, archive.data() + start, there);
    std::memset(static_cast<u8*>(out) + there, 0, wanted - there);
    return true;
}

i32 CustomMusic_FallbackLevel() { return g_customMusic.fallbackLevel; }
i32 CustomMusic_SongBankForFallback() {
    const i32 level = g_customMusic.fallbackLevel;
    return level < 0 ? SongBank::Fallback : level < Level::PrismHollow ? SongBank::Level0 + level : SongBank::Hubs;
}
i32 CustomMusic_SampleBankForFallback() {
    const i32 level = g_customMusic.fallbackLevel;
    return level < 0 ? SampleBank::Fallback : level < Level::PrismHollow ? SampleBank::Level0 + level : SampleBank::Hubs;
}

void CustomMusic_Log(const char* message) {
    char detail[80];
    std::snprintf(detail, sizeof detail, "level %d (FX bank %d, song bank %d)", CustomMusic_FallbackLevel(), CustomMusic_SampleBankForFallback(),
                  CustomMusic_SongBankForFallback());
    ApLog_Print("[CUSTOM MUSIC] %s%s%s\n", message, ": ", detail);
}

bool CustomMusic_NoteSongStart(bool started) {
    CustomMusicState& m = g_customMusic;
    if (m.ownMusic && !started) {
        m.logged = false;
        return false;
    }
    if (!started || m.logged) return true;
    if (m.ownMusic)
        ApLog_Print("[CUSTOM MUSIC] %s%s%s\n", "started the track's own music", "", "");
    else if (m.fallbackLevel >= 0)
        CustomMusic_Log("started fallback music");
    m.logged = m.ownMusic || m.fallbackLevel >= 0;
    return true;
}
