// Draws texts that stay in their box: cut, scrolled or wrapped. Also names the buttons in prompts as on the player's device. ot: entry of the ordering table to
// draw into, null for the menus' entry.
#pragma once
#include "core/types.h"

#include <string>
#include <string_view>

struct PrimArena;

enum class TextMode { Cut, Cycle, OnePass };  // Cycle: a long text scrolls again and again; OnePass: once
namespace ScrollSlot {                        // numbers under which scrolling texts keep their positions
enum Type : i32 {
    Hint1 = 1,
    Hint2 = 2,
    SoloPlayers = 3,
    Line2 = 4,
    Line1 = 5,
    ShopRow = 6,
    Footer = 7,
    Feed0 = 9,
    PlainText = 14,
    Block = 15,
    LineSet = 16,
    PlainCycle = 17,
    Card0 = 18,  // first of ten numbers: for the lines of a card, or for the racers' names in the character selection
    Notice = 28,
    None = 29
};
}

struct TextBox {
    i32 x, y, width;
    i32 font;
    u32 flags = 0;  // colour and alignment, as for `Font_DrawString`
    TextMode mode = TextMode::Cut;
    i32 slot = ScrollSlot::None;
};
void UiText_DrawClipped(std::string_view text, const TextBox& box, u32* ot = nullptr);

// In the big font if the text fits into three lines, otherwise in the small font.
void UiText_DrawWrappedBlock(const char* text, i32 x, i32 y, i32 width);
// In the big font if the text fits into one line, otherwise in up to three small lines. Returns how much higher than one big line the text is.
i32 UiText_DrawWrappedShort(const char* text, i32 x, i32 y, i32 width);

void UiText_DrawPlainText(std::string_view utf8, i32 x, i32 y, i32 width, TextMode mode);  // for texts by strangers: replaces accents and button signs
void UiText_DrawNoticeBox(const char* title, const char* message, const char* line3, const char* line4, const char* prompt);
std::string UiText_MapPadGlyphs(std::string_view prompt);  // adapts signs such as '*' for cross to the first player's device
std::string UiText_MapGlyphsOf(i32 device, std::string_view prompt);
std::string UiText_WithPadLetters(i32 device, std::string text);  // with `deviceAwareLabels`, replaces signs such as '*' by the gamepad's letters

i32 UiText_ScrollOffset(TextMode mode, i32 excess, i32 elapsedMs);  // `excess`: width of the text beyond the box
