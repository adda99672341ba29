/*
 * Turns a kart's speed into the volume and pitch of an engine voice. stepEngine moves pitchLevel
 * and engineLevel according to what the kart is doing, toneOf scales them, and Sound_UpdateEngine
 * passes the packed word to the voice. Players' engines are started silent by
 * Kart_StartPlayerEngines and then follow Kart_UpdateEngineSound. Computer karts compete for two
 * slots, which EngineSound_UpdateNearest gives to the nearest two. What the slots remember between
 * calls lives in Sound_State(), and Sound_ResetEngineMix clears it.
 */
#include "game/engine/sound/kart_sound.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_voice.h"
#include "game/engine/whole_frame.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

using namespace ids;

i32 Kart_EngineOfSeat(i32 seat) {
    const auto character = CharacterId(Globals().characterIds[seat & 7] & 15);
    return character == CharacterId::PipFlipper ? EngineSound::Pip0 + seat : EngineSound::ofPlayer(seat, info(character).engine);
}
i32 Kart_EngineSoundId(const Driver* driver) { return Kart_EngineOfSeat(driver->driverId); }

static const EngineSoundEntry* engineOf(i32 id) {
    const GameGlobals& g = Globals();
    // The cast turns a negative id into a huge number, so the one comparison refuses it too.
    if (!g.soundEnabled || !Sound_State().archiveHeader || u32(id) >= Sound_State().archiveHeader->engineCount) return nullptr;
    return Sound_State().engineSounds + EngineSound::tableEntry(id);
}

static VoiceParams paramsOf(const EngineSoundEntry& entry, u32 word) {
    const u32 bend = word >> 8 & 255;
    const SoundSource source{Sound_SampleAddress(entry.sample), entry.pitch, entry.volume, Globals().fxVolume};
    // A bend of 128 means unchanged and takes the entry's pitch directly.
    return Sound_SourceParams(source, bend == 128 ? entry.pitch : Sound_BendTwoOctaves(entry.pitch, bend), word);
}
void Sound_EngineVoiceParams(const SoundVoice& voice, VoiceParams& params) {
    if (const EngineSoundEntry* const entry = engineOf(i32(voice.id))) params = paramsOf(*entry, Sound_WordOf(voice));
}

bool Sound_StartEngine(i32 id, u32 word) {
    const EngineSoundEntry* const entry = engineOf(id);
    if (!entry) return false;
    const VoiceParams params = paramsOf(*entry, word);
    if (!params.sampleAddress) return false;
    Sound_Lock();
    SoundVoice* const voice = Sound_AllocVoice(VoiceDirty::All, params);
    if (voice) {
        voice->flags = VoiceFlag::Engine;
        voice->kind = EngineVoice;
        voice->life = 0;
        voice->id = u32(id);
        Sound_SetWord(*voice, word);
    }
    Sound_Unlock();
    return voice;
}

int Sound_UpdateEngine(i32 id, u32 word) {
    // by number of players: how loud each engine is, in 64ths; lower for more players, since their engines add up
    static constexpr u32 Shares[] = {64, 64, 55, 45, 45};
    const EngineSoundEntry* const entry = engineOf(id);
    if (!entry) return 0;
    // Two players and volume 200 give 200 * 55 / 64 = 171. More than four players count as four.
    const u32 volume = (word >> 16 & 255) * Shares[std::min<u32>(Game().playerCount, 4)] >> 6;
    word = (word & 0xFF00FFFF) | volume << 16;
    if (SoundVoice* const voice = Sound_UpdateVoiceParams(EngineVoice, u32(id), VoiceDirty::Sound, paramsOf(*entry, word))) Sound_SetWord(*voice, word);
    return 1;
}

void Sound_StopEngine(i32 id) {
    if (engineOf(id)) Sound_StopVoiceOfKind(EngineVoice, u32(id));
}

void Sound_ResetEngineMix() {
    SoundEngineState& s = Sound_State();
    std::fill(std::begin(s.loopHandles), std::end(s.loopHandles), 0);
    std::fill(std::begin(s.otherKartVolumes), std::end(s.otherKartVolumes), 0);
    std::fill(std::begin(s.otherKartPitches), std::end(s.otherKartPitches), 0);
    std::fill(std::begin(s.nearEngines), std::end(s.nearEngines), NearEngine{.seat = -1, .distance = 0, .balance = 128});
}

