/*
 * Keeps the names and short explanations of the developer switches in one table, and logs which of
 * them are set for this run. The table only describes: code such as dev_race.cpp reads its
 * variables by name and doesn't ask here. A new switch therefore needs both a row and the code
 * that reads it. Without the row it can still work, but the log calls it unknown. DevSwitch_Table
 * hands the rows to other code, while DevSwitch_ReportAll compares them with the environment.
 */
#include "core/dev_switch_table.h"

#include "core/log.h"

#include <SDL3/SDL_stdinc.h>
#include <algorithm>
#include <string_view>

// The array takes its size from its rows, so a new one needs no count. Names must match the
// strings that the reading code uses, letter for letter. Some explanations go on from the row
// above, as "of the second" does after VEK_DEV_PAD, so rows that belong together must keep their
// order. Ranges and defaults are repeated here by hand: the 30000 of VEK_DEV_RESULTS_MS and the 1
// to 4 of VEK_DEV_PLAYERS also stand in dev_race.cpp and must change in both places.
static constexpr DevSwitch Table[] = {
    // How the program runs
    {"VEK_DEV_FAST", "no waiting for the clock, and no sound"},
    {"VEK_DEV_HIDDEN", "no window on the screen and no message boxes"},
    {"VEK_DEV_EXIT_FRAME", "ends the program after so many frames"},
    {"VEK_DEV_EXIT_AFTER_RACE", "ends the program after the results"},
    {"VEK_DEV_EXIT_AFTER_PAD", "ends the program after the pad script"},
    {"VEK_DEV_HOST_KEY", "a key that the program presses itself, by its name"},
    {"VEK_DEV_HOST_KEY_FRAME", "when it does so; 300"},
    {"VEK_DEV_LOAD_STATE", "frame of a quick load"},
    {"VEK_DEV_SAVE_STATE", "frame of a quick save"},
    {"VEK_DEV_STATE_FILE", "file of the quick states"},
    {"VEK_DEV_SLOW_DISC", "milliseconds that the drive needs for each new place of the disc image"},
    {"VEK_DEV_STACK_POISON", "byte that the stack is filled with before each pass of the game"},

    // Races, adventures, menus and the updater
    {"VEK_DEV_RACE", "number of the track that is raced at once, as core/ids/level.h has them"},
    {"VEK_DEV_MODE", "of that race: tt, adv, boss, cup, arcadecup, crystal, battle; without one arcade"},
    {"VEK_DEV_RACES", "races of an adventure one after another, as 3,5r; r: for a relic"},
    {"VEK_DEV_CUPS", "cups one after another"},
    {"VEK_DEV_CUSTOM", "installed track that is raced"},
    {"VEK_DEV_CUSTOM_NEXT", "installed track that takes the place of a race while it is driven"},
    {"VEK_DEV_CUSTOM_NEXT_AT", "after so many frames of that race; 600"},
    {"VEK_DEV_ARCADE", "two players race against computer karts"},
    {"VEK_DEV_BATTLE", "points, time or lives"},
    {"VEK_DEV_LIMIT", "of a battle: seconds, points or lives"},
    {"VEK_DEV_LAPS", "laps of the race"},
    {"VEK_DEV_PLAYERS", "1 to 4"},
    {"VEK_DEV_CHARACTER", "of the first player, by number"},
    {"VEK_DEV_CHARACTER_SELECT", "the race begins with the choice of a racer"},
    {"VEK_DEV_HUB_PICKER", "1: the choice of another racer opens on the first hub of a seed"},
    {"VEK_DEV_RACER", "custom racer of the first player, by number"},
    {"VEK_DEV_FAKE_RACERS", "so many made-up custom racers instead of the installed ones"},
    {"VEK_DEV_PROFILE", "saved adventure that is loaded, 0 to 3"},
    {"VEK_DEV_PRIZE", "the podium of this prize"},
    {"VEK_DEV_UNLOCKS", "1: all racers are there, 2: the scrapbook, too"},
    {"VEK_DEV_CHEATS", "cheats that are on, as bits"},
    {"VEK_DEV_DEMO", "track of the title's demo race"},
    {"VEK_DEV_GARAGE", "begins in the garage"},
    {"VEK_DEV_SCRAPBOOK", "begins in the scrapbook"},
    {"VEK_DEV_ENDING", "begins with the ending; 1: with all that it asks for"},
    {"VEK_DEV_SEED", "number for what is drawn by lot before races; fast runs without one draw the same every time"},
    {"VEK_DEV_SETUP", "1: the questions of the first start come again"},
    {"VEK_DEV_OPTIONS", "opens the options over the first main menu"},
    {"VEK_DEV_MODS", "1: opens the page of custom tracks there"},
    {"VEK_DEV_UPDATE", "version that the updater takes this program for"},

    // Players and computer karts
    {"VEK_DEV_PAD", "script of the first pad, as menu+10:X,race+100:Z"},
    {"VEK_DEV_PAD2", "of the second"},
    {"VEK_DEV_PAD3", "of the third"},
    {"VEK_DEV_PAD4", "of the fourth"},
    {"VEK_DEV_RANDOM", "seed of one to four players who press whatever they like"},
    {"VEK_DEV_TYPE", "texts for the fields that open, as first|second"},
    {"VEK_DEV_AUTOPILOT", "the computer drives for the player; 4: he also slides and boosts"},
    {"VEK_DEV_AUTOPILOT_LANE", "lane that it follows, 0 to 2"},
    {"VEK_DEV_HOP_MS", "it hops every so many milliseconds"},
    {"VEK_DEV_HOP_AT", "file with places where it hops"},
    {"VEK_DEV_DRIVE", "drives as told from the start, as time:buttons"},
    {"VEK_DEV_ROUTE", "points in a hub that it visits, as x,z,wait;..."},
    {"VEK_DEV_WARP", "place where the player stands, as x,y,z,yaw"},
    {"VEK_DEV_BOOST", "a boost, as milliseconds:amount:kind"},
    {"VEK_DEV_MASK", "masks for the players of a battle"},
    {"VEK_DEV_BOT_SPEED", "top speed of computer karts in per cent"},
    {"VEK_DEV_NO_ITEMS", "weapon crates give nothing, and computer karts fire only in races with a boss"},

    // Pictures and sound
    {"VEK_DEV_SHOT_DIR", "folder for pictures of the running game"},
    {"VEK_DEV_SHOT_EVERY", "frames between them; 60"},
    {"VEK_DEV_SHOT_FROM", "frame of the first"},
    {"VEK_DEV_SHOT_PRESENTED", "they show the finished picture, as large as the window"},
    {"VEK_DEV_NO_PICTURES", "what the game draws is not decoded"},
    {"VEK_DEV_NO_LEVEL_DEPTH", "pieces of a level without depth test"},
    {"VEK_DEV_NO_TEX_PATTERNS", "moving textures stand still"},
    {"VEK_DEV_RETAIL_CULL", "only what the level's own lists call visible is drawn"},
    {"VEK_DEV_CAMERA", "fixed camera, as x,y,z and three angles"},
    {"VEK_DEV_CAMERA_TOUR", "file with places that the camera visits"},
    {"VEK_DEV_CAMERA_TOUR_FROM", "frame of the first; 1500"},
    {"VEK_DEV_CAMERA_TOUR_EVERY", "frames at each; 20"},
    {"VEK_DEV_NUDGE", "part of the camera that is moved once: pitch, yaw, roll, x, y or z"},
    {"VEK_DEV_NUDGE_BY", "by so much; 1"},
    {"VEK_DEV_NUDGE_FRAME", "and when"},
    {"VEK_DEV_AUDIO", "file for all sound, 16 bits stereo"},
    {"VEK_DEV_SPU_AUDIT", "file with what the sound processor was told"},
    {"VEK_PGEO_DEBUG", "shows how the precise drawing finds its corners"},

    // Measurements, dumps and ghosts
    {"VEK_DEV_HASH", "file with a hash of the game for each frame"},
    {"VEK_DEV_HASH_FIELDS", "line of that file whose fields are all named"},
    {"VEK_DEV_TRACE", "file with the player's kart in each frame"},
    {"VEK_DEV_STATS", "1: KART SETUP tells what the kart drives with"},
    {"VEK_DEV_RESULTS", "file with the places after VEK_DEV_RESULTS_MS"},
    {"VEK_DEV_RESULTS_MS", "30000"},
    {"VEK_DEV_PODIUM", "file with the places of each cup"},
    {"VEK_DEV_GHOST_IN", "ghost that is driven against"},
    {"VEK_DEV_GHOST_OUT", "file for the ghost of the race"},
    {"VEK_DEV_DRIVER_DUMP", "file with the records of all karts"},
    {"VEK_DEV_RAM", "the player rams every mover, and this file tells what came of it"},
    {"VEK_DEV_RAM_STAR", "he wears a mask for it"},
    {"VEK_DEV_CAPTURE", "frame of which everything is kept in a folder"},
    {"VEK_DEV_DUMP_FRAME", "frame whose polygons are written"},
    {"VEK_DEV_DUMP_EVERY", "again every so many frames"},
    {"VEK_DEV_VRAM_DUMP", "frame whose video memory is written"},
    {"VEK_DEV_QUAD_DUMP", "file with the pieces of the level"},
    {"VEK_DEV_MODEL_DUMP", "file with the models of each level"},
    {"VEK_DEV_COLL_PROBE", "file with the ground along all lanes"},
    {"VEK_DEV_COLL_PROBE_IN", "places that are asked instead"},
    {"VEK_DEV_MOVER_LOG", "file with what movers do"},
    {"VEK_DEV_MOVER_LOG_EVERY", "their places every so many frames"},
    {"VEK_DEV_MOVER_POSES", "file with their places in one frame"},
    {"VEK_DEV_MOVER_POSES_FRAME", "which one; 60"},

    // Movers, tracks and seeds
    {"VEK_DEV_MOVERS_ONLY", "movers stand still, and the level is not drawn"},
    {"VEK_DEV_MOVERS_HELD", "movers stand still"},
    {"VEK_DEV_MOVERS_OPEN", "movers count as near"},
    {"VEK_DEV_MOVERS_REST", "movers stay at their first place"},
    {"VEK_DEV_HIDE_MOVERS", "movers are not drawn"},
    {"VEK_DEV_TRACK_CATALOGUE", "folder that stands for the list of tracks to be had"},
    {"VEK_DEV_IMPORT_ORIGINALS", "an import also writes each track's LEV and VRM files into its folder in assets/tracks"},
    {"VEK_SOLO_PYTHON", "the Python that plays seeds for one"},
};

