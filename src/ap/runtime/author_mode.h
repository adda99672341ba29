// Box Author Mode: the player places item boxes on the tracks and can export them to share them. While this mode is on, no room can be joined, and a separate
// file of boxes is used.
#pragma once
#include "core/types.h"

struct ControllerBlock;

bool ApAuthor_IsOn();
void ApAuthor_SetMode(bool on);  // in a room or solo game the first call only warns the player; the second one leaves it and turns the mode on
struct AuthorTexts {
    const char *first, *second;
};
AuthorTexts ApAuthor_MenuTexts();

void ApAuthor_CapturePad(ControllerBlock& controllers);  // call before the game reads the controllers: removes the buttons that this mode uses
