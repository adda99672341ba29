// Models and icons of the running level, by number and by name.
#pragma once
#include "game/engine/formats/model_format.h"
#include "game/engine/game_state.h"
#include "psx/fixed_blocks.h"

struct LevelHeader;

struct DriverPack {  // the file with the karts and weapons of a race: models behind the word, 0 ends
    ConsolePtr<IconHeader> icons;
    const ConsolePtr<ModelRecord>* models() const { return reinterpret_cast<const ConsolePtr<ModelRecord>*>(this + 1); }
};

void Models_Clear(GameState& game);
void Models_ClearIndex(GameState& game);                                         // icons
void Models_RegisterList(GameState& game, const ConsolePtr<ModelRecord>* list);  // 0 ends; models without an id are left out
void Models_RegisterLevel(GameState& game, const LevelHeader* level);            // the racers that were loaded by themselves come first
void Models_RegisterPack(GameState& game, const DriverPack* pack);
void Models_IndexIcons(GameState& game, const LevelHeader* file, ConsolePtr<IconHeader> icons);  // file: level or pack, for its bounds

// Groups of icons that files do not have as the game wants them. Saved games keep this room.
struct IconRooms {
    struct Lone {  // an icon as a group of one picture, which particles want
        IconGroup group;
        ConsolePtr<IconEntry> icon;
    } lone[5];
    IconGroup groups[17];  // by number
    u32 used;
    ConsolePtr<IconEntry> icons[1400];  // of all these groups
};
inline IconRooms& Icon_Rooms() { return FixedBlock_As<IconRooms, fixed_blocks::Icons>(); }

struct FoundModel {
    ModelRecord* model;  // null when there is none
    i32 index;           // of the list that has it
};
FoundModel Model_FindByName(const char (&name)[16]);

using KartNames = char[16][16];
extern KartNames g_kartNames;                // of the models of the characters, as this disc has them
ModelRecord* Model_FindKart(i32 character);  // null when it was not loaded
IconEntry* Icon_FindByName(const char* name);
IconGroup* IconGroup_FindByName(const char* name);
ConsolePtr<IconEntry>* IconGroup_Tyres();  // by angle of view; null when some are missing
