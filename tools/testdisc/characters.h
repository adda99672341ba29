// The racers: colours and shapes for their karts, figures and portraits.
#pragma once
#include "core/ids/character.h"
#include "parts.h"

enum class Head { Round, Long, Flat, Pointed };
enum class Top { Ears, RoundEars, LongEars, Horns, SideHorns, Mohawk, Ponytail, Crest, TopHat, Cap, Antenna, Antennae, Key, Tuft, Count };
enum class Body { Racer, Buggy, Wedge, Truck };

struct CharacterLook {
    Colour paint, trim;
    Colour suit, skin, top;
    Head head;
    Top onTop;
    Body body;
};
const CharacterLook& Character_Look(ids::CharacterId character);
void Character_SetTints(const CharacterLook& look, Tints& tints);
void Character_AddHead(Mesh& mesh, const CharacterLook& look, const Vec& neck);
void Character_AddDriver(Mesh& mesh, ids::CharacterId character, double steer);  // `steer`: -1 right, 0 straight on, 1 left
Picture Character_Portrait(ids::CharacterId character);
