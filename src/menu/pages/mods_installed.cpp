// The tab "Installed" of the page "Mods".
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "game/asks/level_entry.h"
#include "game/engine/text/game_text.h"
#include "menu/menu_sound.h"
#include "menu/pages/import_page.h"
#include "menu/pages/installed_mods.h"
#include "menu/pages/mod_picture.h"
#include "menu/pages/mods_tabs.h"
#include "menu/pages/page_list.h"
#include "tracks/registry/track_credits.h"
#include "tracks/runtime/install_pump.h"
#include "tracks/store/mods_off.h"

#include <algorithm>
#include <variant>

using namespace ids;

namespace {
using Mod = std::variant<TrackListEntry, InstalledRacer, RefusedFile>;  // copies: the lists may change while a card is shown
// `mods` and the entries of `list` run in parallel: the number that the list gives for a row is
// the index into `mods`.
struct {
    ModsList list;
    std::vector<Mod> mods;
    u32 generation = ~0u;
} s;

void refill() {
    // The lists are copied only after a change. Both vectors must then grow together, in the order
    // of tracks, racers and refused files.
    if (s.generation == InstalledMods::generation()) return;
    s.generation = InstalledMods::generation();
    s.mods.clear();
    std::vector<ModsList::Entry> entries;
    for (const TrackListEntry& track : InstalledMods::tracks()) {
        s.mods.push_back(track);
        // The prefixes keep a track, a racer and a file with the same id apart within one list.
        entries.push_back({"installed:" + track.id, track.title, track.author + " " + track.version + " " + track.presentation.game});
    }
    for (const InstalledRacer& racer : InstalledMods::racers()) {
        s.mods.push_back(racer);
        entries.push_back({"racer:" + racer.id, racer.name, racer.authors});
    }
    for (const RefusedFile& file : InstalledMods::refused()) {
        s.mods.push_back(file);
        entries.push_back({"refused:" + file.path(), file.name()});
    }
    s.list.fill(std::move(entries));
}

std::string racesOf(const PackagePresentation& track) {
    // A track that is ready for laps but not for races gives "Time Trial". The reason for a
    // refusal is shown only if neither is possible.
    if (track.raceReady) return track.lapReady ? "Arcade, Time Trial" : "Arcade";
    return track.lapReady ? "Time Trial" : "No races: " + track.lapRefusal;
}

const char* stateOf(const TrackListEntry& track) {
    // Off goes before built in, so a track that is both shows as off. `drawCard` asks only after
    // its own checks, so "Files verified" never stands on the card of a damaged or unchecked
    // track.
    if (InstalledMods::isOff(track)) return InstalledMods::WhenOff;
    return InstalledMods::isBuiltin(track) ? "Built in, cannot be removed" : "Files verified";
}

ModsRow rowOf(const TrackListEntry& track) {
    const bool isOff = InstalledMods::isOff(track);
    // Damage goes before off: a damaged track that is turned off shows "DAMAGED".
    return {track.title, track.failed ? "DAMAGED" : isOff ? "OFF" : "", track.failed || isOff};
}

// A failure is a result too, so false means that the scan has not yet decided about this track.
bool isChecked(const TrackListEntry& track) { return track.installed || track.failed; }

void drawCard(const TrackListEntry& track) {
    constexpr i32 TitleLine = ModsCard::Top + 45, Step = 10;
    // The comma puts both calls into one return statement. No picture is asked for before the
    // check has ended.
    if (!isChecked(track)) return ModsCard::userLine(TitleLine, track.title, TextColour::Orange), ModsCard::action("Checking...", "");
    // Nothing is read from a damaged package; its card goes on without a picture.
    ModsCard::picture(track.failed ? nullptr : TrackPicture_Get(track.id), ModsCard::Top);
    ModsCard::userLine(TitleLine, track.title, TextColour::Orange);
    if (track.failed) {
        ModsCard::userLine(TitleLine + Step, track.status);
        return ModsCard::action("Damaged", "* Options");
    }
    ModsCard::userLine(TitleLine + Step, TrackCredits_FormatForPackage(track.presentation, track.author));
    ModsCard::userLine(TitleLine + 2 * Step, "v" + track.version.substr(0, 32));
    ModsCard::userLine(TitleLine + 3 * Step, racesOf(track.presentation));
    ModsCard::action(stateOf(track), "* Options");
}

ModsRow rowOf(const InstalledRacer& racer) {
    const bool isOff = ModsOff_Contains(ModKind::Racers, racer.id);
    return {racer.name, isOff ? "OFF" : "RACER", isOff};
}

const char* stateOf(const InstalledRacer& racer) {
    if (ModsOff_Contains(ModKind::Racers, racer.id)) return "Off: hidden from character select";
    const auto& offer = InstallPump_Racers();
    // Only a finished offer can prove that a racer is missing from it. Until the state is `Ready`,
    // the card just says "Installed".
    const bool isUnlisted = offer.state == OfferState::Ready && std::ranges::find(offer.rows, racer.id, &NativeRacerCatalogueEntry::id) == offer.rows.end();
    return isUnlisted ? "Installed, not in the list" : "Installed";
}

void drawCard(const InstalledRacer& racer) {
    constexpr i32 TitleLine = ModsCard::Top + 45, Step = 10;
    ModsCard::picture(RacerPreview_Get(racer), ModsCard::Top + 8);
    ModsCard::userLine(TitleLine, racer.name, TextColour::Orange);
    // Without authors this line stays empty; the version below doesn't move up.
    if (!racer.authors.empty()) ModsCard::userLine(TitleLine + Step, "from " + racer.authors);
    ModsCard::userLine(TitleLine + 2 * Step, "v" + racer.version.substr(0, 32));
    ModsCard::racerBase(TitleLine + 3 * Step, racer.character);
    ModsCard::action(stateOf(racer), "* Options");
}

ModsRow rowOf(const RefusedFile& file) { return {file.name(), "WRONG", true}; }

void drawCard(const RefusedFile& file) {
    constexpr i32 MostLines = 7;
    ModsCard::userLine(ModsCard::Top, file.name(), TextColour::Orange);
    // The card has room for part of a long reason; Confirm opens the file's text in a popup.
    ModsCard::userText(ModsCard::Top + ModsCard::Line, file.why(), MostLines);
    ModsCard::action("", "* Read all");
}

void steer(u32 tapped) {
    // Stands before the test for a chosen mod, so that checking works with an empty list too.
    if (tapped & PadBit::MenuStats) InstalledMods::checkFiles();
    if (!(tapped & PageKey::Confirm) || s.list.chosen() < 0) return;
    // The reference stays valid while a popup is opened, since `s.mods` changes only in `refill`,
    // at the start of a frame.
    const Mod& mod = s.mods[std::size_t(s.list.chosen())];
    const auto* const track = std::get_if<TrackListEntry>(&mod);
    const auto* const racer = std::get_if<InstalledRacer>(&mod);
    const auto* const refused = std::get_if<RefusedFile>(&mod);
    // The options stay closed until the track has been checked. Racers and refused files don't
    // wait for that.
    if (track && !isChecked(*track)) return Menu_Play(Sound::MenuRefuse);
    Menu_Play(Sound::MenuChoose);
    // Must return before the last line, which takes everything but a racer for a track and would
    // follow a null pointer.
    if (refused) return ModsPopup::read(Text_Foreign(refused->text()));
    racer ? InstalledMods::openOptions(*racer) : InstalledMods::openOptions(*track);
}

void frame(u32 tapped) {
    // Comes first, because steering and drawing use the list's numbers as indices into `mods`.
    refill();
    // Buttons that the list has used itself don't reach the mod under the cursor.
    if (!s.list.steer(tapped)) steer(tapped);
    // `std::visit` picks the `rowOf` for the type in the variant, so a further kind of mod needs
    // its own `rowOf` and `drawCard`.
    const auto row = [](i32 i) { return std::visit([](const auto& mod) { return rowOf(mod); }, s.mods[std::size_t(i)]); };
    s.list.draw(row, InstalledMods::isLoaded() ? "Nothing installed yet. Get tracks and racers from their tabs." : "Checking installed files...", ModsInboxWay);
    // Tested after steering, which may have opened a popup in this very frame. The list is still
    // drawn then, but the card and the footer give way.
    if (ModsPopup::isDrawn()) return;
    // A negative number means that no row is chosen, as in an empty list, so there is no card to
    // draw.
    if (s.list.chosen() >= 0) std::visit([](const auto& mod) { drawCard(mod); }, s.mods[std::size_t(s.list.chosen())]);
    s.list.drawFooter(s.list.chosen() < 0 ? "SELECT: Import   ^: Back" : "R2 Search   SELECT: Import   ^: Back");
}
}  // namespace

const ModsTab ModsInstalledTab = {"Installed", "Owned", "modowned", nullptr, InstalledMods::open, frame};
