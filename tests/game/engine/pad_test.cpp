// Controllers: their packets, their rumble and recorded input.
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/pad.h"
#include "game/asks/recording.h"
#include "game/engine/driver.h"
#include "game/engine/pad.h"
#include "game/engine/rumble.h"
#include "states/viewer.h"
#include "tests/support/fresh_game.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace ids;

// Feeds raw controller packets to the pad code. The members are built in the order of their
// declaration before the constructor's body runs, so the fresh game exists before `block` is
// fetched from it.
class GamePad : public testing::Test {
protected:
    GamePad() {
        Globals().controllers = &block;
        block.mask = u32(-1);
        // 0xFF marks an empty port. The end pointer counts bytes, which fits because the packets
        // consist of single bytes.
        std::fill(&block.packets[0][0], &block.packets[0][0] + sizeof block.packets, u8(0xFF));
    }
    ~GamePad() override {
        // The viewer's state is global and would otherwise reach the next test.
        Viewer_Stop();
        g_viewer = {};
    }

    void adapter(std::initializer_list<int> pads) {  // connects these controllers through an adapter on the first port
        block.packets[0][0] = 0;
        block.packets[0][1] = 0x80;
        for (int i = 0; i < 4; ++i) packet(i, std::find(pads.begin(), pads.end(), i) != pads.end() ? 0x73 : 0xFF);
    }
    // A pressed button is a 0 bit in the packet, hence the inversion. Behind the adapter's 2
    // header bytes each pad has 8 bytes, so pad 3 fills bytes 26 to 33. The four values of 128 are
    // centred sticks.
    void packet(int pad, u8 type, u32 pressed = 0) {
        const u8 bytes[] = {u8(type == 0xFF ? 0xFF : 0), type, u8(~pressed), u8(~pressed >> 8), 128, 128, 128, 128};
        std::copy(std::begin(bytes), std::end(bytes), block.packets[0] + 2 + 8 * pad);
    }
    // Replaces only the bytes given, so the rest of the packet keeps what was there before.
    void direct(std::initializer_list<int> bytes) { std::copy(bytes.begin(), bytes.end(), block.packets[0]); }
    Driver& driver(int seat) {
        Driver& d = drivers[seat];
        d.driverId = u8(seat);
        return d;
    }

    FreshGame game{4};
    ControllerBlock& block = Pad_Controllers();
    std::vector<Driver> drivers = std::vector<Driver>(8);
};

TEST_F(GamePad, TellsWhenOneIsGone) {
    adapter({0, 1});
    EXPECT_FALSE(Pad_AssignPorts(block));
    EXPECT_EQ(block.count, 2);
    adapter({0, 3});
    // Pad 1 has gone, which is reported once, and the next call with the same pads returns false.
    // The count is the highest connected pad plus one, so pads 0 and 3 give 4. A pad that is
    // added, as below, is no loss.
    EXPECT_TRUE(Pad_AssignPorts(block));
    EXPECT_EQ(block.count, 4);
    EXPECT_FALSE(Pad_AssignPorts(block));
    adapter({0, 1, 3});
    EXPECT_FALSE(Pad_AssignPorts(block));
}

