/*
 * Runs a chat page that draws itself through Page::frame and has no rows. Each frame first brings
 * the wrapped lines in s_chat up to date with the session's message log, then gives the buttons
 * either to the typing or to the scrolling, and draws last. The draft is kept in s_chat when the
 * screen closes, so an unsent line can be edited later. It is lost when the generation of the
 * message log changes.
 */
#include "menu/pages/chat_screen.h"

#include "ap/session/ap_session.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/text_input.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/text/game_text.h"
#include "menu/menu_sound.h"
#include "menu/page.h"
#include "menu/pages/page_list.h"
#include "menu/text/ui_text.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>
#include <cstring>

using namespace ids;

namespace {
constexpr i32 Left = 32, Right = 480, Middle = 256;
constexpr i32 StatusLine = 47, VisibleLines = 9, DraftLine = 163, LineWidth = 34;  // LineWidth: how many characters of the typed line are visible
constexpr u32 MostMessages = 64;
constexpr std::size_t DraftSize = 201;

struct {
    // generation: changes when the message log is emptied; newest: number of the last message on the page
    u32 generation, newest;
    std::vector<QueuedLine> lines;  // QueuedLine::kind is the number of the message
    i32 scroll;                     // number of newer lines below the visible ones
    char draft[DraftSize], backup[DraftSize];
    bool isTyping;
    const char* status;  // why the last line was not sent, or null
} s_chat;

i32 lineCount() { return i32(s_chat.lines.size()); }
// With 30 lines and 9 visible, scroll stays within 0 to 21; with 9 lines or fewer it is 0.
void scrollTo(i32 scroll) { s_chat.scroll = std::clamp(scroll, 0, std::max(lineCount() - VisibleLines, 0)); }

void forgetRoom() {
    // The input writes into s_chat.draft, so it has to stop before the state is cleared and
    // isTyping is lost.
    if (s_chat.isTyping) TextInput_Stop();
    s_chat = {};
    // Without the new generation, followRoom would clear everything again in the next frame.
    s_chat.generation = ApSession_GetMessageLogGeneration();
}

void collectLines() {
    s_chat.newest = ApSession_GetMessageCount();
    s_chat.lines.clear();
    // With 100 messages this runs from 37 to 100, with 10 from 1 to 10. Taking the maximum first
    // keeps the unsigned subtraction from wrapping. Numbers without a message are skipped.
    for (u32 serial = std::max(s_chat.newest, MostMessages) - MostMessages + 1; serial <= s_chat.newest; ++serial)
        if (const SessionMessage* const message = ApSession_GetMessage(serial))
            Text_QueueWrappedLines(s_chat.lines, i32(serial), message->text, message->isTalk ? TextColour::White : TextColour::Grey);
}

void followRoom() {
    if (s_chat.generation != ApSession_GetMessageLogGeneration())
        forgetRoom();
    else if (s_chat.newest == ApSession_GetMessageCount())
        return;
    // At the newest line there is no place to keep. This also covers a log that was just emptied,
    // since forgetRoom resets scroll.
    if (!s_chat.scroll) return collectLines();
    const QueuedLine last = s_chat.lines[std::size_t(lineCount() - 1 - s_chat.scroll)];  // the lowest visible line stays in its place while new lines arrive
    collectLines();
    const auto found =
        std::find_if(s_chat.lines.begin(), s_chat.lines.end(), [&](const QueuedLine& l) { return l.kind == last.kind && l.number == last.number; });
    // If the line is found at index 24 of now 33 lines, 33 - 24 - 1 = 8 lines lie below it. If it
    // has dropped out of the kept messages, lineCount() is clamped to the oldest view.
    scrollTo(found == s_chat.lines.end() ? lineCount() : i32(s_chat.lines.end() - found) - 1);
}

// Null continues the present draft. Other text replaces it and must fit DraftSize with its NUL.
// The backup is made first, so cancelling brings back the draft from before the replacement.
void beginTyping(const char* text) {
    std::memcpy(s_chat.backup, s_chat.draft, DraftSize);
    if (text) std::strcpy(s_chat.draft, text);
    s_chat.isTyping = true;
    s_chat.status = nullptr;
    TextInput_Begin(s_chat.draft, i32(DraftSize), Left, DraftLine, Right - Left, 12, false);
    TextInput_MarkDirty();
    Menu_Play(Sound::MenuChoose);
}

void send() {
    const std::string text = s_chat.draft;
    // A draft of nothing but spaces is emptied without being sent and without a sound.
    if (text.find_first_not_of(' ') == text.npos) {
        s_chat.draft[0] = 0;
    } else if (ApSession_Say(text)) {
        s_chat.draft[0] = 0;
        // Jumps to the newest lines, where the sent message is expected to appear.
        s_chat.scroll = 0;
        Menu_Play(Sound::MenuChoose);
    } else {
        s_chat.status = ApSession_IsSlotConnected() ? "SEND FAILED. DRAFT KEPT" : "DISCONNECTED. DRAFT KEPT";
        Menu_Play(Sound::MenuRefuse);
    }
}

void steerTyping(u32 tapped) {
    PageList_AnswerTyping(tapped);
    const TextInputResult result = TextInput_Result();
    if (result == TextInputResult::None) return;
    TextInput_Stop();
    s_chat.isTyping = false;
    if (result == TextInputResult::Confirmed) return send();
    std::memcpy(s_chat.draft, s_chat.backup, DraftSize);
    Menu_Play(Sound::MenuBack);
}

bool steer(u32 tapped) {  // true: the player has left
    // Square doesn't go back here, because it begins a hint command below.
    if (tapped & PageKey::Back & ~PageKey::Square) {
        Menu_Play(Sound::MenuBack);
        return true;
    }
    const bool mayWrite = ApSession_IsSlotConnected();
    if (mayWrite && (tapped & PageKey::Confirm))
        beginTyping(nullptr);
    else if (mayWrite && (tapped & PageKey::Square) && !s_chat.draft[0])
        beginTyping("!hint");
    else if (tapped & (PadBit::Up | PadBit::Down))
        scrollTo(s_chat.scroll + (tapped & PadBit::Up ? 1 : -1));
    return false;
}

void write(const char* text, i32 x, i32 y, u32 colour, int font = Font::Small) { Font_DrawString(text, x, y, font, colour, Game().drawBuffer->menuOtEntry); }

void drawMessages() {
    constexpr i32 Top = 60, Step = 11;
    if (s_chat.lines.empty()) return write("NO MESSAGES YET", Middle, 95, TextColour::Grey | TextColour::AlignCentre);
    const i32 end = lineCount() - s_chat.scroll, first = std::max(end - VisibleLines, 0);
    for (i32 i = first; i < end; ++i) {
        const QueuedLine& line = s_chat.lines[std::size_t(i)];
        write(line.text.c_str(), Left, Top + Step * (i - first), u32(line.value));
    }
    if (lineCount() > VisibleLines) Menu_DrawScrollBar(486, Top, Step * VisibleLines, lineCount(), VisibleLines, first, Game().drawBuffer->menuOtEntry);
}

void drawDraft() {
    const std::size_t length = std::strlen(s_chat.draft), cursor = s_chat.isTyping ? std::size_t(TextInput_Cursor()) : length;
    // A cursor at 40 gives 40 - 34 + 1 = 7 as the first visible character, which puts the cursor
    // in the last of the 34 places.
    const std::size_t first = cursor >= LineWidth ? cursor - LineWidth + 1 : 0;
    std::string shown(s_chat.draft + first, std::min<std::size_t>(length - first, LineWidth));
    for (char& c : shown) c = Text_SanitizeChar(u8(c));  // one character for each byte, or the cursor would be wrong
    if (!s_chat.isTyping && shown.empty()) return write("MESSAGE OR !COMMAND", Left, DraftLine, TextColour::Grey);
    write(shown.c_str(), Left, DraftLine, TextColour::White);
    if (!s_chat.isTyping) return;
    const i16 x = i16(Widescreen_ScaleAbout(Left + Font_MeasureText(shown.c_str(), int(cursor - first), Font::Small), Left));
    Prim_AddTranslucentRect({x, DraftLine - 1, 8, 10}, BoxColour::Grey, PrimBlend::Half, Game().drawBuffer->menuOtEntry, Game().drawBuffer->primitives);
}

const char* help() {
    if (s_chat.isTyping) return "ENTER OR * SEND   ESC OR ^ BACK";
    if (!ApSession_IsSlotConnected()) return "^ BACK   UP/DOWN SCROLL";
    return s_chat.draft[0] ? "* EDIT   ^ BACK   UP/DOWN SCROLL" : "* TYPE   [ !HINT   ^ BACK   UP/DOWN";
}

void draw() {
    const bool isConnected = ApSession_IsSlotConnected();
    write("ARCHIPELAGO CHAT", Middle, 14, TextColour::Orange | TextColour::AlignCentre, Font::Big);
    write(isConnected ? "CONNECTED" : "DISCONNECTED", Left, StatusLine, isConnected ? TextColour::Grey : TextColour::Orange);
    write(s_chat.scroll ? "EARLIER MESSAGES" : "LATEST", Right, StatusLine, TextColour::Grey | TextColour::AlignRight);
    drawMessages();
    drawDraft();
    if (s_chat.status) write(s_chat.status, Left, 178, TextColour::Orange);
    write(UiText_MapPadGlyphs(help()).c_str(), Middle, 195, TextColour::White | TextColour::AlignCentre);
}

bool frame(u32 tapped) {
    followRoom();
    // Read before steering, so the button that ends the typing isn't also taken as going back or
    // as typing again in the same frame.
    const bool isTyping = s_chat.isTyping;
    if (isTyping) steerTyping(tapped);
    const bool wasLeft = !isTyping && steer(tapped);
    draw();
    return wasLeft;
}
}  // namespace

void ChatScreen_Open(void (*whenLeft)()) {
    // Each opening starts at the newest line without an old error, but the draft and the collected
    // lines stay.
    s_chat.scroll = 0;
    s_chat.status = nullptr;
    Pages_Begin(
        "chat", [] { return Page{.frame = frame}; }, whenLeft);
}
