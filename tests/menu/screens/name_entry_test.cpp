/*
 * Drives the name entry screen frame by frame. Key events go through SDL's queue and pad buttons
 * straight into the pressed bits, and NameEntry_Run then acts on both. The text being typed is
 * Game().nameEdit, and it reaches Game().profileName only on commit. The fixture has already begun
 * an entry, so a test that changes profileName has to call NameEntry_Begin again.
 */
#include "app/input_events.h"
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "menu/screens/name_entry.h"
#include "tests/support/input_test.h"
#include "tests/support/paper.h"

#include <cstring>
#include <gtest/gtest.h>
#include <string_view>

using namespace ids;

namespace {
class NameEntry : public InputTest {
protected:
    NameEntry() {
        Globals().controllers = &Pad_Controllers();
        NameEntry_Begin();
    }
    static void key(SDL_Scancode scancode, bool down) {
        SDL_Event event = {};
        event.type = down ? SDL_EVENT_KEY_DOWN : SDL_EVENT_KEY_UP;
        event.key.scancode = scancode;
        event.key.down = down;
        SDL_PushEvent(&event);
    }
    // The bits are written after the pump, so nothing the pump does to the pads can hide the
    // wanted button. Without an argument no button is pressed.
    static i16 frame(u32 pressed = 0) {
        Input_PumpEvents();
        Globals().controllers->all.pressed = pressed;
        return NameEntry_Run(Text::NameDone);
    }
    Paper paper;
};
}  // namespace

TEST_F(NameEntry, FastTypingLosesNoLetter) {
    SDL_Scancode before = SDL_SCANCODE_UNKNOWN;
    for (const char letter : std::string_view("SEASON")) {  // a key is pressed before the last one is released
        const SDL_Scancode now = SDL_Scancode(SDL_SCANCODE_A + letter - 'A');
        key(now, true);
        // SDL_SCANCODE_UNKNOWN is 0, so the first letter releases nothing. Later frames get two
        // events, such as E down and then S up.
        if (before) key(before, false);
        before = now;
        frame();
    }
    EXPECT_STREQ(Game().nameEdit, "SEASON");
    // A name has at most eight characters.
    for (const SDL_Scancode two : {SDL_SCANCODE_0, SDL_SCANCODE_9, SDL_SCANCODE_1}) key(two, true);
    frame();
    EXPECT_STREQ(Game().nameEdit, "SEASON09");
}

TEST_F(NameEntry, NothingIsLeftOfALongerNameThatStoodThere) {
    // The shorter copy ends at its terminator and leaves "BOB\0NAME" in memory. X takes the
    // terminator's place, so without clearing the rest the text would read "BOBXNAME".
    std::strcpy(Game().profileName, "LONGNAME");
    std::strcpy(Game().profileName, "BOB");
    NameEntry_Begin();
    key(SDL_SCANCODE_X, true);
    frame();
    EXPECT_STREQ(Game().nameEdit, "BOBX");
}

TEST_F(NameEntry, AltAndReturnAreForTheWindow) {
    frame();
    pressKey(SDL_SCANCODE_LALT);
    pressKey(SDL_SCANCODE_RETURN);
    EXPECT_EQ(frame(), NameBeingTyped);
    pressKey(SDL_SCANCODE_LALT, false);
    EXPECT_EQ(frame(), NameBeingTyped) << "still held";
    pressKey(SDL_SCANCODE_RETURN, false);
    frame();
    pressKey(SDL_SCANCODE_RETURN);
    EXPECT_EQ(frame(), NameCommitted);
}

TEST_F(NameEntry, ThePadGoesAroundTheGrid) {
    // 1001 is the place where Cross commits. It closes the ring: left from 0 leads there and right
    // from it leads back to 0.
    const struct {
        i16 from;
        u32 button;
        i16 to;
    } moves[] = {{5, PadBit::Up, 1001},   {30, PadBit::Down, 1001}, {1001, PadBit::Up, 38},      {1001, PadBit::Right, 0},
                 {0, PadBit::Left, 1001}, {12, PadBit::Right, 13},  {1000, PadBit::Right, 1001}, {7, PadBit::Start, 1000}};
    for (const auto& move : moves) {
        Game().nameCursor = move.from;
        EXPECT_EQ(frame(move.button), NameBeingTyped);
        EXPECT_EQ(Game().nameCursor, move.to) << move.from;
    }
}

TEST_F(NameEntry, CommitsOrCancels) {
    frame(PadBit::Cross);
    EXPECT_STREQ(Game().nameEdit, "A");
    EXPECT_STREQ(Game().profileName, "");
    Game().nameCursor = 1001;
    EXPECT_EQ(frame(PadBit::Cross), NameCommitted);
    EXPECT_STREQ(Game().profileName, "A");
    NameEntry_Begin();
    EXPECT_EQ(Game().nameCursor, 1001) << "a name is there: done is next";
    frame(PadBit::Triangle);
    frame(PadBit::Triangle);
    EXPECT_STREQ(Game().nameEdit, "");
    // The first Start only moves the cursor, the second cancels. The emptied nameEdit is dropped
    // and profileName stays.
    frame(PadBit::Start);
    EXPECT_EQ(frame(PadBit::Start), NameCancelled);
    EXPECT_STREQ(Game().profileName, "A");
}