TEST_F(GamePad, EverySortOfController) {
    // Up on the cross overrides the stick's 200 with 0, but the steering still comes from the
    // stick. For type 0x23 a pressure of 0x41 counts as pressed and 0x40 does not. The wheel's
    // angle is a signed 16-bit number, low byte first: 0xFFB0 is -80, which gives 128 - 80 = 48,
    // and 0x0200 is 512, which is cut to 255.
    const struct {
        std::initializer_list<int> packet;
        u32 held;
        int steering, vertical;
    } cases[] = {
        {{0, 0x41, 0xFF, 0xBF}, PadBit::Cross | PadBit::CrossCopy, 128, 128},
        {{0, 0x73, 0xEF, 0xFF, 1, 2, 77, 200}, PadBit::Up, 77, 0},
        {{0, 0x73, 0xFF, 0xFB, 1, 2, 77, 200}, PadBit::L1, 77, 200},
        {{0, 0x53, 0xF7, 0xFF, 1, 2, 255, 0}, PadBit::Start, 255, 0},
        {{0, 0x23, 0xFF, 0xFF, 30, 0x41, 0x40, 0x41}, PadBit::Cross | PadBit::CrossCopy | PadBit::L1, 30, 128},
        {{0, 0xE3, 0xFF, 0xFF, 0xB0, 0xFF}, 0, 48, 128},  // a steering wheel that is turned 80 steps to the left
        {{0, 0xE3, 0xFF, 0xFF, 0x00, 0x02}, 0, 255, 128},
    };
    for (const auto& c : cases) {
        direct(c.packet);
        Pad_ProcessFrame(block);
        EXPECT_EQ(block.pads[0].held, c.held) << std::hex << *(c.packet.begin() + 1);
        EXPECT_EQ(block.pads[0].steering, c.steering) << std::hex << *(c.packet.begin() + 1);
        EXPECT_EQ(block.pads[0].vertical, c.vertical) << std::hex << *(c.packet.begin() + 1);
    }
    EXPECT_EQ(block.pads[0].wheelLevel, 255);
}

TEST_F(GamePad, SticksMoveTheMenus) {
    adapter({0});
    // Byte 6 of pad 0's packet is the stick's horizontal position, and 20 is far to the left.
    block.packets[0][2 + 6] = 20;
    Pad_ProcessFrame(block);
    EXPECT_EQ(block.all.pressed, 0u);
    Globals().stickAsDpad = 1;
    Pad_ProcessFrame(block);
    EXPECT_EQ(block.all.pressed, PadBit::Left);
    // The stick has not moved, so Left is still held but no longer newly pressed.
    Pad_ProcessFrame(block);
    EXPECT_EQ(block.all.pressed, 0u);
    EXPECT_EQ(block.all.held, PadBit::Left);
}

TEST_F(GamePad, RumbleLasts) {
    adapter({0, 1});
    Pad_ProcessFrame(block);
    Pad_SetRumbleB(driver(0), 2, 100);
    Pad_SetRumbleB(driver(0), 9, 90);  // weaker than the current rumble, so it must change nothing
    Pad_SetRumbleA(driver(0), 3, 0);
    // The pad of a driver that the computer steers must stay still, even though it is connected.
    driver(1).kartFlags = KartFlag::ComputerDriven;
    Pad_SetRumbleB(driver(1), 5, 100);
    // The first request lasts 2 frames and the one for the other motor 3, and both are 0
    // afterwards.
    const int strong[] = {100, 100, 0, 0}, fast[] = {255, 255, 255, 0};
    for (int frame = 0; frame < 4; ++frame) {
        Pad_ProcessFrame(block);
        EXPECT_EQ(block.pads[0].motorB, strong[frame]) << frame;
        EXPECT_EQ(block.pads[0].motorA, fast[frame]) << frame;
        EXPECT_EQ(block.pads[1].motorB, 0);
    }
    block.pads[0].idle = 901;  // nobody has touched the controller for 30 seconds, so it must not rumble
    Pad_SetRumbleB(driver(0), 5, 100);
    EXPECT_EQ(block.pads[0].timerB, 0);
    block.pads[0].idle = 0;
    Game().gameMode = GameMode::MutePad0;
    Pad_SetRumbleB(driver(0), 5, 100);
    EXPECT_EQ(block.pads[0].timerB, 0);
    Game().gameMode = 0;
    Pad_SetRumbleB(driver(0), 5, 100);
    Game().gameMode = GameMode::Paused;
    Pad_ProcessFrame(block);
    EXPECT_EQ(block.pads[0].motorB, 0);
    // Pausing clears the timer too, so the rumble does not go on after the pause.
    EXPECT_EQ(block.pads[0].timerB, 0);
}

