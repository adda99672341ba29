/*
 * Fits texts into a given width: a text that is too wide is cut with dots, scrolled or wrapped
 * into lines. The wrapping functions choose a font and line breaks first and then pass each line
 * to `UiText_DrawClipped`, which measures it and draws, cuts or scrolls it. Scrolling keeps its
 * time in `s_scrolls`, one clock for each slot, and depends on the text being drawn in every
 * frame. A second part replaces the button symbols in prompts with the names of the keys or
 * buttons that the player really uses.
 */
#include "menu/text/ui_text.h"

#include "core/ids/icon.h"
#include "core/settings.h"
#include "core/text.h"
#include "core/text_input.h"
#include "game/asks/menus.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/text/game_text.h"
#include "psx/gpu/draw_env_packet.h"
#include "psx/pad/binding_names.h"
#include "psx/pad/controls.h"
#include "tracks/store/track_title.h"

#include <SDL3/SDL_gamepad.h>
#include <SDL3/SDL_scancode.h>
#include <algorithm>
#include <initializer_list>
#include <iterator>

using namespace ids;

namespace {
constexpr i32 Middle = 256, CharacterBytes = 52, ClipBytes = 128;
constexpr u32 AlignBits = TextColour::AlignCentre | TextColour::AlignRight, SmallCentred = TextColour::AlignCentre | TextColour::White;

u32* layer(u32* ot) { return ot ? ot : Game().drawBuffer->menuOtEntry.get(); }
i32 widthOf(std::string_view text, i32 font) { return Font_ShownWidth(text, font); }

// The arena counts in 32-bit words, hence the factor 4. Space is reserved by a fixed estimate per
// character: 10 characters need 520 bytes. Callers leave the text out if this fails, as drawing it
// could write past the end of the arena.
bool hasSpace(std::size_t characters, i32 more = 0) {
    const PrimArena& arena = Game().drawBuffer->primitives;
    return (arena.end - arena.cursor) * 4 >= i32(characters) * CharacterBytes + more;
}

// The copy adds the final zero that `Font_DrawString` needs; a view may be a piece from the middle
// of a longer text.
void draw(std::string_view text, i32 x, i32 y, i32 font, u32 flags, u32* ot) { Font_DrawString(std::string(text).c_str(), x, y, font, flags, ot); }

// Clock of one scrolling text. `text` is a hash, so no pointer to the caller's string is kept. Two
// different texts in the same slot would restart each other's clock in each frame and never move.
struct Scroll {
    std::size_t text;
    i32 width, frame, vsyncs, elapsedMs, remainder;
    u8 players;
    bool valid;
};
Scroll s_scrolls[ScrollSlot::None];

// How long the text has been shown unchanged, in milliseconds. Of a slow frame, at most 64 ms count.
i32 elapsedFor(i32 slot, std::string_view text, i32 width) {
    constexpr i32 MostVsyncs = 4, MostMs = 64, VsyncsPerSecond = 60;
    if (slot < 0 || slot >= ScrollSlot::None) return 0;
    Scroll& s = s_scrolls[slot];
    const GameState& game = Game();
    const std::size_t hash = std::hash<std::string_view>()(text);
    const i32 frame = Globals().frameCounter;
    // The clock goes on if the text was last drawn in this frame or the one before; a gap of one
    // frame starts it anew. A second call in the same frame changes nothing, so a text and its
    // shadow get the same offset.
    const bool goesOn = s.valid && s.text == hash && s.width == width && s.players == game.playerCount && (frame == s.frame || frame == s.frame + 1);
    if (!goesOn) {
        s = {hash, width, frame, game.vsyncCount, 0, 0, game.playerCount, true};
    } else if (frame != s.frame) {
        // One vsync is 1000/60 ms, which isn't a whole number, so the remainder is carried over:
        // three frames of one vsync give 16, 17 and 17 ms, together 50. If the vsync counter has
        // gone backwards, the frame counts as `MostVsyncs`.
        const i32 passed = game.vsyncCount - s.vsyncs, sum = (passed < 0 ? MostVsyncs : std::min(passed, MostVsyncs)) * 1000 + s.remainder;
        s.elapsedMs += std::min(sum / VsyncsPerSecond, MostMs);
        s.remainder = sum % VsyncsPerSecond;
        s.frame = frame;
        s.vsyncs = game.vsyncCount;
    }
    return s.elapsedMs;
}

// Limits drawing to `box`; null ends the limit. The packet added last is drawn first, so the end of the limit is added before the text.
void addClip(u32* ot, const ScreenRect* box) {
    DisplayBuffer& buffer = *Game().drawBuffer;
    if (buffer.primitives.cursor + DrawEnvPacketWords > buffer.primitives.end.get()) return;
    DrawEnv environment = buffer.draw;
    // Without this, the packet would fill its area with the background colour and wipe out what is
    // already drawn there.
    environment.clearBackground = 0;
    if (box) {
        // `box` is relative to the screen, while the clip area is a place in video memory, so the
        // buffer's own origin is added.
        environment.clip[0] = i16(environment.clip[0] + box->x);
        environment.clip[1] = i16(environment.clip[1] + box->y);
        environment.clip[2] = box->width;
        environment.clip[3] = box->height;
    }
    u32* const packet = buffer.primitives.cursor;
    buffer.primitives.cursor = packet + DrawEnvPacketWords;
    DrawEnv_FillPacket(packet, environment);
    GpuShim_AddPrim(ot, packet);
}

void drawScrolled(std::string_view text, const TextBox& box, i32 left, i32 offset, u32* ot) {
    const DrawEnv& screen = Game().drawBuffer->draw;
    const i32 top = std::max(box.y - 2, 0), bottom = std::min<i32>(box.y - 2 + (box.font == Font::Big ? 21 : 16), screen.clip[3]);
    const i32 from = std::max(left, 0), to = std::min<i32>(left + box.width, screen.clip[2]);
    if (from >= to || top >= bottom) return;
    // Leaves out characters that lie wholly outside the box, to save arena space; at least one
    // stays. If each were 10 wide, offset 25 and box width 50 would leave characters 2 to 7, which
    // cover 20 to 80 of the text; the clip trims the rest.
    std::size_t first = 0, end = text.size();
    while (first + 1 < end && widthOf(text.substr(0, first + 1), box.font) <= offset) ++first;
    while (end > first + 1 && widthOf(text.substr(0, end - 1), box.font) >= offset + box.width) --end;
    if (!hasSpace(end - first, ClipBytes)) return;
    const ScreenRect clip = {i16(from), i16(top), i16(to - from), i16(bottom - top)};
    addClip(ot, nullptr);
    // `x` is now the left edge of the first character kept, so the alignment bits must go. In the
    // example above it is `left` - 25 + 20, which is 5 left of the box.
    draw(text.substr(first, end - first), left - offset + widthOf(text.substr(0, first), box.font), box.y, box.font, (box.flags & ~AlignBits) | Font_IsClipped,
         ot);
    addClip(ot, &clip);
}

void drawCut(std::string_view text, const TextBox& box, u32* ot) {
    const std::string whole(text);
    const std::size_t kept = std::size_t(Font_CharsThatFit(whole.c_str(), box.width, box.font));
    // In a box narrower than the dots themselves, they are left out.
    const bool dots = widthOf("...", box.font) <= box.width;
    Font_NoteCut(text);
    // The 3 stands for the dots.
    if (!hasSpace(kept + 3)) return;
    draw(whole.substr(0, kept) + (dots ? "..." : ""), box.x, box.y, box.font, box.flags, ot);
}

struct Layout {
    WrappedText lines;
    i32 font;
    // Counts a gap of 2 between lines, but none after the last: three lines of height 8 give 28.
    // An empty layout still has the height of one line. `drawLines` must step by the same
    // distance.
    i32 height() const {
        const i32 line = Font_Metrics(font).lineHeight;
        return line + std::max(lines.lineCount - 1, 0) * (line + 2);
    }
};
struct Attempt {
    i32 font, lines;
};

Layout wrap(const char* text, i32 width, i32 font, i32 lines, bool breakWords = false) {
    return {Text_WrapLines(
                text, width, [font](std::string_view part) { return widthOf(part, font); }, lines, breakWords),
            font};
}

// If the text fits none of the `attempts`, each line gets as much as fits.
Layout layOut(const char* text, i32 width, std::initializer_list<Attempt> attempts) {
    // The attempts go from most to least wanted, and the first without overflow wins. The last
    // resort below may break words and can still overflow.
    for (const Attempt& attempt : attempts)
        if (const Layout layout = wrap(text, width, attempt.font, attempt.lines); !layout.lines.overflow) return layout;
    return wrap(text, width, Font::Small, WrappedText::MostLines, true);
}
Layout layOutBlock(const char* text, i32 width) { return layOut(text, width, {{Font::Big, 3}, {Font::Small, 6}}); }

void drawLines(const char* text, const Layout& layout, i32 x, i32 y, i32 width, i32 slot, u32 flags = TextColour::AlignCentre) {
    for (i32 i = 0; i < layout.lines.lineCount; ++i, y += Font_Metrics(layout.font).lineHeight + 2) {
        std::string_view line = layout.lines.lines[std::size_t(i)];
        // The last line is extended to the end of the whole text. It is then normally too wide, so
        // that `UiText_DrawClipped` ends it in dots. This works because the lines are views into
        // `text`, which must therefore outlive the layout.
        if (layout.lines.overflow && i == layout.lines.lineCount - 1) line = std::string_view(text).substr(std::size_t(line.data() - text));
        UiText_DrawClipped(line, {x, y, width, layout.font, flags, TextMode::Cut, slot});
    }
}
}  // namespace