void Kart_StartPlayerEngines() {
    if (Game().levelId > ids::Level::IronspireKeep) return;  // the remaining levels are menus and scenes
    for (const Driver* driver : Game().drivers) {
        if (!driver || driver->kartFlags & KartFlag::ComputerDriven) continue;
        Sound_StopEngine(Kart_EngineSoundId(driver));  // otherwise an engine that still sounds would be heard twice
        Sound_StartEngine(Kart_EngineSoundId(driver), Sound_Word(0));
    }
}

namespace {
struct EngineTone {
    i32 volume, pitch;
};
}  // namespace

i32 Kart_FullSpeed(const Driver& kart) {
    // Keeps the result above 0, since toneOf and ownPitch divide by it.
    static constexpr i32 Least = 1024;
    return std::max<i32>(kart.stats.speedLow, Least);
}

static i32 engineTarget(const Driver& kart) {
    static constexpr i32 FreeWheels = 3840;
    if (kart.kartState == KartState::Revving) return kart.revLevel;
    const i32 wanted = std::abs(kart.kartFlags & KartFlag::ComputerDriven ? kart.forwardSpeed : kart.speedTarget);  // only a pad sets `speedTarget`
    if (!wanted && !kart.forwardSpeed) return 0;  // the engine idles, even if a bump or a slope lifts the standing kart's wheels off the ground
    const bool grips = kart.kartFlags & KartFlag::OnGround && kart.kartState != KartState::Drifting;
    // With grip the engine follows the mean of wanted and real speed: 8000 wanted at 6000 gives
    // 7000. In the air or in a drift the real speed is left out: 8000 + 3840 = 11840.
    return grips ? (wanted + std::abs(kart.forwardSpeed)) >> 1 : wanted + FreeWheels;
}

// An engine gets louder while `pitchLevel` is far from its target, and quieter otherwise.
static void stepEngine(Driver& kart) {
    static constexpr i32 Steady = 1536, Calmer = 500, Louder = 2000, LoudestLevel = 14000, DriftLevel = 2000;
    const i32 target = engineTarget(kart), before = kart.pitchLevel;
    const i32 pitch = Math_Follow(before, target);
    // Without the limit, a level above 32767 would turn negative in 16 bits, and toneOf would give
    // the idle pitch of 60.
    kart.pitchLevel = i16(std::min(pitch, 0x7FFF));
    // Uses the pitch level from before this step. While the target stays far away, engineLevel
    // climbs from 0 to its top of 14000 in seven calls; near the target it loses 500 a call.
    const i32 change = std::abs(before - target) <= Steady ? -Calmer : Louder;
    kart.engineLevel = i16(std::clamp(kart.engineLevel + change, kart.kartState == KartState::Drifting ? DriftLevel : 0, LoudestLevel));
}

static EngineTone toneOf(const Driver& kart) {
    const i32 full = Kart_FullSpeed(kart), level = kart.engineLevel, pitch = kart.pitchLevel;
    // Volume runs from 130 to 230, pitch from 60 to 170. With a full speed of 10000, levels of
    // 5000 give volume 50 + 130 = 180 and pitch 55 + 60 = 115.
    return {level < full ? level * 100 / full + 130 : 230, pitch <= 0 ? 60 : pitch < full ? pitch * 110 / full + 60 : 170};
}

void Kart_UpdateOtherEngineSound(Driver* kart, const Driver* listener, i32 slot, i32 distance, i32 closing, i32 balance) {
    static constexpr i32 Near = 200, Far = 2000, VolumeStep = 10, PitchStep = 8, MostDoppler = 20;
    stepEngine(*kart);
    const EngineTone tone = toneOf(*kart);
    // Fades in a straight line between the two distances: a tone of 180 at distance 1100 gives 180
    // - 180 * 900 / 1800 = 90.
    const i32 volume = distance >= Far ? 0 : distance > Near ? tone.volume - tone.volume * (distance - Near) / (Far - Near) : tone.volume;
    // A positive closing means that the kart moves away, which lowers the pitch: 80 units since
    // the last call take off 10.
    const i32 pitch = std::min(tone.pitch - std::clamp(closing >> 3, -MostDoppler, MostDoppler), 255);
    i32 &loudness = Sound_State().otherKartVolumes[slot & 3], &glide = Sound_State().otherKartPitches[slot & 3];
    // Here loudness is still the volume of the last call, so this must come before the next line
    // changes it.
    glide = loudness ? std::clamp(pitch, glide - PitchStep, glide + PitchStep) : pitch;  // otherwise a voice that changes to another kart would chirp
    loudness = std::clamp(volume, loudness - VolumeStep, loudness + VolumeStep);
    Sound_UpdateEngine(EngineSound::Others0 + (slot & 3), Sound_Word(loudness, glide, std::clamp(balance, 0, 255), listener->kartFlags & KartFlag::Echo));
}