// The span points straight at the constant table, which lasts as long as the program, so callers
// may keep it and need not free anything.
std::span<const DevSwitch> DevSwitch_Table() { return Table; }

// Goes through the environment rather than through the table, because only this way does a
// misspelt switch come to light. VEK_DEV_LAP=3 matches no row and is logged as "no such switch",
// where a walk over the rows would pass it by in silence. Nothing is changed or refused here; the
// function only writes to the log.
void DevSwitch_ReportAll() {
    // SDL returns a list of NAME=value strings that ends with a null pointer, or null if it fails.
    // The loop's first test covers the failure, so nothing is logged then.
    char** const variables = SDL_GetEnvironmentVariables(SDL_GetEnvironment());
    for (char** variable = variables; variable && *variable; ++variable) {
        // Both views point into SDL's list and copy nothing. VEK_DEV_LAPS=3 gives the name
        // VEK_DEV_LAPS. The first equals sign ends the name, so a value may contain more of them.
        const std::string_view text = *variable, name = text.substr(0, text.find('='));
        // A switch that is set to nothing is passed over, much as DevEnv_Value treats it as unset.
        // VEK_DEV_LAPS= has 13 characters and its name 12, so 12 + 1 reaches the whole length and
        // the line is skipped. The prefix also leaves out VEK_PGEO_DEBUG and VEK_SOLO_PYTHON,
        // which have rows but are not reported.
        if (!name.starts_with("VEK_DEV_") || name.size() + 1 >= text.size()) continue;
        // Compares whole names, and upper and lower case count as different. The rows are searched
        // from the top, so they need no sorting.
        const auto* const row = std::ranges::find_if(Table, [name](const DevSwitch& one) { return one.name == name; });
        // Prints the whole variable and not the view of its name, because %s needs a closing null
        // and the name ends at the equals sign. A line reads "[VEK Dev] VEK_DEV_LAPS=3: laps of
        // the race".
        NativeLog_Print("[VEK Dev] %s: %s\n", *variable, row == std::end(Table) ? "no such switch" : row->help);
    }
    // One call frees the list together with its strings. It must stay behind the loop, whose views
    // point into them.
    SDL_free(variables);
}
