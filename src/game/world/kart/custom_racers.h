// Custom racers: characters with another name, look, voice and way to drive. They don't take part in adventures.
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
struct RacerFace {
    static constexpr i32 Width = 44, Height = 26;
    u16 colours[16] = {};
    std::vector<u8> pixels;  // two pixels in a byte, the left one in the low half; empty: the character's own portrait
};
struct RacerEntry {
    std::string id;  // stays the same, while the racer's slot may change
    i32 mark = 0;    // hash of `id`; the players' choices and the race's seats store this number, not the slot
    i32 character = 0;
    i32 statsClass = -1;  // EngineClass, -1: the character's
    bool standardFactor = true;
    i32 maskSide = -1;  // the mask that protects the racer: 0 villain, 1 helper, -1: the character's
    std::string name, secondName;
    RacerVoiceFile voice[2];
    RacerVoiceSample sample[2] = {};
    RacerFace face;
    std::string modelPath;
    enum class ModelState : u8 { Unknown, Good, Bad } modelState = ModelState::Unknown;
    bool keepsSize = false;  // true: the model isn't shrunk to the size of the game's karts
};
std::vector<RacerEntry>& Racers_Table();  // the first call reads the installed racers
void Racers_Forget();                     // makes the next `Racers_Table` read the racers anew; not allowed while karts race
void Racers_Outdate();                    // call when the installed racers have changed
void Racers_Renew();                      // applies `Racers_Outdate`; call before players choose racers
u32 Racers_Generation();                  // changes when the table was read anew

// slot: position in the table; any other number stands for a plain character.
i32 Racers_Count();
i32 Racer_Mark(i32 slot);    // -1: a plain character. Saved states store marks, since slots may change
i32 Racer_OfMark(i32 mark);  // -1: no installed racer has this mark
i32 Racer_BaseCharacter(i32 slot);
i32 Racer_StatsClass(i32 slot);
bool Racer_StandardFactor(i32 slot);
bool Racer_MaskSide(i32 slot, bool standard);
const char* Racer_Name(i32 slot);            // null: a plain character, or no name
const char* Racer_SecondName(i32 slot);      // name in the tables of best times; null: none
bool Racer_HasModel(i32 slot);               // the first call reads and checks the file
ModelRecord* Racer_LoadRaceModel(i32 slot);  // loads into the level's memory; null: no valid model, or not enough memory
ModelRecord* Racer_MenuModel(i32 slot);      // may be null; later calls for other racers may free the model
void Racer_ReleaseMenuModels();

void Racer_SetPlayerPick(i32 player, i32 slot);
i32 Racer_PlayerPick(i32 player);  // slot of the player's custom racer; -1: none
void Racer_SetDriverSlot(i32 driver, i32 slot);

i32 Kart_StatsClassForDriver(i32 driverId, i32 standard);  // EngineClass of the driver's custom racer; `standard` without one
// call when a race begins and after loading a saved state
void RacerVoices_LoadIntoSoundRam();
