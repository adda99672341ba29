/*
 * Starts, stops, fades and layers songs by number, and keeps a record of one current song on top
 * of the slots in which songs play. `Music_Play` and the race and hub functions settle which song
 * is wanted and reach the slots through `Music_StartSong` and `eachSlotOf`. Changes of volume and
 * layer merely set targets here, and the sequencer's tick moves towards them step by step. The
 * record of the current song is separate from the slots, so code that stops a song has to clear
 * the record as well.
 */
#include "game/engine/sound/music.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/driver.h"
#include "game/engine/sound/custom_music.h"
#include "game/engine/sound/sequencer.h"
#include "game/engine/sound/sound_voice.h"

#include <algorithm>

using namespace ids;

static constexpr i32 None = -1;

// Paused slots are visited too, since they keep their playing flag, and so are both slots if the
// same song runs in each.
template <class F> static void eachSlotOf(i32 song, F&& visit) {
    for (SequenceSlot& slot : Sound_State().slots)
        if (slot.flags & SlotFlag::Playing && slot.song == song) visit(slot);
}

bool Music_StartSong(i32 song, i32 tempoOffset, const SongLayers* layers, u32 layer, bool loop) {
    // Has to come first, because `Music_StartSongInSlot` reads the song's header without a check
    // of its own.
    if (!Music_SongAt(song)) return false;
    for (SequenceSlot& slot : Sound_State().slots) {
        // A paused song still counts as playing, so its slot isn't taken over.
        if (slot.flags & SlotFlag::Playing) continue;
        Music_StartSongInSlot(slot, song, tempoOffset, layers, layer, loop);
        return true;
    }
    return false;
}

void Music_Stop(i32 song) { eachSlotOf(song, Music_StopSlot); }
void Music_StopAll() {
    for (SequenceSlot& slot : Sound_State().slots) Music_StopSlot(slot);
    Music_ClearCurrent();  // otherwise `Music_Play` would act as if the stopped song were still playing
}
// A paused slot keeps its tracks and their positions, and the tick passes over it, so after
// `Music_ResumeSlots` the song goes on where it was.
void Music_PauseSlots() {
    for (SequenceSlot& slot : Sound_State().slots)
        if (Music_IsBound() && slot.flags & SlotFlag::Playing) slot.flags |= SlotFlag::Paused;
}
void Music_ResumeSlots() {
    for (SequenceSlot& slot : Sound_State().slots)
        if (Music_IsBound()) slot.flags &= u8(~SlotFlag::Paused);
}

void Music_SetTempo(i32 song, i32 tempoOffset) {
    eachSlotOf(song, [=](SequenceSlot& slot) { Music_SlotSetTempo(slot, tempoOffset); });
}
void Music_SetSongVolume(i32 song, i32 target, i32 step) {
    eachSlotOf(song, [=](SequenceSlot& slot) { slot.targetVolume = u8(target), slot.volumeStep = u8(step); });
}
// The flag makes the tick stop the slot as soon as its volume has reached the target of 0. From
// volume 190 with a step of 8 this takes 24 updates.
void Music_FadeOutSong(i32 song, i32 step) {
    Music_SetSongVolume(song, 0, step);
    eachSlotOf(song, [](SequenceSlot& slot) { slot.flags |= SlotFlag::StopsWhenFaded; });
}

void Music_SetTrackMask(i32 song, const SongLayers* layers, u32 layer) {
    const u8* const data = Music_SongAt(song);
    // The layer table is read with the slot's track numbers, so it has to describe a song with
    // exactly as many tracks.
    if (!data || !layers || layers->trackCount != Music_HeaderOf(data).trackCount) return;
    eachSlotOf(song, [=](SequenceSlot& slot) {
        slot.layers = layer;
        for (u32 i = 0; i < slot.trackCount; ++i) Music_FadeTrack(*slot.tracks[i], layers->tracks[i] & layer);
    });
}

