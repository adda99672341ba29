// The looks of the sixteen racers. Their karts, drivers and portraits are made from them.
#pragma once
#include "core/ids/character.h"
#include "parts.h"

enum class Head { Round, Long, Flat, Pointed };
enum class Top { Ears, RoundEars, LongEars, Horns, SideHorns, Mohawk, Ponytail, Crest, TopHat, Cap, Antenna, Antennae, Key, Tuft, Count };
enum class Body { Racer, Buggy, Wedge, Truck };

struct CharacterLook {
    Colour paint, trim;  // colours of the kart
    Colour suit, skin, top;
    Head head;
    Top onTop;
    Body body;
};
const CharacterLook& Character_Look(ids::CharacterId character);
void Character_SetTints(const CharacterLook& look, Tints& tints);
void Character_AddHead(Mesh& mesh, const CharacterLook& look, const Vec& neck);
void Character_AddDriver(Mesh& mesh, ids::CharacterId character, double steer);  // steer: -1 to 1, from one side to the other
Picture Character_Portrait(ids::CharacterId character);
