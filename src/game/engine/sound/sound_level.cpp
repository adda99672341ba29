// Chooses the sample banks and songs of a level.
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/sound.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/custom_music.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/music.h"
#include "game/engine/sound/sequencer.h"
#include "game/engine/sound/sound_bank.h"
#include "game/engine/sound/sound_load.h"
#include "game/engine/sound/sound_state.h"

#include <algorithm>
#include <vector>

using namespace ids;

static void pushBank(i32 bank) {
    if (SoundBank_Push(bank, nullptr)) Sound_LoadBankStep();
}

static i32 effectsOf(i32 level) {
    if (level < Level::PrismHollow) return SampleBank::Level0 + level;
    if (level <= Level::IronspireKeep) return SampleBank::Hubs;
    return level == Level::Intro30 ? SampleBank::Intro : SampleBank::Boot;
}
static i32 songsOf(i32 level) { return level < Level::PrismHollow ? SongBank::Level0 + level : level <= Level::IronspireKeep ? SongBank::Hubs : 0; }

// Loads the racers' voices. Each racer has a separate bank. In some races, a single bank with the voices of the eight usual racers replaces their separate
// banks.
static void pushRacers(i32 seats) {
    constexpr u32 Others = GameMode::BossRace | GameMode::Relic | GameMode::Crystal | GameMode::Hub;
    // Usual: racers in the common bank; MostBanks: leaves space in SoundEngineState::bankStack for a custom track's music
    constexpr i32 Usual = 8, MostBanks = 5;
    const u32 mode = Game().gameMode;
    const bool together = (mode & (Others | GameMode::Adventure)) == GameMode::Adventure || mode & GameMode::Arcade;
    if (together) pushBank(SampleBank::Drivers);
    u32 loaded = 0;
    for (i32 seat = 0, banks = together; seat < seats && banks < MostBanks; ++seat) {
        const i32 character = Globals().characterIds[seat];
        if (character < 0 || character >= CharacterCount || loaded >> character & 1 || (together && character < Usual)) continue;
        loaded |= 1u << character;
        pushBank(SampleBank::Character0 + character);
        ++banks;
    }
}

static void loadSongs(i32 bank) {
    const SoundEngineState& s = Sound_State();
    if (s.songBank && u32(bank) < s.archiveHeader->songBankCount && s.songBanks[bank] == s.songBankSector)
        return;  // the songs are loaded already, and one may be playing
    Music_StopAll();
    Music_BeginSongBankLoad(bank);
    Music_LoadSequenceStep();
}

static std::vector<u16> samplesFor(i32 level) {
    static constexpr i32 OfMenus[] = {Sound::MenuMove, Sound::MenuChoose, Sound::MenuBack, Sound::MenuRefuse};
    static constexpr i32 OfRaces[] = {Sound::WallBump,   Sound::Land,      Sound::Hop,     Sound::BumpHard,      Sound::TurboBoost, Sound::TyreSkid,
                                      Sound::CrateBreak, Sound::StartBeep, Sound::StartGo, Sound::MissileLaunch, Sound::BombHit,    Sound::Lap};
    const SoundEngineState& s = Sound_State();
    std::vector<u16> samples;
    const auto addEffect = [&](i32 id) {
        if (u32(id) < s.archiveHeader->effectCount) samples.push_back(s.effects[id].sample);
    };
    const auto addEngine = [&](i32 id) {
        if (const u32 entry = u32(EngineSound::tableEntry(id)); entry < s.archiveHeader->engineCount) samples.push_back(s.engineSounds[entry].sample);
    };
    std::ranges::for_each(OfMenus, addEffect);
    if (isDrivenLevel(level)) {
        std::ranges::for_each(OfRaces, addEffect);
        for (i32 seat = 0; seat < Game().playerCount; ++seat) addEngine(Kart_EngineOfSeat(seat));
        for (const i32 rival : {0, 1}) addEngine(EngineSound::Others0 + rival);
    }
    for (i32 i = 0; s.songBank && i < s.songBank->instrumentCount; ++i) samples.push_back(s.instruments[i].sample);
    for (i32 i = 0; s.songBank && i < s.songBank->drumCount; ++i) samples.push_back(s.drums[i].sample);
    return samples;
}

// Nobody knows which banks a disc has for menus, the garage and the endings, nor whether a track's bank holds the sounds that all tracks share. So what is
// missing after the usual banks comes from wherever the disc has it.
static void loadMissing(i32 level) {
    if (!Music_SongAt(Song::Level)) {
        const SoundEngineState& s = Sound_State();
        const i32 songs = songsOf(level), most = std::max(songs, SongBank::Fallback);
        if (u32(most) < s.archiveHeader->songBankCount) s.songBanks[songs] = s.songBanks[SongBank::Fallback];  // so that a song plays on in the next menu
        loadSongs(SongBank::Fallback);
    }
    const std::vector<u16> samples = samplesFor(level);
    while (Sound_LoadBankWith(samples)) {}
}

void Sound_LoadBanksForLevel(i32 level, i32 seats) {
    if (!Globals().soundEnabled || !Sound_State().archiveHeader) return;
    SoundBank_PopAll();
    level = CustomMusic_Begin(level);
    pushBank(effectsOf(level));
    if (level < Level::PrismHollow) pushRacers(seats);
    if (!CustomMusic_LoadSong()) loadSongs(songsOf(level));
    loadMissing(level);
}