void Sound_ApplyMusicVolume() {
    Sound_EachActiveVoice([](const SoundVoice& voice) {
        if (voice.kind == MusicVoice) Sound_RefreshVolume(voice);
    });
}

int Music_BeginSongBankLoad(i32 bank) {
    GameGlobals& g = Globals();
    SoundEngineState& s = Sound_State();
    // The cast turns a negative bank number into a huge one, so one comparison rejects both ends.
    // In this case the bank that is bound stays in use.
    if (!g.soundEnabled || !s.archiveHeader || u32(bank) >= s.archiveHeader->songBankCount) {
        s.songBankLoadState = 3;
        return 1;
    }
    // Unbinding comes before the new load is set up, so that no tick or start of a song reads the
    // old bank while its memory may be changing.
    Music_UnbindSongBank();
    s.songBankSector = s.songBanks[bank];
    s.songBankLoadState = 0;
    return 1;
}

static void setCurrent(i32 song, i32 tempoOffset) {
    GameGlobals& g = Globals();
    g.currentSongActive = song != None;
    g.currentSong = song;
    Sound_State().currentSongTempo = tempoOffset;
}
void Music_ClearCurrent() { setCurrent(None, 0); }
i32 Music_GetCurrent() { return Globals().currentSong; }
void Music_SongEnded() {
    CustomMusic_ForgetLog();
    Music_ClearCurrent();
}

// Forgets the current song without stopping its slot; use `Music_StopCurrent` or `Music_StopAll`
// to silence it.
void Music_ResetState() {
    GameGlobals& g = Globals();
    g.lastAudioEvent = 0;
    Sound_State().musicMode = 0;
    Sound_State().musicHold = 0;
    Music_ClearCurrent();
}

void Music_StopCurrent() {
    // Stands before the test, so that it also happens when no song is current.
    CustomMusic_ForgetLog();
    if (!Globals().currentSongActive) return;
    Music_Stop(Globals().currentSong);
    Music_ClearCurrent();
}

// Can be called in every frame: if the song is current already, at most its tempo changes, and
// `layers` and `layer` are ignored. Use `Music_SetTrackMask` to change the layers of a song that
// is playing.
void Music_Play(i32 song, i32 tempoOffset, const SongLayers* layers, u32 layer) {
    GameGlobals& g = Globals();
    if (g.currentSongActive && g.currentSong == song) {
        if (tempoOffset != Sound_State().currentSongTempo) Music_SetTempo(song, Sound_State().currentSongTempo = tempoOffset);
        return;
    }
    // The old song goes first, so that its slot and tracks are free for the new one.
    if (g.currentSongActive) Music_Stop(g.currentSong);
    const bool started = Music_StartSong(song, tempoOffset, layers, layer, true);
    // For the level's song, `CustomMusic_NoteSongStart` has the last word: if it returns false, no
    // song is current and the next call tries again. Other songs become current even if they
    // couldn't start, so calls in every frame don't retry them.
    if (song == Song::Level && !CustomMusic_NoteSongStart(started)) return Music_ClearCurrent();
    setCurrent(song, tempoOffset);
}

static void setCurrentVolume(i32 ofMaskSongs, i32 ofOthers, i32 step) {
    const GameGlobals& g = Globals();
    const bool isMaskSong = g.currentSong == Song::HelperMask || g.currentSong == Song::VillainMask;
    if (g.currentSongActive) Music_SetSongVolume(g.currentSong, isMaskSong ? ofMaskSongs : ofOthers, step);
}
// Mask songs normally play at 255 and others at 190, so each kind has its own quiet level. With a
// step of 8, the way from 190 to 90 takes 13 updates.
void Music_SetQuietVolume(i32 step) { setCurrentVolume(150, 90, step); }
void Music_SetFullVolume() { setCurrentVolume(LoudestSongVolume, SongVolume, SongFadeStep); }
void Music_FadeOutCurrent() {
    if (Globals().currentSongActive) Music_FadeOutSong(Globals().currentSong, SongFadeStep);
}

