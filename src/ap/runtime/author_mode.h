// Box Author Mode: whoever drives puts item boxes onto the tracks, and hands the file in. No room can be joined while it is on, and its file is one of its own.
#pragma once
#include "core/types.h"

struct ControllerBlock;

bool ApAuthor_IsOn();
void ApAuthor_SetMode(bool on);  // with a room only the second wish counts: it ends the connection
struct AuthorTexts {
    const char *first, *second;
};
AuthorTexts ApAuthor_MenuTexts();

void ApAuthor_CapturePad(ControllerBlock& controllers);  // before the game reads them: takes its own buttons away
