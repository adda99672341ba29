// Custom racers: a character of the game with another name, look, voice and way to drive. A racer takes part when a seat or a player's
// pick names its mark, and only on a kart of its own character.
#pragma once
#include "core/types.h"
#include "game/engine/sound/racer_voice.h"

#include <string>
#include <vector>

struct Driver;
struct ModelRecord;

inline constexpr std::size_t MostRacers = 64;

struct RacerVoiceFile {
    std::string path;  // empty: the character's own voice
    u32 bytes = 0;
    u8 flags = 0, volume = 0;
    u16 pitch = 0;
    u16 life = 0;  // in 150ths of a second
};
struct RacerFace {  // his portrait
    static constexpr i32 Width = 44, Height = 26;
    u16 colours[16] = {};
    std::vector<u8> pixels;  // two in a byte, the left one in the low half; empty: the character's own portrait
};
struct RacerEntry {
    std::string id;  // stays with the racer wherever he stands in the table
    i32 mark = 0;    // the same as a number: what players' picks and seats keep
    i32 character = 0;
    i32 statsClass = -1;  // EngineClass, -1 the character's
    bool standardFactor = true;
    i32 maskSide = -1;  // 0 villain, 1 helper, -1 the character's
    std::string name, secondName;
    RacerVoiceFile voice[2];
    RacerVoiceSample sample[2] = {};
    RacerFace face;
    std::string modelPath;
    enum class ModelState : u8 { Unknown, Good, Bad } modelState = ModelState::Unknown;
    bool keepsSize = false;  // of its race model
};
std::vector<RacerEntry>& Racers_Table();  // read on the first use
void Racers_Forget();                     // reads it anew at the next use. Not while karts race
void Racers_Outdate();                    // somebody was installed or removed; karts may race now, so only the next choice of racers reads it anew
void Racers_Renew();                      // before that choice
u32 Racers_Generation();                  // counts the times that it was read

// Slots outside the table are plain characters.
i32 Racers_Count();
i32 Racer_Mark(i32 slot);    // others may come and go between a saved game and its return, so it keeps no places in the table
i32 Racer_OfMark(i32 mark);  // -1 when he is gone
i32 Racer_BaseCharacter(i32 slot);
i32 Racer_StatsClass(i32 slot);
bool Racer_StandardFactor(i32 slot);
bool Racer_MaskSide(i32 slot, bool standard);
const char* Racer_Name(i32 slot);            // null without one, as the next
const char* Racer_SecondName(i32 slot);      // for the tables of best times
bool Racer_HasModel(i32 slot);               // one that can be used
ModelRecord* Racer_LoadRaceModel(i32 slot);  // into the level's memory, with which it goes; null when it has none or there is no room, as the next
ModelRecord* Racer_MenuModel(i32 slot);      // stays until some others were asked for
void Racer_ReleaseMenuModels();

void Racer_SetPlayerPick(i32 player, i32 slot);
i32 Racer_PlayerPick(i32 player);  // -1 none
void Racer_SetDriverSlot(i32 driver, i32 slot);

i32 Kart_StatsClassForDriver(i32 driverId, i32 standard);  // the racer's own EngineClass; without one the standard
void RacerVoices_LoadIntoSoundRam();                       // of everybody who races
