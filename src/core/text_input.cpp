/*
 * Edits a caller's buffer in place, at a cursor that counts bytes, while SDL's text input is
 * running. The functions share one state, `g_textEdit`: `TextInput_Begin` fills it and starts the
 * keyboard, edits apply until a result is set, and `TextInput_Stop` clears it. The buffer stays
 * the caller's and must live until then. `length` leaves out the NUL that ends the text, and
 * inserting or deleting moves that NUL along.
 */
#include "core/text_input.h"

#include "core/log.h"
#include "core/one_line.h"
#include "core/types.h"
#include "core/utf8.h"
#include <SDL3/SDL_keyboard.h>
#include <SDL3/SDL_properties.h>
#include <SDL3/SDL_video.h>
#include <algorithm>
#include <cstring>
#include <utility>

TextEdit g_textEdit;

static i64 floorDiv(i64 a, i64 b) { return a / b; }  // for numbers that aren't negative
static i64 ceilDiv(i64 a, i64 b) { return (a + b - 1) / b; }

int TextInput_AreaToWindow(const PixelRect& field, PixelRect& out) {
    const WindowView& view = g_windowView;
    const PixelRect& picture = view.picture;
    int width = 0, height = 0;
    if (view.displayWidth < 1 || view.displayHeight < 1 || picture.empty() || view.pixelWidth < 1 || view.pixelHeight < 1) return 0;
    if (!view.window || !SDL_GetWindowSize(view.window, &width, &height)) return 0;

    const int x0 = std::max(field.x, 0), x1 = std::min(field.x + field.width, view.displayWidth);
    const int y0 = std::max(field.y, 0), y1 = std::min(field.y + field.height, view.displayHeight);
    if (x0 >= x1 || y0 >= y1) return 0;
    // `across` and `down` return positions in the window, multiplied by unitX or unitY. So nothing is rounded before the division below.
    const auto across = [&](int x) {
        return static_cast<i64>(width) * (static_cast<i64>(picture.x) * view.displayWidth + static_cast<i64>(picture.width) * x);
    };
    const auto down = [&](int y) {
        return static_cast<i64>(height) * (static_cast<i64>(picture.y) * view.displayHeight + static_cast<i64>(picture.height) * y);
    };
    const i64 unitX = static_cast<i64>(view.displayWidth) * view.pixelWidth, unitY = static_cast<i64>(view.displayHeight) * view.pixelHeight;
    out.x = static_cast<int>(floorDiv(across(x0), unitX));
    out.y = static_cast<int>(floorDiv(down(y0), unitY));
    // Rounded outwards, so that the area covers the whole field. With a display 320 wide, and
    // picture, pixels and window all 1000 wide from 0, a field from 10 to 20 lies at 31.25 to 62.5
    // in the window. That becomes 31 and 63, a width of 32.
    out.width = static_cast<int>(ceilDiv(across(x1), unitX)) - out.x;
    out.height = static_cast<int>(ceilDiv(down(y1), unitY)) - out.y;
    return 1;
}

static void placeArea(const PixelRect& field) {
    PixelRect area;
    if (!TextInput_AreaToWindow(field, area)) {
        NativeLog_Print("*Text input: no display geometry, leaving the input area unset\n");
        return;
    }
    const SDL_Rect rect = {area.x, area.y, area.width, area.height};
    SDL_SetTextInputArea(g_windowView.window, &rect, 0);
    NativeLog_Print("*Text input: area %d,%d %dx%d (drawable %dx%d, screen keyboard support: %d)\n", area.x, area.y, area.width, area.height,
                    g_windowView.pixelWidth, g_windowView.pixelHeight, SDL_HasScreenKeyboardSupport());
}

static void startKeyboard(bool secret) {
    SDL_Window* window = g_windowView.window;
    const SDL_PropertiesID properties = SDL_CreateProperties();
    if (!properties) {
        SDL_StartTextInput(window);
        return;
    }
    SDL_SetNumberProperty(properties, SDL_PROP_TEXTINPUT_TYPE_NUMBER, secret ? SDL_TEXTINPUT_TYPE_TEXT_PASSWORD_HIDDEN : SDL_TEXTINPUT_TYPE_TEXT);
    SDL_SetNumberProperty(properties, SDL_PROP_TEXTINPUT_CAPITALIZATION_NUMBER, SDL_CAPITALIZE_NONE);
    SDL_SetBooleanProperty(properties, SDL_PROP_TEXTINPUT_AUTOCORRECT_BOOLEAN, false);
    SDL_SetBooleanProperty(properties, SDL_PROP_TEXTINPUT_MULTILINE_BOOLEAN, false);
    SDL_StartTextInputWithProperties(window, properties);
    SDL_DestroyProperties(properties);
}

void TextInput_Begin(char* buffer, int capacity, int x, int y, int width, int height, bool secret) {
    TextEdit& edit = g_textEdit;
    edit = {};
    edit.buffer = buffer;
    edit.capacity = capacity;
    if (capacity > 0) {
        const std::size_t most = static_cast<std::size_t>(capacity - 1);
        // `strnlen` reads no further than `capacity` bytes, so `buffer` may arrive without a NUL.
        // One byte is kept back for the NUL written next: a capacity of 8 leaves room for 7 bytes
        // of text.
        edit.length = edit.cursor = static_cast<int>(Utf8_Cut({buffer, strnlen(buffer, most + 1)}, most).size());
        buffer[edit.length] = 0;
    }
    edit.active = true;
    // Without a window the field is active all the same, and the editing functions work on it.
    if (!g_windowView.window) return;
    placeArea({x, y, width, height});
    startKeyboard(secret);
}

