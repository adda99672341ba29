// What the sixteen racers look like: their portraits and their karts follow it.
#pragma once
#include "core/ids/character.h"
#include "picture.h"

enum class Head { Round, Long, Flat, Pointed };
enum class Top { Ears, Horns, Hair, Cap, Antenna, None };
enum class Body { Racer, Buggy, Wedge, Truck };

struct CharacterLook {
    Colour paint, trim;  // of the kart
    Colour skin, top;
    Head head;
    Top onTop;
    Body body;
};
const CharacterLook& Character_Look(ids::CharacterId character);
Picture Character_Portrait(ids::CharacterId character);