// `excess` must be above 0; `UiText_DrawClipped` makes sure of that.
i32 UiText_ScrollOffset(TextMode mode, i32 excess, i32 ms) {
    if (mode == TextMode::Cycle) {
        constexpr i32 Hold = 1500, MsPerPoint = 25, Rest = 1000;
        // The text waits, moves, rests at its end and jumps back. An excess of 40 makes a round of
        // 3500 ms: offset 0 until 1500, 20 at 2000, 40 from 2500 on.
        const i32 now = ms % (excess * MsPerPoint + Hold + Rest);
        return now <= Hold ? 0 : std::min(excess, (now - Hold) / MsPerPoint);
    }
    constexpr i32 Hold = 500, Way = 1800;
    // Here the way takes 1800 ms whatever its length, and the text then stays at its end. With an
    // excess of 90, 1400 ms give 45. The product is 64 bits wide so that it can't overflow.
    return mode == TextMode::Cut || ms <= Hold ? 0 : std::min(excess, i32(i64(ms - Hold) * excess / Way));
}

void UiText_DrawClipped(std::string_view text, const TextBox& box, u32* ot) {
    if (text.empty() || box.width < 1) return;
    ot = layer(ot);
    const i32 width = widthOf(text, box.font), excess = width - box.width;
    // The clock is asked for before it is known whether the text fits, so a short text also takes
    // over its slot and restarts it.
    const i32 elapsed = box.mode == TextMode::Cut ? 0 : elapsedFor(box.slot, text, box.width);
    if (excess <= 0) {
        if (hasSpace(text.size())) draw(text, box.x, box.y, box.font, box.flags, ot);
        return;
    }
    // `box.x` is the middle, right or left edge, depending on the flags. Scrolling needs the left
    // one: a centred box at 256 with width 100 starts at 206.
    const i32 left = box.flags & TextColour::AlignCentre ? box.x - box.width / 2 : box.flags & TextColour::AlignRight ? box.x - box.width : box.x;
    if (box.mode == TextMode::Cut)
        drawCut(text, box, ot);
    else
        drawScrolled(text, box, left, UiText_ScrollOffset(box.mode, excess, elapsed), ot);
}

