/*
 * Sorts requests for characters' spoken lines: some are dropped, short cries may play at once as
 * sound effects, and the rest wait in a queue for the streamed track. A request passes a chance
 * test and then `decide`, which looks at the time since the character's last line and at who is
 * speaking. `VoiceLine_Tick` later takes the oldest waiting line when the stream is free. Nodes
 * move between the free list and the queue, and the mask of waiting kinds has to change together
 * with the queue.
 */
#include "game/engine/sound/voice_request.h"
#include "core/ids/game_mode.h"
#include "core/ids/sound.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"
#include "game/engine/sound/racer_voice.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_state.h"
#include "game/engine/sound/xa.h"

namespace {
using namespace ids;

constexpr i32 Pause = 60;  // in 1/30 s; for this long after a character's line, requests for lines of the same character are dropped
constexpr i32 AlwaysKinds = 7;
constexpr i32 LastListener = VoiceLineEveryone;

bool isSpeaking(i32 character) {
    const SoundEngineState& s = Sound_State();
    return Globals().xaState && s.xaCategory == XaCategory::Voice && s.lastVoiceEvent.character == character;
}

void playNow(i32 priority, i32 character) {
    const i32 driver = Sound_State().speakingDriver;
    Globals().voiceLineLastFrame[character] = Game().frameClock;
    u32 handle = 0;
    if (driver >= 0 && priority <= 1 && RacerVoice_Play(Kart_RacerSlotForDriver(driver), priority != 0, character, SoundOnce, &handle)) return;
    Sound_PlayEffect(character + (priority ? Sound::VoiceB : Sound::VoiceA), SoundOnce, SoundWordDefault);
}

::VoiceLine* takeNode() {
    // With no free node, the oldest waiting line is given up and its node is used again, so a new
    // request displaces an old one.
    void* const free = List_PopBack(Sound_State().freeVoiceLines);
    return free ? static_cast<::VoiceLine*>(free) : VoiceLine_TakeOldest();
}

void queue(i32 kind, i32 character, i32 value) {
    GameGlobals& g = Globals();
    for (const ::VoiceLine* line = g.voiceLineQueued.first.as<::VoiceLine>(); line; line = line->next)
        if (line->kind == kind && line->character == character) return;
    ::VoiceLine* const line = takeNode();
    if (!line) return;
    g.voiceLineQueuedKinds[character] |= 1u << kind;
    line->kind = u8(kind);
    line->character = u8(character);
    line->value = i16(value);
    line->frame = Game().frameClock;
    List_PushFront(g.voiceLineQueued, line);
}

bool dropsByChance(i32 kind, i32 character) {
    if (kind <= AlwaysKinds) return false;
    const bool waits = Globals().voiceLineQueuedKinds[character] >> kind & 1;
    // Any bit that the mask leaves drops the request: about one in 4 passes, or one in 8 while a
    // line of this kind and character already waits.
    return SoundRng_Next() & (waits ? 7 : 3);
}

enum class Answer { Drop, Play, Queue };
Answer decide(i32 priority, i32 character) {
    const GameGlobals& g = Globals();
    // The unsigned subtraction stays right when the frame clock wraps. If `pause` is 60 frames, a
    // request after 59 is dropped, and one after exactly 60 is queued unless blocked. From 61 on,
    // a blocked character may still give a short cry, but no line of higher priority.
    const u32 elapsed = Game().frameClock - g.voiceLineLastFrame[character], pause = u32(frames(Pause));
    const bool blocked = !g.voiceLineEnabled || isSpeaking(character);
    if (elapsed < pause || (elapsed == pause && blocked)) return Answer::Drop;
    if (elapsed == pause) return Answer::Queue;
    if (blocked) return priority > 1 ? Answer::Drop : Answer::Play;
    if (priority > 1) return Answer::Queue;
    const bool later = g.soundRandom & 8;
    SoundRng_Next();
    return later ? Answer::Queue : Answer::Play;
}
}  // namespace

void VoiceLine_Request(i32 kind, i32 character, i32 value) {
    if ((Game().gameMode & GameMode::RaceOver) || dropsByChance(kind, character)) return;
    const i32 priority = Xa_VoiceRow(kind);  // 0 or 1: a short cry, which may be played immediately; above 1: a line that is never played immediately
    switch (decide(priority, character)) {
    case Answer::Drop: return;
    case Answer::Play: return playNow(priority, character);
    case Answer::Queue: return queue(kind, character, value);
    }
}

::VoiceLine* VoiceLine_TakeOldest() {
    GameGlobals& g = Globals();
    auto* const line = static_cast<::VoiceLine*>(List_PopBack(g.voiceLineQueued));
    // `queue` refuses duplicates, so clearing this bit can't hide a second waiting line of the
    // same kind. The node now belongs to the caller, who has to fill it again or return it to the
    // free list.
    if (line) g.voiceLineQueuedKinds[line->character & 15] &= ~(1u << (line->kind & 31));
    return line;
}

void VoiceLine_RequestChecked(i32 kind, i32 character, i32 value) {
    if (u32(kind) < u32(VoiceLineKinds) && u32(character) < u32(CharacterCount) && u32(value) <= u32(LastListener)) VoiceLine_Request(kind, character, value);
}

void VoiceLine_RequestForDriver(i32 kind, const Driver* driver, i32 value) {
    const i32 seat = driver->driverId;
    if (seat >= i32(std::size(Globals().characterIds))) return;
    // `playNow` reads this seat to try the racer's own voice first. It holds only during the call,
    // so a line that goes to the queue doesn't keep it.
    Sound_State().speakingDriver = seat;
    VoiceLine_RequestChecked(kind, Globals().characterIds[seat], value);
    Sound_State().speakingDriver = -1;
}

// The mask greets the player before a race with one player. False: no greeting begins.
static bool greet() {
    constexpr i32 Wait = 30;
    SoundEngineState& s = Sound_State();
    if (Game().playerCount != 1 || Game().startCountdown <= 0 || s.voiceQueueFlag || ++s.voiceQueueTimer < frames(Wait)) return false;
    s.voiceQueueFlag = 1;  // AudioEvent::VoicesOn clears the flag, so that there is one greeting before each race
    Xa_Speak(XaCategory::Extra, Driver_HasHelperMask(0) ? XaExtra::GreetHelper : XaExtra::GreetVillain);
    return true;
}

void VoiceLine_Tick() {
    GameGlobals& g = Globals();
    if (!g.voiceLineEnabled) return;
    if (g.voiceLineBusy > 0) --g.voiceLineBusy;
    if (g.voiceLineBusy > 1 || g.xaState || greet()) return;
    ::VoiceLine* const line = VoiceLine_TakeOldest();
    if (!line) return;
    Xa_PlayVoiceLine(line);
    g.voiceLineLastFrame[line->character & 15] = Game().frameClock;
    // The node can be given back here because `Xa_PlayVoiceLine` has stored a copy of the line.
    List_PushFront(Sound_State().freeVoiceLines, line);
}
