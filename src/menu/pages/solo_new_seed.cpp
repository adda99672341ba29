// The pages that make a new solo seed.
#include "core/settings.h"
#include "game/engine/text/game_text.h"
#include "menu/pages/solo_pages.h"
#include "solo/generate.h"
#include "solo/runtime_files.h"
#include "solo/solo.h"
#include "solo/track_list.h"

#include <algorithm>

namespace {

// Also the size of `s_seed.players`, so the check in `Frontend_StepLocalPlayerCount` keeps the
// indexes inside the array.
constexpr i32 MostPlayers = 4;

struct LocalPlayer {
    std::string name;
    i32 file = 0;  // index in `Solo_GetFiles`
};

// The choices for the seed being made, shared by the pages from the file list to the review and
// reset by `choose`. One player uses `file` and `name`; several use the first `playerCount`
// entries of `players`. Entries beyond that keep their names, so a player who is removed and added
// again is still called the same.
struct {
    i32 file = 0;
    std::string name;  // name of a single player; empty: the name in the file
    i32 playerCount = 1;
    LocalPlayer players[MostPlayers];
} s_seed;

// `index` must be valid; nothing is checked here. The reference points into the list of files, so
// callbacks keep the index or a copy instead.
const SoloFileEntry& fileAt(i32 index) { return Solo_GetFiles()[std::size_t(index)]; }
std::string drawable(const std::string& text) { return Text_FilterDrawable(text, 64); }
std::string countText() { return "< " + std::to_string(s_seed.playerCount) + " >"; }

// `number`: 0 for the first player. A single player may leave the name empty.
void namePlayer(i32 number, std::string_view name) {
    const bool isAlone = s_seed.playerCount == 1;
    // Keeps both places for the first player's name in step. Alone, "Ann" goes into both, while an
    // empty name clears only `s_seed.name`, so `players[0]` still has a name when others join.
    // With several players it is the reverse: an empty name clears only `players[0]`. Other
    // players never touch `s_seed.name`.
    if (!number && (isAlone || !name.empty())) s_seed.name = name;
    if (!isAlone || !name.empty()) s_seed.players[number].name = name;
}

void Frontend_StepLocalPlayerCount(i32 by) {
    const i32 count = s_seed.playerCount + by;
    // Beyond 1 and 4 the step is ignored; the count doesn't wrap around.
    if (count < 1 || count > MostPlayers) return;
    s_seed.playerCount = count;
    // From 1 to 2 this is `players[1]`. If it has no name yet, it becomes "Player 2" and takes the
    // first player's file. A name that was entered before stays, together with its file.
    std::string& newest = s_seed.players[count - 1].name;
    if (newest.empty()) {
        newest = "Player " + std::to_string(count);  // a default for players without a keyboard
        s_seed.players[count - 1].file = s_seed.players[0].file;
    }
    // Back at one player, every entry returns to the file chosen at the start. Otherwise a file
    // that was changed on the players' page would come back with the next added player.
    for (LocalPlayer& player : s_seed.players)
        if (count == 1) player.file = s_seed.file;
}

bool isTaken(i32 number) {
    const auto hasName = [&](const LocalPlayer& other) { return other.name == s_seed.players[number].name; };
    // The player's own entry is counted too, so a name is taken from the second match on. Entries
    // beyond `playerCount` don't count, and upper and lower case differ.
    return std::count_if(s_seed.players, s_seed.players + s_seed.playerCount, hasName) > 1;
}

void stepFile(i32 number, i32 by) {
    i32& file = s_seed.players[number].file;
    const i32 count = i32(Solo_GetFiles().size());
    for (i32 i = 0; i < count; ++i) {
        // Adding `count` keeps the result from being negative: with 5 files, one step left from 0
        // gives (0 - 1 + 5) % 5 = 4. Files with an error are skipped. After `count` tries the
        // index is back where it began, so the loop ends even if no file can be used.
        file = (file + by + count) % count;
        if (fileAt(file).error.empty()) return;
    }
}

PageRow playerRow(i32 number) {
    LocalPlayer& player = s_seed.players[number];
    PageRow row = {.label = std::to_string(number + 1) + ". " + (player.name.empty() ? "Enter name" : drawable(player.name)),
                   .value = drawable(fileAt(player.file).title),
                   .field = PageField{.text = player.name, .done = [number](std::string_view text) { namePlayer(number, text); }}};
    row.hint = isTaken(number) ? "Enter a distinct name for this player." : "Left / Right changes this player's YAML.";
    // With one player the file was chosen on the first page and can't be changed here.
    if (s_seed.playerCount > 1) row.step = [number](i32 by) { stepFile(number, by); };
    return row;
}

Page localPlayers() {
    Page page = {.title = "Local players", .footer = "*: SELECT   ^: BACK"};
    page.rows.push_back({.label = "Players", .value = countText(), .step = Frontend_StepLocalPlayerCount});
    for (i32 i = 0; i < s_seed.playerCount; ++i) page.rows.push_back(playerRow(i));
    page.rows.push_back({.label = "Return to review", .choose = Page_Close});
    return page;
}

// The request for a single player. Several players go through `players` instead, where each has a
// name and a file.
SoloSeedRequest request() {
    const SoloFileEntry& file = fileAt(s_seed.file);
    return {.yaml = file.path, .preset = file.isPreset ? file.id : "", .name = s_seed.name, .withOptions = true};
}

std::vector<SoloSeedPlayer> players() {
    std::vector<SoloSeedPlayer> players;
    for (i32 i = 0; i < s_seed.playerCount; ++i) players.push_back({s_seed.players[i].name, fileAt(s_seed.players[i].file).path});
    return players;
}

// Shows the problem itself, so callers just return on false.
bool isReady() {
    const std::string problem = CheckSoloRuntimeFiles();
    if (!problem.empty()) Page_Tell(SoloTitle, problem);
    return problem.empty();
}

void generate() {
    if (!isReady()) return;
    // The first argument of `SoloGenerate_StartPlayersJob` chooses between making the seed and, in
    // `saveYaml`, writing the YAML.
    const bool isStarted = s_seed.playerCount > 1 ? SoloGenerate_StartPlayersJob(false, players(), true) : SoloGenerate_Generate(request());
    SoloPages_Await(isStarted, [] { SoloPages_ListSeeds(Solo_GetLastRoomId()); });
}

void saveYaml() {
    if (!isReady()) return;
    const bool isStarted = s_seed.playerCount > 1 ? SoloGenerate_StartPlayersJob(true, players(), true) : SoloGenerate_ExportRoomYaml(request());
    SoloPages_AwaitYaml(isStarted);
}

std::string startText() {
    return s_seed.playerCount > 1 ? std::to_string(s_seed.playerCount) + " local players" : "Start: " + drawable(fileAt(s_seed.file).title);
}

std::string optionsText() {
    // Without tracks the text stops at the options; 1 gives "plus 1 custom track" and 2 gives
    // "plus 2 custom tracks".
    const i32 tracks = Solo_CountStartTracks();
    if (!tracks) return "Options: as set on the previous page";
    return "Options: as set, plus " + std::to_string(tracks) + " custom track" + (tracks > 1 ? "s" : "");
}

PageRow nameRow(bool isAlone) {
    constexpr i32 Longest = 128;
    // Shows the name that `namePlayer` changes for the current number of players. With several
    // players the capacity is half, 64 instead of 128.
    const std::string& name = isAlone ? s_seed.name : s_seed.players[0].name;
    PageRow row = {.label = isAlone ? "Slot name:" : "Player 1:", .value = name.empty() ? "The YAML's own" : drawable(name)};
    row.field = PageField{.text = name, .capacity = isAlone ? Longest : Longest / 2, .done = [](std::string_view text) { namePlayer(0, text); }};
    if (name.empty()) row.hint = "The YAML's own name is used unless you change it here.";
    return row;
}

Page review() {
    const bool isAlone = s_seed.playerCount == 1;
    Page page = {.title = "Review", .text = startText(), .footer = "*: SELECT   ^: BACK"};
    page.rows.push_back(nameRow(isAlone));
    page.rows.push_back({.label = "Players",
                         .value = countText(),
                         .hint = isAlone ? "" : "Each player's YAML with shared option edits and track picks.",
                         .choose = [] { SoloPages_Open(localPlayers); },
                         .step = Frontend_StepLocalPlayerCount});
    page.rows.push_back(SoloPages_PasswordRow());
    page.rows.push_back({.label = "Generate", .hint = optionsText(), .choose = generate});
    page.rows.push_back({.label = "Save YAML for a room", .hint = "The YAML's own settings stay; the tracks are added.", .choose = saveYaml});
    return page;
}

void openReview() { SoloPages_Open(review); }

// The inbox comes first, so that the search can find tracks that were just put there. The file is
// looked up when the search starts, not when this is called.
void findTracks(std::function<void()> whenFound) {
    SoloPages_AwaitInbox([whenFound = std::move(whenFound)] { SoloPages_Await(SoloGenerate_ListTracks(fileAt(s_seed.file).path), whenFound); });
}

void chooseTracks() {
    // With no tracks to choose from, the track page is skipped. `searchAgain` passes an empty
    // callback, so the player is back on the page where the search was started.
    if (Solo_GetTrackCount())
        SoloTracks_Open({.saveYaml = saveYaml, .goOn = openReview, .searchAgain = [] { findTracks([] {}); }});
    else
        openReview();
}

// Starts over with this file: describes its options, then leads through the option groups and the
// track search to the review.
void choose(i32 index) {
    const SoloFileEntry& file = fileAt(index);
    if (!file.error.empty()) return Page_Tell(SoloTitle, Text_FilterDrawable(file.error, 200));
    const std::string own = g_settings.slot[0] ? g_settings.slot : "Player";
    // Drops the names, files and player count of an earlier choice, so nothing of them gets into
    // this seed.
    s_seed = {};
    s_seed.file = index;
    // With the slot "Ann", a preset without a name gets "Ann". The player's own YAML without a
    // name leaves `s_seed.name` empty, and the name in the file counts.
    s_seed.name = file.name.empty() && file.isPreset ? own : file.name;
    for (LocalPlayer& player : s_seed.players) player.file = index;
    // The first player gets a name in any case, since an empty one can't stand for the file's name
    // in a list of several players.
    s_seed.players[0].name = s_seed.name.empty() ? own : s_seed.name;
    Solo_ClearTrackList();
    SoloPages_Await(Solo_DescribeOptions(file.path), [title = file.title] { SoloOptions_OpenGroups(title, [] { findTracks(chooseTracks); }); });
}

Page files() {
    Page page = {.title = "New Solo Seed", .footer = "*: CHOOSE   ^: BACK"};
    const i32 count = i32(Solo_GetFiles().size());
    if (!count) page.text = "No presets found.";
    // Files that can't be used get a row too, where choosing them tells the reason. Row and file
    // index therefore stay the same.
    for (i32 i = 0; i < count; ++i) {
        const SoloFileEntry& file = fileAt(i);
        page.rows.push_back({.label = Text_FilterDrawable(file.title, 52),
                             .value = file.error.empty() ? "" : "Can't be used",
                             .hint = Text_FilterDrawable(file.summary, LongestHint),
                             .choose = [i] { choose(i); }});
    }
    return page;
}

}  // namespace

void SoloNewSeed_Open() { SoloPages_Open(files); }