// Uses the same layout as `UiText_DrawWrappedAbove`, so a caller can learn its rise without
// drawing.
i32 Text_WrapOverflow(const char* text, i32 width) { return layOutBlock(text, width).height() - Font_Metrics(Font::Big).lineHeight; }

i32 UiText_DrawWrappedAbove(const char* text, i32 x, i32 baseline, i32 width) {
    const Layout layout = layOutBlock(text, width);
    // The block grows upwards: its lower end stays where that of a single big line at `baseline`
    // would be.
    const i32 rise = layout.height() - Font_Metrics(Font::Big).lineHeight;
    drawLines(text, layout, x, baseline - rise, width, ScrollSlot::LineSet);
    return rise;
}

i32 UiText_DrawWrappedShort(const char* text, i32 x, i32 y, i32 width) {
    constexpr i32 MostLines = 3;
    Layout layout = layOut(text, width, {{Font::Big, 1}, {Font::Small, MostLines}});
    // The last resort of `layOut` may return more than three lines. The surplus is dropped, and
    // `overflow` is set so that `drawLines` ends the third line in dots.
    if (layout.lines.lineCount > MostLines) {
        layout.lines.lineCount = MostLines;
        layout.lines.overflow = true;
    }
    drawLines(text, layout, x, y, width, ScrollSlot::LineSet);
    return std::max(layout.height() - Font_Metrics(Font::Big).lineHeight, 0);
}

