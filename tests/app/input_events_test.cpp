/*
 * Feeds made-up SDL events to the program's input handling and checks what reaches the menus, the
 * text field, the renderer's switches and the mouse pointer. Key events only wait in SDL's queue
 * until `Input_PumpEvents` handles them in order, so a test can push several and check their joint
 * effect. Dropped files are passed to their handler directly. Much of the state is global, so the
 * tests put back what they change.
 */
#include "app/input_events.h"
#include "core/text_input.h"
#include "core/window_view.h"
#include "menu/asks.h"
#include "psx/pad/rebind.h"
#include "renderer/renderer.h"
#include "renderer/window_services.h"
#include "tests/support/input_test.h"

using InputEvents = InputTest;

// `SDL_PushEvent` copies the event, so a local variable is enough.
static void key(SDL_Scancode scancode, bool down, SDL_Keymod mod = SDL_KMOD_NONE, bool isRepeated = false) {
    SDL_Event event = {};
    event.type = down ? SDL_EVENT_KEY_DOWN : SDL_EVENT_KEY_UP;
    event.key.scancode = scancode;
    event.key.mod = mod;
    event.key.down = down;
    event.key.repeat = isRepeated;
    SDL_PushEvent(&event);
}
static void tap(SDL_Scancode scancode, SDL_Keymod mod = SDL_KMOD_NONE) {
    key(scancode, true, mod);
    key(scancode, false, mod);
}

TEST_F(InputEvents, KeysReachTheMenusInOrder) {
    key(SDL_SCANCODE_E, true);
    key(SDL_SCANCODE_A, true);
    key(SDL_SCANCODE_E, false);
    tap(SDL_SCANCODE_RSHIFT);
    tap(SDL_SCANCODE_F4);
    key(SDL_SCANCODE_A, false);
    key(SDL_SCANCODE_RETURN, true);
    Input_PumpEvents();
    // The right Shift key arrives as the left one, while F4 and the releases don't appear. The
    // final UNKNOWN shows that the queue is empty.
    for (const int expected : {SDL_SCANCODE_E, SDL_SCANCODE_A, SDL_SCANCODE_LSHIFT, SDL_SCANCODE_RETURN, SDL_SCANCODE_UNKNOWN})
        EXPECT_EQ(Input_TakeTypedKey(), expected);
    key(SDL_SCANCODE_RETURN, false);
    const bool wireframe = g_renderer.wireframe;
    tap(SDL_SCANCODE_F1);
    Input_PumpEvents();
    // Compares the switched value and restores the old one in the same step.
    EXPECT_NE(std::exchange(g_renderer.wireframe, wireframe), wireframe);
    // While a button waits for its new key, F1 must go to that button and not switch the
    // wireframe.
    ASSERT_TRUE(Controls_BeginRebindButton(keyboard(), Control::Cross));
    tap(SDL_SCANCODE_F1);
    Input_PumpEvents();
    EXPECT_EQ(g_renderer.wireframe, wireframe) << "it is becoming a button";
    Controls_CancelRebind();
}

