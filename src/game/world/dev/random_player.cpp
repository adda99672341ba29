#include "game/world/dev/random_player.h"

#include "core/dev_race.h"
#include "core/dev_switches.h"
#include "core/dev_tools.h"
#include "core/ids/pad.h"
#include "core/log.h"
#include "game/engine/game_globals.h"
#include "game/world/dev/dev_screen.h"
#include "game/world/hub/warp_pads.h"

#include <SDL3/SDL_scancode.h>
#include <algorithm>
#include <map>
#include <random>
#include <string>

using namespace ids;

namespace {
constexpr i32 Pads = 4;

// Letters of pad scripts: the more often a letter occurs, the likelier its button is. A space presses nothing.
constexpr struct {
    std::string_view screen, buttons;
} Habits[] = {
    {"race", "XXXXXXXXXXXXXXXXXXXXOOOOSSHHJJ2VLRLRUD"},
    {"start", "XXXXXXX      "},
    {"pause", "XXXXXDDDDDUZTO"},
    {"results", "XXXXXXXXDDUZT "},
    {"scene", "XXX      Z"},
    {"name", "XXXXXDDULRRZZT"},
    {"title", "XXXXZZ    "},
    {"hub", "XXXXXXXXXXLRHJSE"},
};
constexpr std::string_view MenuHabit = "XXXXXXXXXXXXDDDDDURRLTTTSOZEJH2V", EveryButton = "XDURLTSOZEJH2V";

struct Player {
    std::minstd_rand dice;
    RandomWish wish;
    int lastFrame = -1;
    // Frame numbers. moodEnds: when the player chooses again whether to drive or to press buttons.
    int moodEnds = 0, pressEnds = 0, nextPress = 0;
    u32 way = 0;  // way: the button that `chooseButton` chose last; rows: how many more times to press that button on this screen
    int rows = 0;
    std::string_view screen;