namespace {
struct Heard {
    Thread* thread = nullptr;
    i32 distance = 0x7FFFFFFF;
    int view = 0;  // the view nearest to the kart

    Driver& kart() const { return *Thread_Object<Driver>(thread); }
};
}  // namespace

static Heard hear(Thread& thread) {
    Heard heard{.thread = &thread};
    // A thread without an instance keeps the largest distance, so EngineSound_UpdateNearest
    // doesn't pick it. At equal distances the lower view wins.
    for (int view = 0; thread.instance && view < Game().playerCount; ++view)
        if (const i32 distance = Sound_DistanceToView(Game().viewRecords[view], *thread.instance); distance < heard.distance) heard = {&thread, distance, view};
    return heard;
}

static void updateNearEngine(i32 slot, const Heard& heard) {
    const Driver* const listener = Game().drivers[heard.view].get();
    if (!listener) return;
    constexpr i32 Step = 10;
    NearEngine& engine = Sound_State().nearEngines[slot];
    // Needs the seat and distance of the last call, so it comes before they are overwritten. If
    // the slot has just taken over another kart, the gap between the two karts' distances would
    // sound like a sudden movement; it counts as 0.
    const i32 closing = engine.seat == heard.kart().driverId ? heard.distance - engine.distance : 0;
    engine.seat = heard.kart().driverId;
    engine.distance = heard.distance;
    engine.balance = Math_StepToward(Sound_BalanceInView(Game().viewRecords[heard.view], *heard.thread->instance), engine.balance, Step);
    Kart_UpdateOtherEngineSound(&heard.kart(), listener, slot, heard.distance, closing, engine.balance);
}

void EngineSound_UpdateNearest() {
    if (!isWholeFrame()) return;
    Heard nearest[2];
    for (Thread* t = Game().threadBuckets[Bucket::Robot].first; t; t = t->sibling) {
        const Heard heard = hear(*t);
        // The former nearest moves to second place: distances 900, 400 and 600 leave 400 and 600.
        if (heard.distance < nearest[0].distance)
            nearest[1] = std::exchange(nearest[0], heard);
        else if (heard.distance < nearest[1].distance)
            nearest[1] = heard;
    }
    for (Thread* t = Game().threadBuckets[Bucket::Robot].first; t; t = t->sibling)
        if (t != nearest[0].thread && t != nearest[1].thread) stepEngine(*Thread_Object<Driver>(t));  // so a kart that comes near has the right pitch already
    const auto hadVoice = [](const Heard& heard, i32 slot) { return heard.thread && heard.kart().driverId == Sound_State().nearEngines[slot].seat; };
    // Keeps a kart in its slot when the two change order, so that its voice, balance and distance
    // carry on. The swap can put an empty entry first, so the loop below tests both.
    if (hadVoice(nearest[0], 1) || hadVoice(nearest[1], 0)) std::swap(nearest[0], nearest[1]);
    for (i32 slot = 0; slot < 2; ++slot)
        if (nearest[slot].thread) updateNearEngine(slot, nearest[slot]);
}

// The pitch also rises above the usual top speed, so that boosts are heard.
static i32 ownPitch(const Driver& kart) {
    static constexpr i32 Rise = 55, Highest = 255;  // above the usual top speed the pitch rises half as steeply as below
    const i32 full = Kart_FullSpeed(kart);
    // With a full speed of 10000 and a pitchLevel of 14000: 170 + 4000 * 55 / 10000 = 192.
    return std::min(toneOf(kart).pitch + std::max(kart.pitchLevel - full, 0) * Rise / full, Highest);
}

void Kart_UpdateEngineSound(Driver* driver) {
    // The voice is updated in every call, but the levels move on whole frames only, since
    // engineLevel changes by a fixed amount per step.
    if (isWholeFrame()) stepEngine(*driver);
    const EngineTone tone = {toneOf(*driver).volume, ownPitch(*driver)};
    const bool isOnPodium = (Game().gameMode2 & ids::GameMode2::FreezePodium) && Game().sceneWord;  // the racers on the podium have no karts
    Sound_UpdateEngine(Kart_EngineSoundId(driver), Sound_Word(isOnPodium ? 0 : tone.volume, tone.pitch, 128, driver->kartFlags & KartFlag::Echo));
}
void Kart_EngineSoundCallback(Thread*, Driver* driver) { Kart_UpdateEngineSound(driver); }
