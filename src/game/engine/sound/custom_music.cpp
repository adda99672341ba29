/*
 * Gives a custom track its own song by fitting the song's samples into the shared sample table,
 * and otherwise falls back to another level's sounds. CustomMusic_Begin must come first, since it
 * undoes the size changes of the previous track and sets the fallback level that the other
 * functions test. CustomMusic_LoadSong then tries to admit the track's song and takes its size
 * changes back on failure. CustomMusic_NoteSongStart logs a successful start once.
 */
#include "game/engine/sound/custom_music.h"

#include "core/ids/sound.h"
#include "core/log.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/music.h"
#include "game/engine/sound/sequencer.h"
#include "game/engine/sound/sound_load.h"
#include "game/engine/sound/sound_state.h"

#include <cstring>

using namespace ids;

namespace {
struct ReplacedSize {
    u16 sample, size;
};
struct CustomMusic {
    bool ownMusic = false;   // the track's own song is loaded
    bool logged = false;     // the start of the song was logged
    i32 fallbackLevel = -1;  // level whose effects play, and whose song plays if the track's own song isn't loaded; -1: no custom track
    std::vector<ReplacedSize> replacedSizes;
} s;

void log(const char* message) {
    ApLog_Print("[CUSTOM MUSIC] %s: level %d (FX bank %d, song bank %d)\n", message, s.fallbackLevel, SampleBank::Level0 + s.fallbackLevel,
                SongBank::Level0 + s.fallbackLevel);
}

void restoreSizes() {
    // Goes from the newest record to the oldest, so a sample listed twice ends with its first
    // size: 100 changed to 120 and then 140 goes back to 120, then to 100.
    for (; !s.replacedSizes.empty(); s.replacedSizes.pop_back()) Sound_State().samples[s.replacedSizes.back().sample].size = s.replacedSizes.back().size;
}

// Returns the reason for a failure, or null. A sample that another bank has already loaded must keep its size.
const char* admitSamples(const CustomSound& sound) {
    SoundSample* const table = Sound_State().samples;
    // Checks all samples before changing a size, so a refusal here leaves the table as it was. If
    // Sound_PlaceBank fails below, the caller must restore the sizes.
    for (const CustomSound::Sample& sample : sound.samples)
        if (table[sample.number].address && table[sample.number].size != sample.size) return "SCA resizes a sample that is already loaded";
    for (const CustomSound::Sample& sample : sound.samples) {
        s.replacedSizes.push_back({sample.number, table[sample.number].size});
        table[sample.number].size = sample.size;
    }
    return Sound_PlaceBank(sound.bank) ? nullptr : "SCA and the driver banks do not fit in SPU memory";
}
}  // namespace

i32 CustomMusic_Begin(i32 level) {
    // Must run before the state is cleared, because the list of old sizes is part of it.
    restoreSizes();
    s = {};
    s.fallbackLevel = CustomTrack_MusicLevel();
    return s.fallbackLevel < 0 ? level : s.fallbackLevel;
}

bool CustomMusic_LoadSong() {
    if (s.fallbackLevel < 0) return false;
    const auto sound = CustomTrack_Sound(Sound_State().archiveHeader->sampleCount);
    const char* const refusal = sound ? admitSamples(*sound) : nullptr;
    s.ownMusic = sound && !refusal && Sound_PlaceSongs(sound->songs);
    if (s.ownMusic) {
        ApLog_Print("[CUSTOM MUSIC] track music bank admitted: %zu samples, song %zu bytes\n", sound->samples.size(), sound->songs.size());
        return true;
    }
    // Also reached when only the songs could not be placed; refusal is null then.
    restoreSizes();
    if (refusal) ApLog_Print("[CUSTOM MUSIC] track music refused, fallback music: %s\n", refusal);
    log("no verified track music, random fallback");
    return false;
}

void CustomMusic_ForgetLog() { s.logged = false; }

bool CustomMusic_NoteSongStart(bool started) {
    if (s.ownMusic && !started) {
        s.logged = false;
        return false;
    }
    if (!started || s.logged) return true;
    if (s.ownMusic)
        ApLog_Print("[CUSTOM MUSIC] started the track's own music\n");
    else if (s.fallbackLevel >= 0)
        log("started fallback music");
    s.logged = s.ownMusic || s.fallbackLevel >= 0;
    return true;
}
