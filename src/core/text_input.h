// Typing into a text of the program's own, with the keyboard or the system's keyboard on the screen. One text at a time.
#pragma once
#include "core/window_view.h"

enum class TextInputResult { None, Confirmed, Cancelled };

struct TextEdit {
    bool active, fromPad;  // the latter: a pad's button started it
    bool dirty;
    bool takesAllLetters;  // also what the game's font does not have; set after TextInput_Begin
    bool isTypedAnew;      // the first letter takes the place of all that stood there; set after TextInput_Begin
    TextInputResult result;
    int cursor, length, capacity;  // in bytes; the capacity counts the NUL
    char* buffer;
};
extern TextEdit g_textEdit;  // the window's events work on it too

// The field is given in the console's display coordinates, so that a keyboard on the screen leaves it free.
void TextInput_Begin(char* buffer, int capacity, int x, int y, int width, int height, bool secret);
void TextInput_Stop();
int TextInput_AreaToWindow(const PixelRect& field, PixelRect& out);

int TextInput_IsActive();
TextInputResult TextInput_Result();
int TextInput_Cursor();
int TextInput_MarkDirty();
void TextInput_SetResult(TextInputResult result);  // the first one counts
void TextInput_MoveCursor(int direction);          // by one character
void TextInput_JumpCursor(int direction);          // to the start or the end
void TextInput_DeleteBefore();                     // one character
void TextInput_DeleteAt();
void TextInput_InsertText(const char* text);  // what the game's font can show of it, unless the text takes all letters

// Answered in app/input_events.cpp
// Asked of the window's events: keys pressed outside of such a text, as scancodes in their order, each once; 0 when there is none.
int Input_TakeTypedKey();
