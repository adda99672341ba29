// Custom racers: characters of the game with another name, look, voice and way to drive. They don't take part in adventures. `Kart_RacerSlotForDriver` finds
// the custom racer of a driver.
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
    u16 life = 0;  // duration in 150ths of a second
};
struct RacerFace {  // portrait in 16 colours, for menus and the race display
    static constexpr i32 Width = 44, Height = 26;
    u16 colours[16] = {};
    std::vector<u8> pixels;  // two pixels in a byte, the left one in the low half; empty: the character's own portrait
};
struct RacerEntry {
    std::string id;  // identifies the racer for good, while its slot may change whenever racers are installed or removed
    i32 mark = 0;    // hash of `id`; the players' choices and the race's seats store this number, not the slot
    i32 character = 0;
    i32 statsClass = -1;  // EngineClass; -1: the character's
    bool standardFactor = true;
    i32 maskSide = -1;  // the mask that protects the racer: 0 villain, 1 helper, -1: the character's
    std::string name, secondName;
    RacerVoiceFile voice[2];
    RacerVoiceSample sample[2] = {};
    RacerFace face;
    std::string modelPath;
    enum class ModelState : u8 { Unknown, Good, Bad } modelState = ModelState::Unknown;
    bool keepsSize = false;  // true: models aren't shrunk to the size of the game's karts; nothing sets this field
};
std::vector<RacerEntry>& Racers_Table();  // the first call reads the installed racers
void Racers_Forget();                     // makes the next call of Racers_Table read everything again. Not allowed while karts race
void Racers_Outdate();                    // call when a racer was installed, removed or switched on or off; the table is read again after the next Racers_Renew
void Racers_Renew();                      // renews the table after Racers_Outdate; call before players choose racers
u32 Racers_Generation();                  // number of times that the table was read; if it has changed, the racers' portraits have to be loaded again

// slot: position in the table. A slot outside the table stands for a plain character.
i32 Racers_Count();
i32 Racer_Mark(i32 slot);    // RacerEntry::mark, -1 for a plain character. Saved states need it, since positions in the table change when racers are installed
i32 Racer_OfMark(i32 mark);  // -1 if no installed racer has this mark
i32 Racer_BaseCharacter(i32 slot);
i32 Racer_StatsClass(i32 slot);
bool Racer_StandardFactor(i32 slot);
bool Racer_MaskSide(i32 slot, bool standard);
const char* Racer_Name(i32 slot);            // null if the slot stands for a plain character, or if the racer has no name
const char* Racer_SecondName(i32 slot);      // name in the tables of best times; null if there is none
bool Racer_HasModel(i32 slot);               // true: the racer has a valid model; the first call reads and checks the file
ModelRecord* Racer_LoadRaceModel(i32 slot);  // loads into the level's memory; null without a valid model or enough memory
ModelRecord* Racer_MenuModel(i32 slot);      // may be null; the model stays loaded until eight others were asked for, or all are released
void Racer_ReleaseMenuModels();

void Racer_SetPlayerPick(i32 player, i32 slot);
i32 Racer_PlayerPick(i32 player);  // slot of the player's custom racer; -1: none
void Racer_SetDriverSlot(i32 driver, i32 slot);

i32 Kart_StatsClassForDriver(i32 driverId, i32 standard);  // EngineClass of the driver's custom racer; `standard` without one
// call when a race begins and after loading a saved state. A voice without a sound file, or without room in the sound memory, stays the character's own
void RacerVoices_LoadIntoSoundRam();
