// Loaded models and icons, by number and by name.
#pragma once
#include "game/engine/formats/model_format.h"
#include "game/engine/game_state.h"
#include "game/engine/picture/own_tyres.h"
#include "psx/fixed_blocks.h"

struct LevelHeader;

struct DriverPack {  // header of a pack of models; pointers to the models follow, then a 0
    ConsolePtr<IconHeader> icons;
    const ConsolePtr<ModelRecord>* models() const { return reinterpret_cast<const ConsolePtr<ModelRecord>*>(this + 1); }
};

void Models_Clear(GameState& game);
void Models_ClearIndex(GameState& game);                                         // clears GameState::iconTable and iconGroups
void Models_RegisterList(GameState& game, const ConsolePtr<ModelRecord>* list);  // a 0 ends the list
void Models_RegisterLevel(GameState& game, const LevelHeader* level);  // registers the racers' models that were loaded one by one, then the level's models
void Models_RegisterPack(GameState& game, const DriverPack* pack);
// file: start of the level or pack in which the icons lie
void Models_IndexIcons(GameState& game, const LevelHeader* file, ConsolePtr<IconHeader> icons);

// Icon groups that the program puts together. They are part of save states.
struct MadeIconGroups {
    struct Lone {  // a single icon as a group, for particles
        IconGroup group;
        ConsolePtr<IconEntry> icon;
    } lone[5];
    IconGroup groups[17];  // by id of the group
    u32 used;
    ConsolePtr<IconEntry> icons[1340];  // icons of `groups`
    OwnTyres tyres;                     // filled if the disc has none
};
inline MadeIconGroups& Icon_MadeGroups() { return FixedBlock_As<MadeIconGroups, fixed_blocks::Icons>(); }

struct FoundModel {
    ModelRecord* model;  // null if no list has the model
    i32 index;           // position of the model in its list; never read
};
FoundModel Model_FindByName(const char (&name)[16]);

using KartNames = char[16][16];
extern KartNames g_kartNames;                // by character: name of the kart model on this disc; empty: the usual name
ModelRecord* Model_FindKart(i32 character);  // null if the model wasn't loaded
IconEntry* Icon_At(i32 group, i32 number);   // null: the group or the icon is missing
IconEntry* Icon_FindByName(const char* name);
IconGroup* IconGroup_FindByName(const char* name);
IconGroup* IconGroup_ForParticles(i32 number);  // null: the disc has something else under this number
ConsolePtr<IconEntry>* IconGroup_Tyres();       // 17 pictures by angle of view, the program's own if the disc's aren't found