    int draw(int count) { return int(dice() / 7 % u32(count)); }
    int between(int least, int most) { return least + draw(most - least + 1); }
    bool happensOnceIn(int frames) { return draw(frames) == 0; }
};

struct Evening {
    int seed = 0, players = 0;
    Player player[Pads], window;  // `window`: chooses keys and typed texts for the keyboard, not buttons for a pad
    std::string place;            // present screen and level, for example "race on level 3"
    int placeCame = 0;
    bool isStuck = false;
    std::map<std::string, int> visits;
};

Evening begin() {
    Evening evening;
    evening.seed = DevEnv_Number("VEK_DEV_RANDOM", 0);
    std::minstd_rand dice(u32(evening.seed) + 1);
    dice.discard(10);
    evening.players = evening.seed > 0 ? 1 + int(dice() / 7 % Pads) : 0;
    for (Player& player : evening.player) player.dice.seed(dice());
    evening.window.dice.seed(dice());
    return evening;
}
Evening& evening() {
    static Evening* const instance = new Evening(begin());  // never destroyed, since the report is written while the program ends
    return *instance;
}

// Restless: frames on one screen after which the players try every button; Stuck: frames after which the run has failed
constexpr int Restless = 3000, Stuck = 15000;
int frame() { return Dev_Switches().frameCounter; }
int framesHere() { return frame() - evening().placeCame; }

u32 buttonFrom(Player& player, std::string_view habit) {
    const char script[] = {'0', ':', habit[std::size_t(player.draw(int(habit.size())))], 0};
    return u32(DevPad_ParseScript(script, 0, 1));
}

std::string_view habitOn(std::string_view screen) {
    if (framesHere() > Restless) return EveryButton;
    const auto habit = std::ranges::find(Habits, screen, [](const auto& each) { return each.screen; });
    return habit == std::end(Habits) ? MenuHabit : habit->buttons;
}

u32 chooseButton(Player& player, std::string_view screen) {  // may press a direction several times, so that the lower rows of a list are reached, too
    constexpr int MostRows = 9;
    if (player.screen == screen && player.rows > 0) return --player.rows, player.way;
    const u32 button = buttonFrom(player, habitOn(screen));
    player.way = button;
    player.rows = button & (RawPad::Up | RawPad::Down | RawPad::Left | RawPad::Right) ? player.draw(MostRows) : 0;
    return button;
}

void press(Player& player, std::string_view screen) {
    if (frame() >= player.pressEnds) player.wish.buttons = 0;
    if (frame() < player.nextPress) return;
    player.wish.buttons = chooseButton(player, screen);
    player.pressEnds = frame() + player.between(1, 3);
    player.nextPress = player.pressEnds + player.between(2, player.happensOnceIn(20) ? 200 : 15);
}

void pressWildly(Player& player, std::string_view screen) {
    if (frame() < player.nextPress) return;
    player.wish.buttons = 0;
    for (int count = player.draw(4); count >= 0; --count) player.wish.buttons |= buttonFrom(player, habitOn(screen)) & ~RawPad::Start;
    player.wish.steering = player.happensOnceIn(2) ? 128 : u8(player.draw(256));
    player.nextPress = frame() + player.between(2, 40);
}

// Usually a warp pad, sometimes another object, so that the kart also reaches doors and corners.
LVec3 chooseGoal(Player& player) {
    const LevelHeader* const level = Game().level;
    const InstanceDef* const things = level ? Level_Part(level, level->instances, level->instanceCount) : nullptr;
    if (!things || !level->instanceCount) return {};
    const bool wantsPad = !player.happensOnceIn(4);
    const InstanceDef* thing = nullptr;
    for (int tries = 0; tries < 100 && !(thing && WarpPad_IsName(thing->name) == wantsPad); ++tries) thing = &things[player.draw(int(level->instanceCount))];
    return {thing->position.x, thing->position.y, thing->position.z};
}

void chooseMood(Player& player, std::string_view screen) {
    player.moodEnds = frame() + player.between(60, 900);
    player.wish = {};
    if (player.happensOnceIn(5)) return;  // `kind` stays RandomWish::Press: the player only presses random buttons
    player.wish.kind = screen == "hub" ? RandomWish::GoTo : RandomWish::Drive;
    if (screen == "hub") player.wish.goal = chooseGoal(player);
}

void play(Player& player, std::string_view screen) {
    const bool drives = screen == "race" || screen == "hub";
    if (player.screen != screen || frame() >= player.moodEnds) chooseMood(player, screen);
    if (!drives) {
        player.wish.kind = RandomWish::Press;
        press(player, screen);
    }
    player.screen = screen;
    if (!drives) return;
    const int patience = framesHere() > Restless ? 200 : 2500;
    if (player.wish.kind == RandomWish::Press)
        pressWildly(player, screen);
    else
        player.wish.buttons = player.happensOnceIn(40) ? buttonFrom(player, "OOOHJ2V") : 0;
    if (player.happensOnceIn(patience)) player.wish.buttons = RawPad::Start;
}

std::string placeNow() { return std::string(DevScreen_Name()) + " on level " + std::to_string(Game().levelId); }

void watch(Evening& now) {
    if (std::string place = placeNow(); place != now.place) {
        now.place = std::move(place);
        now.placeCame = frame();
        ++now.visits[now.place];
    }
    if (framesHere() < Stuck) return;
    now.isStuck = true;
    Dev_EndProgram();
}
}  // namespace

bool RandomPlayer_IsOn() { return evening().seed > 0; }

bool RandomPlayer_Wish(i32 port, RandomWish& out) {
    if (port >= evening().players) return false;
    Player& player = evening().player[port];
    if (player.lastFrame != frame()) play(player, DevScreen_Name());
    player.lastFrame = frame();
    out = player.wish;
    return true;
}

int RandomPlayer_Step() {
    constexpr int SaveEvery = 4000, LoadEvery = 6000;
    if (!RandomPlayer_IsOn()) return 0;
    watch(evening());
    Player& window = evening().window;
    if (window.happensOnceIn(SaveEvery)) return SDL_SCANCODE_F5;
    return window.happensOnceIn(LoadEvery) ? SDL_SCANCODE_F8 : 0;
}

const char* RandomPlayer_Text() {
    static constexpr const char* Texts[] = {"", "A", "player one", "127.0.0.1:1", "A name that is longer than any field has room for, or so one hopes", "%s"};
    return Texts[evening().window.draw(int(std::size(Texts)))];
}

bool RandomPlayer_IsStuck() { return evening().isStuck; }

void RandomPlayer_Report() {
    const Evening& now = evening();
    if (!RandomPlayer_IsOn()) return;
    NativeLog_Print("[VEK Random] seed %d, %d players, %d frames\n", now.seed, now.players, frame());
    for (const auto& [place, times] : now.visits) NativeLog_Print("[VEK Random] %s: %d times\n", place.c_str(), times);
    if (now.isStuck) NativeLog_Print("[VEK Random] no button led away from: %s\n", now.place.c_str());
}
