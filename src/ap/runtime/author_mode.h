// Box Author Mode: the player places item boxes on the tracks.
#pragma once
#include "core/types.h"

struct ControllerBlock;

bool ApAuthor_IsOn();
void ApAuthor_SetMode(bool on);  // in a room or solo game the first call warns, and the second one leaves the room or game
struct AuthorTexts {
    const char *first, *second;
};
AuthorTexts ApAuthor_MenuTexts();

void ApAuthor_CapturePad(ControllerBlock& controllers);  // call before the game reads the controllers: removes the buttons that this mode uses