void TextInput_Stop() {
    if (g_textEdit.active && g_windowView.window) SDL_StopTextInput(g_windowView.window);
    g_textEdit = {};
}

int TextInput_IsActive() { return g_textEdit.active; }
TextInputResult TextInput_Result() { return g_textEdit.result; }
int TextInput_Cursor() { return g_textEdit.cursor; }

int TextInput_MarkDirty() {
    if (g_textEdit.active) g_textEdit.dirty = true;
    return g_textEdit.active;
}

// Once a result is set, the field stays active but ignores edits until the next `TextInput_Begin`.
static bool isEditing() { return g_textEdit.active && g_textEdit.result == TextInputResult::None; }

void TextInput_SetResult(TextInputResult result) {
    if (isEditing()) g_textEdit.result = result;
}

static bool continues(char c) { return (static_cast<u8>(c) & 0xC0) == 0x80; }

// Length of the UTF-8 character at `text`, told by its first byte: C3 begins two bytes. If the
// bytes after it are missing or don't continue it, the answer is 1, so that callers still move on.
static int characterBytes(const char* text, int left) {
    const u8 lead = static_cast<u8>(*text);
    const int bytes = (lead & 0xE0) == 0xC0 ? 2 : (lead & 0xF0) == 0xE0 ? 3 : (lead & 0xF8) == 0xF0 ? 4 : 1;
    for (int i = 1; i < bytes; ++i)
        if (i >= left || !continues(text[i])) return 1;
    return bytes;
}

void TextInput_MoveCursor(int direction) {
    TextEdit& edit = g_textEdit;
    if (!isEditing() || !edit.buffer || !direction) return;
    edit.isTypedAnew = false;
    if (direction > 0) {
        const bool inside = edit.cursor >= 0 && edit.cursor < edit.length;
        edit.cursor = inside ? edit.cursor + characterBytes(edit.buffer + edit.cursor, edit.length - edit.cursor) : std::max(edit.length, 0);
        return;
    }
    edit.cursor = std::min(edit.cursor, edit.length);
    // Steps back at least one byte, then past continuation bytes: behind "é" the cursor goes from
    // 2 over 1 to 0. From 0 it becomes -1; the test for `> 0` then ends the loop before the buffer
    // is read, and the `max` restores 0.
    do --edit.cursor;
    while (edit.cursor > 0 && continues(edit.buffer[edit.cursor]));
    edit.cursor = std::max(edit.cursor, 0);
}

void TextInput_JumpCursor(int direction) {
    if (!isEditing()) return;
    g_textEdit.isTypedAnew = false;
    g_textEdit.cursor = direction < 0 ? 0 : std::max(g_textEdit.length, 0);
}

static void cut(int from, int to) {
    TextEdit& edit = g_textEdit;
    // The added 1 takes the NUL along: cutting 1 to 3 from "abcd" moves "d" and the NUL, and
    // leaves "ad".
    std::memmove(edit.buffer + from, edit.buffer + to, static_cast<std::size_t>(edit.length - to + 1));
    edit.length -= to - from;
    edit.cursor = from;
}

static bool dropOldText() {  // true: the whole old text was deleted
    // `std::exchange` stands last, so the flag is used up only when an edit is possible.
    const bool isDropped = isEditing() && g_textEdit.buffer && std::exchange(g_textEdit.isTypedAnew, false);
    if (isDropped) cut(0, g_textEdit.length);
    return isDropped;
}

void TextInput_DeleteBefore() {
    if (dropOldText()) return;
    const int end = std::min(g_textEdit.cursor, g_textEdit.length);
    if (!isEditing() || !g_textEdit.buffer || end < 1) return;
    // `end` is taken before this call, which moves the cursor to the start of the character to
    // delete.
    TextInput_MoveCursor(-1);
    cut(g_textEdit.cursor, end);
}

void TextInput_DeleteAt() {
    if (dropOldText()) return;
    const int start = g_textEdit.cursor;
    if (!isEditing() || !g_textEdit.buffer || start < 0 || start >= g_textEdit.length) return;
    TextInput_MoveCursor(1);
    cut(start, std::min(g_textEdit.cursor, g_textEdit.length));
}

static bool mayBeTyped(std::string_view character) {
    // A stray byte from 0x80 up is refused here, whether `char` is signed or not.
    if (character.size() == 1) return character[0] >= ' ' && character[0] <= '~';
    return g_textEdit.takesAllLetters && Utf8_IsValid(character) && Text_OneLine(character) == character;
}

void TextInput_InsertText(const char* text) {
    TextEdit& edit = g_textEdit;
    if (!isEditing() || !edit.buffer || !text) return;
    edit.cursor = std::clamp(edit.cursor, 0, std::max(edit.length, 0));
    for (std::string_view rest = text; !rest.empty();) {
        const int size = characterBytes(rest.data(), static_cast<int>(rest.size()));
        const std::string_view character = rest.substr(0, static_cast<std::size_t>(size));
        rest.remove_prefix(character.size());
        if (!mayBeTyped(character)) continue;
        // Comes after the check, so a refused character leaves the old text alone. It can also set
        // cursor and length to 0, so the free room and `at` must be worked out afterwards.
        dropOldText();
        if (edit.length + size >= edit.capacity) return;
        char* const at = edit.buffer + edit.cursor;
        std::memmove(at + size, at, static_cast<std::size_t>(edit.length - edit.cursor + 1));
        character.copy(at, character.size());
        edit.length += size;
        edit.cursor += size;
    }
}
