// The program's own pictures of a tyre, for discs on which nothing looks like them.
#pragma once
#include "game/engine/formats/icon_format.h"

struct OwnTyres {
    ConsolePtr<IconEntry> list[17];  // as `IconGroup_Tyres` returns them
    IconEntry icons[17];
};
void OwnTyres_Fill(OwnTyres& tyres);  // also loads the pictures, if they aren't loaded yet