TEST_F(InputEvents, TextsAreEdited) {
    char text[16] = "abcd";
    TextInput_Begin(text, sizeof text, 0, 0, 10, 10, false);
    tap(SDL_SCANCODE_BACKSPACE);
    tap(SDL_SCANCODE_HOME);  // has no effect before `TextInput_MarkDirty`
    Input_PumpEvents();
    EXPECT_EQ(TextInput_Cursor(), 3);
    TextInput_MarkDirty();
    // Starts with "abc" and the cursor at 3. Left moves it to 2, Backspace leaves "ac", Home and
    // Delete leave "c", and F1 does nothing. The typed "xy" then gives "xyc", and End moves the
    // cursor from 2 to 3.
    for (const SDL_Scancode scancode : {SDL_SCANCODE_LEFT, SDL_SCANCODE_BACKSPACE, SDL_SCANCODE_HOME, SDL_SCANCODE_DELETE, SDL_SCANCODE_F1}) tap(scancode);
    SDL_Event typed = {};
    typed.type = SDL_EVENT_TEXT_INPUT;
    typed.text.text = "xy";
    SDL_PushEvent(&typed);
    tap(SDL_SCANCODE_END);
    Input_PumpEvents();
    EXPECT_STREQ(text, "xyc");
    EXPECT_EQ(TextInput_Cursor(), 3);
    tap(SDL_SCANCODE_RETURN, SDL_KMOD_LALT);  // Alt+Enter switches full screen and doesn't end the typing
    // The repeat of an Enter key that was pressed with Alt must not confirm the text once Alt is
    // released.
    key(SDL_SCANCODE_RETURN, true, SDL_KMOD_NONE, true);
    Input_PumpEvents();
    EXPECT_EQ(TextInput_Result(), TextInputResult::None) << "still held, without Alt";
    tap(SDL_SCANCODE_KP_ENTER);
    tap(SDL_SCANCODE_BACKSPACE);  // ignored, since Enter has ended the typing
    Input_PumpEvents();
    EXPECT_EQ(TextInput_Result(), TextInputResult::Confirmed);
    EXPECT_STREQ(text, "xyc");
    TextInput_Stop();
    // Keys used for editing must not reach the menus afterwards.
    EXPECT_EQ(Input_TakeTypedKey(), 0);
}

TEST_F(InputEvents, ThePointerStaysForAPageWithTabsAlsoInFullScreen) {
    ASSERT_TRUE(SDL_InitSubSystem(SDL_INIT_VIDEO));
    g_windowView.window = SDL_CreateWindow("", 320, 240, 0);
    ASSERT_TRUE(g_windowView.window);
    const auto isVisibleIn = [](bool fullscreen) {
        SDL_SetWindowFullscreen(g_windowView.window, fullscreen);
        Input_PumpEvents();
        return SDL_CursorVisible();
    };
    EXPECT_FALSE(isVisibleIn(true));
    EXPECT_TRUE(isVisibleIn(false));
    Window_ShowPointer(true);
    EXPECT_TRUE(isVisibleIn(true));
    Window_ShowPointer(false);
    // Takes effect at once, without pumping events, since the window is still in full screen.
    EXPECT_FALSE(SDL_CursorVisible());
    EXPECT_TRUE(isVisibleIn(false));
    // Clears the global pointer before the window is destroyed, so nothing can use it afterwards.
    SDL_DestroyWindow(std::exchange(g_windowView.window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

TEST_F(InputEvents, DroppedFiles) {
    const struct {
        // Capitals in the extension are accepted. Refused are a similar extension, a name that
        // consists of the extension alone, and a path of 4090 + 7 = 4097 characters.
        std::string path;
        DroppedFile state;
    } cases[] = {{"/a/b.XDELTA", DroppedFile::Accepted},
                 {"/a/b.vcdif", DroppedFile::Refused},
                 {".vcdiff", DroppedFile::Refused},
                 {std::string(4090, 'a') + ".vcdiff", DroppedFile::Refused},
                 {"a.vcdiff", DroppedFile::Accepted}};
    for (const auto& c : cases) {
        Input_HandleDroppedFile(c.path.c_str());
        EXPECT_EQ(g_fileDrop.state, c.state) << c.path;
        EXPECT_EQ(g_fileDrop.path == c.path, c.state == DroppedFile::Accepted);
        EXPECT_EQ(App_TakeDroppedFile(), c.path);
        // The path of a refused file can still be taken above, but as a patch it yields an empty
        // text. A second call yields nothing in either case.
        EXPECT_EQ(App_TakeDroppedPatch(), c.state == DroppedFile::Accepted ? c.path : "");
        EXPECT_FALSE(App_TakeDroppedPatch()) << "one patch is opened once";
    }
    g_fileDrop = {};
}
