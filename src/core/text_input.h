// Lets the player type into a text field of the program.
#pragma once
#include "core/window_view.h"

enum class TextInputResult { None, Confirmed, Cancelled };

struct TextEdit {
    bool active;
    bool dirty;
    bool takesAllLetters;  // also accepts letters that the game's font doesn't have; set after `TextInput_Begin`
    bool isTypedAnew;      // the first change replaces the whole old text, unless the cursor was moved before; set after `TextInput_Begin`
    TextInputResult result;
    int cursor, length, capacity;  // in bytes; `capacity` counts the NUL
    char* buffer;
};
extern TextEdit g_textEdit;  // the text field that the player types into

// The rectangle is the field's place in the console's picture, which an on-screen keyboard should leave free.
void TextInput_Begin(char* buffer, int capacity, int x, int y, int width, int height, bool secret);
void TextInput_Stop();
int TextInput_AreaToWindow(const PixelRect& field, PixelRect& out);

int TextInput_IsActive();
TextInputResult TextInput_Result();
int TextInput_Cursor();
int TextInput_MarkDirty();
void TextInput_SetResult(TextInputResult result);  // ignored after the player has confirmed or cancelled
void TextInput_MoveCursor(int direction);          // -1: back, 1: forward
void TextInput_JumpCursor(int direction);          // -1: to the start, 1: to the end
void TextInput_DeleteBefore();                     // deletes one character, or the whole text if `isTypedAnew` is set
void TextInput_DeleteAt();
void TextInput_InsertText(const char* text);  // inserts only printable ASCII characters, and others if `takesAllLetters` is set

// Answered in app/input_events.cpp
// The next key that was pressed while no text was being typed, as a scancode. Each key press is returned once. 0: no more keys.
int Input_TakeTypedKey();