void UiText_DrawWrappedBlock(const char* text, i32 x, i32 y, i32 width) { drawLines(text, layOutBlock(text, width), x, y, width, ScrollSlot::Block); }

void UiText_DrawPlainText(std::string_view utf8, i32 x, i32 y, i32 width, TextMode mode) {
    std::string text = Text_Foreign(utf8);
    // Line feeds and tabs become spaces, because this text has to stay on one line.
    for (char& c : text)
        if (c < ' ') c = ' ';
    UiText_DrawClipped(text, {x, y, width, Font::Small, SmallCentred, mode, mode == TextMode::OnePass ? ScrollSlot::PlainCycle : ScrollSlot::PlainText});
}

// Null leaves a text out.
void UiText_DrawNoticeBox(const char* title, const char* message, const char* line3, const char* line4, const char* prompt) {
    constexpr i32 Width = 392, MostLines = 3, Top = 70, Height = 100, PromptLine = 150;
    struct {
        const char* text;
        i32 y;
        Layout layout = {};
        // Height beyond the one line that the fixed positions allow for. A text left out has no
        // lines and adds nothing.
        i32 more() const { return layout.lines.lineCount ? layout.height() - Font_Metrics(Font::Small).lineHeight : 0; }
    } texts[] = {{title, 80}, {message, 96}, {line3, 110}, {line4, 124}};
    i32 more = 0;
    for (auto& each : texts) {
        if (each.text) each.layout = wrap(each.text, Width, Font::Small, MostLines);
        more += each.more();
    }
    // The box grows by half of `more` at each end. If the message takes three lines of height 8,
    // `more` is 20: the title moves up from 80 to 70, the message to 86, and the texts after it
    // move down by 10.
    i32 down = -more / 2;
    for (const auto& each : texts) {
        drawLines(each.text, each.layout, Middle, each.y + down, Width, ScrollSlot::None, SmallCentred);
        down += each.more();
    }
    if (prompt) UiText_DrawClipped(UiText_MapPadGlyphs(prompt), {Middle, PromptLine + down, Width, Font::Small, SmallCentred});
    // Added after the texts, and therefore drawn before them, so that it lies behind.
    Menu_DrawBox({48, i16(Top - more / 2), 416, i16(Height + more)}, BoxStyle::NoShadow | BoxStyle::Opaque, layer(nullptr));
}

// Shortens names like "Left Shift" to "L-Shift", so that the rest of the prompt fits.
static std::string shortKeyName(i32 device, i32 control) {
    std::string name = Controls_PadBindingLabel(device, control);
    for (const std::string_view side : {"Left ", "Right "})
        if (name.starts_with(side) && name.size() > side.size()) return name[0] + ('-' + name.substr(side.size()));
    return name;
}

static std::string directionKeys(i32 device) {
    // Only the key for up is compared; it stands for all four.
    if (Controls_Binding(device, Control::Up) == SDL_SCANCODE_UP) return "ARROWS";
    std::string keys;
    // This order makes the usual letters read "WASD".
    for (const i32 control : {Control::Up, Control::Left, Control::Down, Control::Right}) keys += Controls_PadBindingLabel(device, control);
    return keys;
}

// Names ENTER and ESC in place of the player's own keys, which may be letters and type text now.
static std::string withKeysOfATypist(std::string prompt) {
    // The order matters: " OR *" must go before "*" is replaced. "ENTER OR *" thus becomes
    // "ENTER", not "ENTER OR ENTER".
    static constexpr std::pair<std::string_view, std::string_view> Keys[] = {{" OR *", ""}, {" OR ^", ""}, {"*", "ENTER"}, {"^", "ESC"}};
    for (const auto& [button, key] : Keys)
        if (const std::size_t at = prompt.find(button); at != prompt.npos) prompt.replace(at, button.size(), key);
    return prompt;
}