TEST_F(GamePad, RumbleKeepsItsBudget) {
    adapter({0, 1, 2});
    Pad_AssignPorts(block);
    int shaking[3] = {};
    for (int frame = 0; frame < 6; ++frame) {
        // Pad_UpdateRumble is called directly here, so the test has to count the frames itself.
        ++Globals().frameCounter;
        for (int i = 0; i < 3; ++i) {
            block.pads[i].levelA = block.pads[i].levelB = 30;
            // Time and strength grow with the frame, because a request weaker than the current
            // rumble would be ignored.
            Pad_SetRumbleA(driver(i), 9 + frame, 0);
            Pad_SetRumbleB(driver(i), 9, 100 + frame);
        }
        Pad_UpdateRumble(block);
        int running = 0;
        for (int i = 0; i < 3; ++i) {
            EXPECT_EQ(block.pads[i].motorB, 0);  // without enough current for all motors, the strong motors stay off first
            running += block.pads[i].motorA != 0;
            shaking[i] += block.pads[i].motorA != 0;
        }
        EXPECT_EQ(running, 2);
    }
    // Six frames with two running motors make 12 turns, which is 4 for each of the three pads.
    for (const int frames : shaking) EXPECT_EQ(frames, 4);  // the motors take turns, so each player gets the same share
}

TEST_F(GamePad, ViewerPlaysStepsAndEnds) {
    ViewerState& v = g_viewer;
    v.frames = {{PadBit::Cross, 10, 20, 32}, {PadBit::Cross | PadBit::R1, 11, 21, 32}, {PadBit::L2, 12, 22, 32}};
    v.active = v.playing = true;
    // Plays one frame of the main loop and tells whether the game was updated. The pads come
    // first, because their buttons decide whether the viewer holds the frame; only an updated
    // frame moves the recording on.
    const auto run = [&](u32 raw) {
        adapter({0});
        packet(0, 0x73, raw);
        Pad_ProcessFrame(block);
        const bool updated = !Viewer_HoldsFrame();
        if (updated) ++v.frame, Viewer_AfterFrame();
        return updated;
    };
    EXPECT_TRUE(run(RawPad::Start | RawPad::Circle));
    // Start comes from the real pad and Cross from the recording, while the real Circle is
    // dropped.
    EXPECT_EQ(block.pads[0].held, PadBit::Cross | PadBit::Start);
    EXPECT_EQ(block.pads[0].steering, 10);
    // L1 is released between the calls, so these are three separate presses that bring the speed
    // down to 0. Going back to frame 0 keeps the recording from running out.
    for (int i = 0; i < 6; ++i) {
        v.frame = 0;
        run(i & 1 ? RawPad::L1 : 0);
    }
    EXPECT_EQ(v.speed, 0);
    v.frame = 1;
    EXPECT_FALSE(run(RawPad::Cross));
    EXPECT_TRUE(Game().gameMode & GameMode::Paused);
    EXPECT_EQ(block.pads[0].held, 0u);
    EXPECT_FALSE(run(0));
    EXPECT_TRUE(run(RawPad::Square));
    // Frame 1 holds Cross and R1 and frame 0 held Cross, so only R1 is new. The pause between them
    // must not make Cross look newly pressed.
    EXPECT_EQ(block.pads[0].pressed, PadBit::R1);
    EXPECT_TRUE(Game().gameMode & GameMode::Paused);
    // Square is still down from the call before, and one press makes only one step.
    EXPECT_FALSE(run(RawPad::Square));
    // This plays the third and last frame, so the recording ends, and the speed and the pause are
    // reset with it.
    EXPECT_TRUE(run(RawPad::Cross));
    EXPECT_FALSE(v.playing);
    EXPECT_EQ(v.speed, UsualReplaySpeed);
    EXPECT_FALSE(Game().gameMode & GameMode::Paused);
}
