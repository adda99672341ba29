// The tab "Seed" of the page "Mods": custom tracks that the seed needs.
#include "ap/contract/seed.h"
#include "ap/runtime/needed_downloads.h"
#include "ap/session/ap_session.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/publisher_settings.h"
#include "game/engine/picture/font.h"
#include "menu/menu_sound.h"
#include "menu/pages/mods_tabs.h"
#include "menu/pages/page_list.h"
#include "renderer/window_services.h"
#include "solo/solo.h"
#include "tracks/registry/consent.h"
#include "tracks/registry/track_registry.h"
#include "tracks/runtime/install_pump.h"
#include "tracks/runtime/track_library.h"
#include "tracks/store/track_title.h"

#include <algorithm>

using namespace ids;

namespace {
struct {
    ModsList list;
    // Starts at the highest number, so that the first `refill` finds a difference even if the real
    // count is still 0.
    u32 generation = ~0u;
    std::size_t rows = 0;  // number of rows when the list was filled
    // `isChecking` is set by `rescan` and cleared in `frame` when the checks have ended.
    // `wasInstalling` holds the previous frame's value for `tellProgress`.
    bool isChecking = false, wasInstalling = false;
    std::string progress;  // last text about the installation that was shown
} s;

const std::vector<NeededTrackRow>& rows() { return SeedTracks_Rows(); }
std::string countReady() { return std::to_string(SeedTracks_CountReady()); }
std::string readyCount() { return countReady() + " / " + std::to_string(rows().size()); }
// Without needed tracks the tab is left out of the bar. If it was open at that moment, the page
// moves to the tab "Tracks".
bool isThere() { return !rows().empty(); }

void refill() {
    if (s.generation == NeededTracks_Generation() && s.rows == rows().size()) return;
    s.generation = NeededTracks_Generation();
    s.rows = rows().size();
    std::vector<ModsList::Entry> entries;
    // The key joins track and version, so the cursor stays on the same version after a refill. The
    // author becomes searchable along with the title.
    for (const NeededTrackRow& row : rows()) entries.push_back({row.key + row.version, row.title, row.author});
    s.list.fill(std::move(entries));
}

// Anything that is neither ready nor missing gets "CHECK", for example a state between the two.
const char* stateOf(const NeededTrack& track) { return track.isReady() ? "READY" : track.isMissing() ? "MISSING" : "CHECK"; }

// Installs what the plan for the whole seed contains, not the row under the cursor. If the plan
// has nothing to download, its own text tells the player why.
void install() {
    const SeedDownloadPlan plan = SeedTracks_Plan();
    if (plan.kind != SeedDownloadPlan::Downloadable) return Mods_Tell(plan.text);
    const std::string count = std::to_string(plan.count) + (plan.count == 1 ? " track (" : " tracks (") + DownloadSize_Text(plan.bytes);
    ModsPopup::ask("Download " + count + ") from Project Dedav?", [] {
        // Runs when the player answers yes, which can be many frames after the question, so a
        // refusal to start is reported from the state at that time.
        if (!SeedTracks_StartInstall()) Mods_Tell(SeedTracks_InstallText());
    });
}

// Starts the checks and returns without waiting for their result; `frame` reports it once
// `NeededTracks_AreChecked` is true. During an installation `Mods_MayRefresh` refuses and shows
// the reason itself.
void rescan() {
    if (!Mods_MayRefresh()) return;
    TrackRegistry_Refresh(true);
    CustomTracks_CheckSeedPermissions(true);
    NeededTracks_Check();
    s.isChecking = true;
}

// Shows the first 8 characters of the hash. With no name, the hash "0123abcdef..." and index 3 the
// result is "Patch: patch (0123abcd...) slot 3"; a negative index leaves the slot out.
std::string patchOf(const PlanPackage& track) {
    if (track.patchSha256.empty()) return "Patch: none named by this room";
    return "Patch: " + (track.patchName.empty() ? "patch" : track.patchName) + " (" + track.patchSha256.substr(0, 8) + "...)" +
           (track.bigfileIndex >= 0 ? " slot " + std::to_string(track.bigfileIndex) : "");
}

std::string filesText(const NeededTrackRow& row) {
    // Without a record in the content plan there are no pins or folder to describe, so the check's
    // message is the whole text.
    const PlanPackage* const found = ContentPlan_GetEntryRecord(row.package);
    if (!found) return row.check.message;
    const PlanPackage& track = *found;
    const bool areForRelicRace = row.check.hasMainFiles && !row.check.hasRelicFiles;  // only the files of the Relic Race are missing
    // The same flag selects the pins here and the folder below, so that sizes and folder belong to
    // the same set of files.
    const PinnedFiles& files = NeededTrack_Pins(track, areForRelicRace);
    const std::string folder = "assets/tracks/" + NeededTrack_Folder(track, areForRelicRace) + "/original. ";
    return "Version " + row.version + ". LEV " + DownloadSize_Text(u64(files.levBytes)) + " and VRM " + DownloadSize_Text(u64(files.vrmBytes)) +
           " with the exact hashes the seed pins. Files added by hand go in " + folder + patchOf(track) + ". " + row.check.message;
}

std::string versionsText(const NeededTrackRow& row) {
    std::string text;
    for (const TrackListEntry& entry : TrackLibrary_List().entries) {
        const std::string& own = entry.presentation.trackKey;
        // Skips entries that are neither installed nor failed, then those of other tracks. An
        // entry without its own key is compared by the key made from its title.
        if ((!entry.installed && !entry.failed) || (own.empty() ? TrackKey_FromTitle(entry.title) : own) != row.key) continue;
        const char* const state = entry.failed ? "failed checks" : entry.presentation.isFromPatch ? "imported" : "installed";
        // The version is cut to 24 characters for display, while the comparison with the seed's
        // version uses the full text.
        text += "v" + entry.version.substr(0, 24) + " " + state + (entry.version == CustomPackage_VersionOf(row.version) ? ", the seed's version. " : ". ");
    }
    return text.empty() ? "No installed track with this name." : text + "The seed checks the exact files, not the name.";
}

i32 serviceTrackOf(const NeededTrackRow& row) {  // the track's number at the download service, 0 unknown
    if (row.serviceTrackId) return row.serviceTrackId;
    // The key known to the registry comes before the key made from the title. Offers with number 0
    // are passed over, since 0 means unknown to the caller.
    const auto hasItsKey = [&](const CustomDedavRevision& track) {
        const std::string listed = TrackRegistry_KeyForDedavTrack(track.trackId);
        return track.trackId && (listed.empty() ? TrackKey_FromTitle(track.title) : listed) == row.key;
    };
    const auto& offered = InstallPump_Tracks().rows;
    const auto found = std::ranges::find_if(offered, hasItsKey);
    return found == offered.end() ? 0 : found->trackId;
}

void openSource(const NeededTrackRow& row) {
    // A negative `package` marks a track that comes with the game, so there is nothing to look up.
    if (row.package < 0) return Mods_Tell("Comes with the game. No source page.");
    const i32 track = serviceTrackOf(row);
    if (!track) return Mods_Tell("No source page is known for this track.");
    const std::string address = "https://" + std::string(Publisher::TrackServiceHost) + "/tracks/" + std::to_string(track);
    Mods_Tell(Desktop_OpenUrl(address.c_str()) ? "Opened the source page." : "Could not open the source page.");
}

std::string identityText() {
    const auto named = [](const std::string& text) { return text.empty() ? "unknown" : text; };
    const std::size_t count = rows().size();
    return std::string(Solo_GetState() == SoloSessionState::Connected ? "Play Solo seed" : "Connected room") + ". Seed " + named(ApSession_GetRoomSeedName()) +
           ". Slot " + named(ApSession_GetSlotName()) + ". Needs " + std::to_string(count) + (count == 1 ? " custom track, " : " custom tracks, ") +
           countReady() + " ready.";
}

void openOptions(const NeededTrackRow& row) {
    // The functions hold copies of `row`: the popup lives on over later frames, in which the list
    // of rows may be rebuilt and a reference would dangle.
    ModsPopup::choose({{"Files", [row] { ModsPopup::read(filesText(row)); }},
                       {"Installed versions", [row] { ModsPopup::read(versionsText(row)); }},
                       {"Source page", [row] { openSource(row); }},
                       {"Seed identity", [] { ModsPopup::read(identityText()); }}});
}

// Builds the card's text for a track that isn't ready. An offered, missing track of known size
// starts with an empty text and gets size and source from `add`, which puts a space only between
// parts. With an unknown size a general sentence stands in, and otherwise the check's message is
// used.
std::string sourceOf(const NeededTrackRow& row) {
    const bool isOffered = row.source == TrackSource::Download, hasSize = isOffered && row.check.isMissing() && row.bytes;
    // true: the state isn't `NotInstalled`, for example while the files are being checked; the card then shows the check's message
    const bool hasOwnFiles = row.check.state != ManagerState::NotInstalled;
    std::string text = isOffered && !hasOwnFiles ? (hasSize ? "" : "Download from Project Dedav.") : row.check.message;
    const auto add = [&text](const std::string& more) { text += (text.empty() ? "" : " ") + more; };
    if (hasSize) add(DownloadSize_Text(row.bytes) + ", Project Dedav");
    if (row.source == TrackSource::AuthorRefuses) add(Consent_StatusText());
    return text;
}

void drawCard(const NeededTrackRow& row) {
    constexpr i32 Step = ModsCard::Line;
    ModsCard::userLine(ModsCard::Top, row.title, TextColour::Orange);
    if (!row.check.isReady()) {  // the text about getting the track needs the lines of author and version
        ModsCard::userText(ModsCard::Top + Step, sourceOf(row), 6);
        return ModsCard::action(ManagerState_Name(int(row.check.state)), "");
    }
    if (!row.author.empty()) ModsCard::userLine(ModsCard::Top + Step, "from " + row.author);
    if (!row.version.empty()) ModsCard::userLine(ModsCard::Top + 2 * Step, "v" + row.version);
    ModsCard::action("Files verified", "");
}

// Drops the room's name and keeps the count if both don't fit in 464 units. The page shows this
// when it has no other message.
std::string summary() {
    constexpr i32 Width = 464;
    const std::string& room = ApSession_GetRoomSeedName();
    const std::string count = readyCount() + " tracks ready", whole = room.empty() ? count : room + ": " + count;
    return Font_ShownWidth(whole, Font::Small) <= Width ? whole : count;
}

const char* buttons() {
    if (SeedTracks_IsInstalling()) return "Installing...";
    // Leaves out the install button when the ready tracks equal the rows, for example 5 of 5.
    return SeedTracks_CountReady() == i32(rows().size()) ? "[ Options  L2 Rescan  ^: Back" : "* Install  [ Options  L2 Rescan  ^: Back";
}

// Shows progress when the text has changed, so that other messages can be read meanwhile.
void tellProgress() {
    const bool isInstalling = SeedTracks_IsInstalling(), wasInstalling = std::exchange(s.wasInstalling, isInstalling);
    // The first frame after an installation still passes this line, so its closing text is shown.
    // The frame after that clears the memory, so that the next installation can start with the
    // same text and still be told.
    if (!isInstalling && !wasInstalling) return s.progress.clear();
    if (s.progress == SeedTracks_InstallText()) return;
    s.progress = SeedTracks_InstallText();
    Mods_Tell(s.progress);
}

void frame(u32 tapped) {
    refill();
    tellProgress();
    // Clearing the flag first makes this message appear once for each rescan.
    if (s.isChecking && NeededTracks_AreChecked()) {
        s.isChecking = false;
        Mods_Tell("Rescanned. Ready: " + readyCount() + ".");
    }
    const bool isTyping = s.list.steer(tapped);
    const i32 chosen = s.list.chosen();
    const auto row = [chosen]() -> const NeededTrackRow& { return rows()[std::size_t(chosen)]; };  // read anew, since an action may change the rows
    // `chosen` is negative when no row is visible, for example after a search without matches;
    // `row()` must not be called then.
    if (chosen >= 0 && !isTyping) {
        if (tapped & (PageKey::Confirm | PageKey::Square | PadBit::MenuStats)) Menu_Play(Sound::MenuChoose);
        if (tapped & PageKey::Confirm) install();
        if (tapped & PageKey::Square) openOptions(row());
        if (tapped & PadBit::MenuStats) rescan();
    }
    s.list.draw([](i32 i) { return ModsRow{rows()[std::size_t(i)].title, stateOf(rows()[std::size_t(i)].check)}; }, "");
    // An open popup draws its own footer in place of the card and the buttons.
    if (chosen < 0 || ModsPopup::isDrawn()) return;
    drawCard(row());
    s.list.drawFooter(buttons());
}
}  // namespace

// The page calls `open` of every tab without a test for null, so an empty function stands here;
// `frame` fills the list itself.
const ModsTab ModsSeedTab = {"Seed", "Seed", "modseed", isThere, [] {}, frame, nullptr, summary};