namespace {
struct PromptButton {
    std::string_view name;
    i32 control;
    std::string_view behind = {};  // part of `name` that stays in the text; "SELECT" alone can also mean "choose"
};
// The first row that the rest of the prompt starts with wins. `behind` must be the end of `name`,
// since `nameOn` cuts it off by its length and `withButtonNames` adds it again.
constexpr PromptButton PromptButtons[] = {{"*", Control::Cross},
                                          {"@", Control::Circle},
                                          {"^", Control::Triangle},
                                          {"[", Control::Square},
                                          {"L1", Control::L1},
                                          {"R1", Control::R1},
                                          {"L2", Control::L2},
                                          {"R2", Control::R2},
                                          {"D-PAD", Control::Up},
                                          {"SELECT:", Control::Select, ":"},
                                          {"SELECT to", Control::Select, " to"}};
constexpr std::string_view Pictures = "*@[^", Letters = "ABXY";  // index: SDL_GamepadButton
}  // namespace

static std::string nameOn(i32 device, const PromptButton& button) {
    const bool isDirections = button.control == Control::Up;
    if (Controls_DeviceKind(device) == DeviceKind::Keyboard) return isDirections ? directionKeys(device) : shortKeyName(device, button.control);
    const i32 chosen = Controls_Binding(device, button.control), usual = Controls_DefaultBindings(DeviceKind::Gamepad)[std::size_t(button.control)];
    // A pad keeps the prompt's own symbol if the button is unchanged or unbound, and for
    // directions. Otherwise the chosen button is named: Cross moved to SDL button 1 gives "@".
    if (isDirections || chosen == usual || chosen == Unbound) return std::string(button.name.substr(0, button.name.size() - button.behind.size()));
    return std::size_t(chosen) < Pictures.size() ? std::string(1, Pictures[std::size_t(chosen)]) : Controls_PadBindingLabel(device, button.control);
}

static std::string withButtonNames(std::string_view prompt, i32 device) {
    // Names go into a separate string and aren't searched again. If "*" and "@" have swapped
    // places, each is thus replaced once and not turned back.
    std::string out;
    while (!prompt.empty()) {
        const auto* const button = std::ranges::find_if(PromptButtons, [prompt](const auto& row) { return prompt.starts_with(row.name); });
        if (button == std::end(PromptButtons))
            out += prompt[0];
        else
            out.append(nameOn(device, *button)).append(button->behind);
        prompt.remove_prefix(button == std::end(PromptButtons) ? 1 : button->name.size());
    }
    return out;
}

std::string UiText_MapPadGlyphs(std::string_view prompt) { return UiText_MapGlyphsOf(g_controls.players[0].device, prompt); }

std::string UiText_MapGlyphsOf(i32 device, std::string_view prompt) {
    const DeviceKind kind = Controls_DeviceKind(device);
    if (kind == DeviceKind::None) return std::string(prompt);
    if (kind == DeviceKind::Keyboard) return withButtonNames(TextInput_IsActive() ? withKeysOfATypist(std::string(prompt)) : prompt, device);
    // The letters must come last. With Cross on SDL button 1, "*" becomes "@" and then "B"; the
    // other way round, "*" would turn into "A", which `PromptButtons` doesn't contain, and the
    // player's binding would be ignored.
    return UiText_WithPadLetters(device, withButtonNames(prompt, device));
}

std::string UiText_WithPadLetters(i32 device, std::string text) {
    SDL_Gamepad* const pad = Controls_DeviceGamepad(device);
    const SDL_GamepadType type = pad ? SDL_GetGamepadType(pad) : SDL_GAMEPAD_TYPE_UNKNOWN;
    // The range covers SDL's standard, Xbox 360 and Xbox One types. Other pads, and devices
    // without an open gamepad, keep the pictures.
    if (!g_settings.deviceAwareLabels || type < SDL_GAMEPAD_TYPE_STANDARD || type > SDL_GAMEPAD_TYPE_XBOXONE) return text;
    for (char& c : text)
        if (const std::size_t picture = Pictures.find(c); picture != Pictures.npos) c = Letters[picture];
    return text;
}
