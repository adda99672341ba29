// The tab "Tracks" of the page "Mods".
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/text_input.h"
#include "game/world/dev/dev_screen.h"
#include "menu/menu_sound.h"
#include "menu/pages/installed_mods.h"
#include "menu/pages/mod_picture.h"
#include "menu/pages/mods_tabs.h"
#include "menu/pages/page_list.h"
#include "menu/text/ui_text.h"
#include "psx/disc/assets.h"
#include "tracks/registry/consent.h"
#include "tracks/registry/track_registry.h"
#include "tracks/runtime/install_pump.h"
#include "tracks/service/service_http.h"

#include <map>

using namespace ids;
using InstalledMods::Presence;

namespace {
// The lists know entries only by position, so rowsOfTracks and rowsOfVersions turn entry i of a
// list into a row of the catalogue. Each must be filled in step with its list, or the card and the
// buttons would act on another row than the one under the cursor.
struct {
    ModsList tracks, versions;
    std::vector<std::size_t> rowsOfTracks, rowsOfVersions;  // indices in the catalogue
    // One value for each row of the catalogue, so the index is a catalogue row and not a list
    // entry.
    std::vector<Presence> presence;
    // Generation numbers last seen by refill(), which rebuilds only when one of them differs.
    u32 catalogue = 0, installed = 0;
    bool showsVersions = false;
} s;

const std::vector<CustomDedavRevision>& catalogue() { return InstallPump_Tracks().rows; }

// Key that joins the revisions of one track. Rows with the id 0 are grouped by their package
// instead, since otherwise they would all count as one track.
std::string trackOf(const CustomDedavRevision& row) { return row.trackId ? std::to_string(row.trackId) : row.packageUuid; }

ModsList::Entry entryOf(const CustomDedavRevision& row) { return {ModDownload_Id(row), row.title, row.author + " " + row.version + " " + row.game}; }

void fillVersions(const std::string& track) {
    s.versions = {};  // ends the search in another track's versions
    s.rowsOfVersions.clear();
    std::vector<ModsList::Entry> entries;
    for (std::size_t i = 0; i < catalogue().size(); ++i)
        if (trackOf(catalogue()[i]) == track) {
            s.rowsOfVersions.push_back(i);
            entries.push_back(entryOf(catalogue()[i]));
        }
    s.versions.fill(std::move(entries));
}

// The map gives each track's place in the list. With the rows A (old), B, A (current), A gets
// place 0 and B place 1; the third row then replaces A's, so rowsOfTracks becomes {2, 1}.
void fillTracks() {  // lists each track once, if possible as its current revision
    std::map<std::string, std::size_t> places;
    std::vector<ModsList::Entry> entries;
    s.rowsOfTracks.clear();
    for (std::size_t i = 0; i < catalogue().size(); ++i) {
        const CustomDedavRevision& row = catalogue()[i];
        const auto [place, isNew] = places.emplace(trackOf(row), s.rowsOfTracks.size());
        if (isNew) {
            s.rowsOfTracks.push_back(i);
            entries.push_back(entryOf(row));
        } else if (row.isCurrent && !catalogue()[s.rowsOfTracks[place->second]].isCurrent) {
            // Replaced in its place, so the track stays where its first revision put it, and the
            // rows and entries stay in step.
            s.rowsOfTracks[place->second] = i;
            entries[place->second] = entryOf(row);
        }
    }
    // entryOf() sets the id of a single revision as key. The track's own key lets the cursor stay
    // on the track when another revision becomes the current one.
    for (std::size_t i = 0; i < entries.size(); ++i) entries[i].key = trackOf(catalogue()[s.rowsOfTracks[i]]);
    s.tracks.fill(std::move(entries));
}

// Must run before anything in the frame uses stored rows, since they are indices into a catalogue
// that may have been replaced. A change of the installed mods renews only the presence; a new
// catalogue also renews the track list.
void refill() {
    const u32 list = InstallPump_Tracks().generation, installed = InstalledMods::generation();
    if (s.catalogue == list && s.installed == installed) return;
    s.presence.clear();
    for (const CustomDedavRevision& row : catalogue()) s.presence.push_back(InstalledMods::presenceOf(row, catalogue()));
    s.installed = installed;
    if (s.catalogue == list) return;
    s.catalogue = list;
    // The rows of the versions belong to the old catalogue, so the tab returns to the tracks and
    // ends any typing in the list that disappears.
    if (std::exchange(s.showsVersions, false)) TextInput_Stop();
    // The empty text takes away the message that refresh() left.
    Mods_Tell(InstallPump_Tracks().message.empty() ? "" : UiText_MapPadGlyphs("Could not refresh tracks. L2: Retry."));
    fillTracks();
}

const std::vector<std::size_t>& shownRows() { return s.showsVersions ? s.rowsOfVersions : s.rowsOfTracks; }
ModsList& shownList() { return s.showsVersions ? s.versions : s.tracks; }
// Null if the list shows no entry. The pointer leads into the catalogue itself, so it must not be
// kept beyond the frame.
const CustomDedavRevision* chosen() {
    const i32 entry = shownList().chosen();
    return entry < 0 ? nullptr : &catalogue()[shownRows()[std::size_t(entry)]];
}

bool isOnItsWay(const CustomDedavRevision& row) { return InstallPump_Download().isRunning && InstallPump_Download().id == ModDownload_Id(row); }
// Rows from the repository need no consent. For the others only the answer Allowed counts, so an
// undecided state also blocks the download.
bool isAllowed(const CustomDedavRevision& row) {
    return row.isFromRepository || Consent_IsDownloadAllowed({row.trackId, row.authorId, row.permission, ""}) == ConsentDecision::Allowed;
}

// The order of the checks decides what the player gets. An installed track opens its options even
// if its status or the consent would forbid a download. Confirming the row that is being
// downloaded does nothing, while another row gets the text about waiting.
void install(const CustomDedavRevision& row) {
    Menu_Play(Sound::MenuChoose);
    if (const TrackListEntry* const installed = InstalledMods::find(row)) return InstalledMods::openOptions(*installed);
    if (!row.status.empty()) return Mods_Tell(row.status);
    if (!isAllowed(row)) return Mods_Tell(Consent_StatusText());
    if (isOnItsWay(row)) return;
    if (InstallPump_Download().isRunning) return Mods_Tell("Wait for the download to finish.");
    Mods_Tell(InstallPump_StartTrack(row) ? "" : "Could not start download.");
}

// Both modes give "Arcade, TT", and no known mode gives "Other".
std::string racesOf(u32 modes) {
    std::string races;
    for (const auto& [mode, name] : {std::pair(DedavMode::Arcade, "Arcade"), std::pair(DedavMode::TimeTrial, "TT")})
        if (modes & mode) races += (races.empty() ? "" : ", ") + std::string(name);
    return races.empty() ? "Other" : races;
}

// Hundredths are rounded down: 80160 ticks are 83 s and 480 ticks, which gives "01:23.50".
std::string timeOf(i32 ticks) {
    constexpr i32 Second = 960;
    char text[16];
    std::snprintf(text, sizeof text, "%02d:%02d.%02d", ticks / Second / 60, ticks / Second % 60, ticks % Second * 100 / Second);
    return text;
}

// Tells what Confirm would do, so its conditions must follow those of install(). A running
// download comes first here, because its progress replaces the other texts.
void drawAction(const CustomDedavRevision& row, Presence presence) {
    if (isOnItsWay(row)) return ModsCard::action(InstallPump_Download().message, "");
    if (presence == Presence::Same)
        return ModsCard::action(InstalledMods::isOff(*InstalledMods::find(row)) ? InstalledMods::WhenOff : "Installed", "* Options");
    const char* const state = presence == Presence::Older ? "Update available" : "Not installed";
    if (!row.status.empty()) return ModsCard::action(state, row.status);
    if (!isAllowed(row)) return ModsCard::action(state, Consent_StatusText());
    ModsCard::action(state, presence == Presence::Older ? "* Update" : "* Download");
}

// Every line has a fixed y, so a missing author leaves a gap and doesn't move the lines below.
// Title, author and version come from the catalogue and go through userLine, which keeps signs in
// them from becoming buttons.
void drawCard(const CustomDedavRevision& row, Presence presence) {
    constexpr i32 TitleLine = ModsCard::Top + 45, Step = 10;
    ModsCard::picture(TrackPicture_Get(row), ModsCard::Top);
    ModsCard::userLine(TitleLine, row.title, TextColour::Orange);
    if (!row.author.empty()) ModsCard::userLine(TitleLine + Step, "from " + row.author);
    ModsCard::userLine(TitleLine + 2 * Step, "v" + row.version.substr(0, 32) + " " + racesOf(row.modes));
    const TrackRaceData& race = row.race;
    if (race.hasTargets())
        ModsCard::line(TitleLine + 3 * Step, "Relic times " + timeOf(race.sapphire) + "  " + timeOf(race.gold) + "  " + timeOf(race.platinum));
    drawAction(row, presence);
}

// Runs at each opening of the page, so the consent list and the catalogue are fetched only if that
// hasn't begun yet. Later fetches are left to refresh().
void open() {
    TrackRegistry_StartInFolder(Assets_GetDir());
    if (Consent_GetState().state == ListState::NotStarted) Consent_StartInFolder(Assets_GetDir());
    if (InstallPump_Tracks().state == OfferState::None) InstallPump_RefreshTracks();
}

void refresh() {
    Menu_Play(Sound::MenuChoose);
    if (!Mods_MayRefresh()) return;
    TrackRegistry_StartCheck(TrackRegistry_CachePath(Assets_GetDir()));
    Consent_StartInFolder(Assets_GetDir());
    InstallPump_RefreshTracks();
    Mods_Tell("Looking for new tracks...");
}

// A catalogue that hasn't been asked for yet also counts as loading.
const char* emptyText() {
    const OfferState state = InstallPump_Tracks().state;
    return state == OfferState::Failed ? "Catalogue unavailable" : state == OfferState::Ready ? "No tracks yet" : "Loading tracks...";
}

// Refreshing comes before the check for a row, so that the player can try again when the list is
// empty.
void steer(u32 tapped, const CustomDedavRevision* row) {
    if (tapped & PadBit::MenuStats) return refresh();
    if (!row) return;
    if (tapped & PageKey::Confirm) return install(*row);
    if ((tapped & PageKey::Square) && !s.showsVersions) {
        Menu_Play(Sound::MenuChoose);
        fillVersions(trackOf(*row));
        s.showsVersions = true;
    }
}

// The order matters: refill() makes the indices valid, the list then moves its cursor, and only
// after that is the chosen row looked up. While a search is typed, the buttons don't reach the
// tab's own steer().
void frame(u32 tapped) {
    refill();
    if (InstallPump_Tracks().state == OfferState::Loading) DevScreen_NamePage("loading");
    if (!shownList().steer(tapped)) steer(tapped, chosen());
    // Taken after the steering, which may have switched to the versions.
    const std::vector<std::size_t>& rows = shownRows();
    const auto rowOf = [&](i32 entry) -> ModsRow {
        const CustomDedavRevision& row = catalogue()[rows[std::size_t(entry)]];
        const Presence presence = s.presence[rows[std::size_t(entry)]];
        const char* const mark = isOnItsWay(row) ? "..." : presence == Presence::Same ? "OWNED" : presence == Presence::Older ? "UPDATE" : "";
        return {s.showsVersions ? "v" + row.version : row.title, mark, !row.status.empty()};
    };
    std::string busy;
    shownList().draw(rowOf, TrackService_GetBusyWait(busy) ? busy.c_str() : emptyText(), ModsInboxWay);
    const CustomDedavRevision* const row = chosen();
    // The distance from the catalogue's start is the row's index, whichever list is shown.
    if (row && !ModsPopup::isDrawn()) drawCard(*row, s.presence[std::size_t(row - catalogue().data())]);
    if (ModsPopup::isDrawn()) return;
    shownList().drawFooter(s.showsVersions ? "^: Tracks" : row ? "[ Versions   R2 Search   L2 Refresh   ^: Back" : "L2 Refresh   SELECT: Import   ^: Back");
}

// The track list isn't touched while versions are shown, so its cursor is still on the same track
// afterwards.
bool back() { return std::exchange(s.showsVersions, false); }
}  // namespace

const ModsTab ModsTracksTab = {"Tracks", "Tracks", "modtracks", nullptr, open, frame, back};