// Both bits can be set at once, when two players use different masks. Drivers run by the computer
// don't count, nor does a mask whose thread is dead already.
static u32 masksInUse() {
    const GameState& game = Game();
    u32 songs = 0;
    for (int i = 0; i < std::min<int>(game.playerCount, 4); ++i) {
        const Driver* const driver = game.drivers[i];
        if (!driver || driver->kartFlags & KartFlag::ComputerDriven) continue;
        if (driver->kartState == KartState::Revving || driver->kartState == KartState::MaskGrabbed) continue;
        const Thread* const mask = driver->maskObject;
        if (!mask || mask->flags & ThreadFlag::Dead) continue;
        if (mask->modelIndex == Model::HelperMask) songs |= GameMode::SongHelperMask;
        if (mask->modelIndex == Model::VillainMask) songs |= GameMode::SongVillainMask;
    }
    return songs;
}

void Music_PlayRaceSong(i32 tempoOffset) {
    u32& mode = Game().gameMode;
    u32 masks = masksInUse();
    // If both masks are in use, a mask song that plays already goes on.
    if (masks == (GameMode::SongHelperMask | GameMode::SongVillainMask))
        masks = mode & GameMode::SongVillainMask ? GameMode::SongVillainMask : GameMode::SongHelperMask;
    // The choice is kept in the game mode, because the next call reads it to see which mask song
    // is playing. By now at most one of the two bits is set, which the comparison below relies on.
    mode = (mode & ~(GameMode::SongHelperMask | GameMode::SongVillainMask)) | masks;
    const i32 song = masks == GameMode::SongHelperMask ? Song::HelperMask : masks ? Song::VillainMask : Song::Level;
    Music_Play(Music_SongAt(song) ? song : Song::Level, tempoOffset, nullptr, 0);  // a custom track's music may have no songs for the masks
}

// A hub has some of the song's tunes; the drums are heard in all hubs.
static constexpr u32 LayerCount = 5;
// Spreads the tunes evenly over five hubs and returns a bit for each hub. With 3 tunes, hubs 0 and
// 1 share tune 0, hubs 2 and 3 tune 1, and hub 4 has tune 2, so tune 0 gives binary 00011. With 7
// tunes, hub 0 has tunes 0 and 1.
static u32 hubsOfTune(u32 tune, u32 tunes) {
    u32 hubs = 0;
    for (u32 hub = 0; hub < LayerCount; ++hub) hubs |= u32(tunes >= LayerCount ? tune * LayerCount / tunes == hub : hub * tunes / LayerCount == tune) << hub;
    return hubs;
}

// The result is one static table, worked out anew at each call because another song may have been
// loaded; a later call overwrites what an earlier pointer shows. Without a song the track count is
// 0. Tunes are numbered without the drum tracks between them, which keeps the spread even.
const SongLayers* Music_HubLayers() {
    constexpr u8 All = (1 << LayerCount) - 1;
    static SongLayers layers;
    const u8* const song = Music_SongAt(Song::Level);
    layers.trackCount = song ? Music_HeaderOf(song).trackCount : 0;
    const u32 count = std::min<u32>(layers.trackCount, u32(std::size(layers.tracks)));
    const auto isTune = [=](u32 i) { return !Music_IsDrumTrack(song, i); };
    u32 tunes = 0, number = 0;
    for (u32 i = 0; i < count; ++i) tunes += isTune(i);
    for (u32 i = 0; i < count; ++i) layers.tracks[i] = isTune(i) ? u8(hubsOfTune(number++, tunes)) : All;
    return &layers;
}

// Each hub has the bit of its distance from the first hub level, so the third hub passes 1 << 2 =
// 4. Tracks fade by 1 at each update, so a full change takes 255 updates.
void Music_SetHubLayer(i32 hubLevel) {
    if (Sound_State().musicMode == AudioEvent::HubLayers && hubLevel >= Level::PrismHollow && hubLevel <= Level::IronspireKeep)
        Music_SetTrackMask(Song::Level, Music_HubLayers(), 1u << (hubLevel - Level::PrismHollow));
}
