// The tab "Racers" of the page "Mods".
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "menu/menu_sound.h"
#include "menu/pages/installed_mods.h"
#include "menu/pages/mod_picture.h"
#include "menu/pages/mods_tabs.h"
#include "menu/pages/page_list.h"
#include "menu/text/ui_text.h"
#include "tracks/runtime/install_pump.h"
#include "tracks/store/mods_off.h"

#include <algorithm>

using namespace ids;
using InstalledMods::Presence;

namespace {
ModsList s_list;
// The generation that last filled `s_list`. While the pump still reports 0, `refill` returns at
// once and the list stays empty.
u32 s_generation = 0;

const std::vector<NativeRacerCatalogueEntry>& racers() { return InstallPump_Racers().rows; }
bool isOnItsWay(const NativeRacerCatalogueEntry& racer) { return InstallPump_Download().isRunning && InstallPump_Download().id == ModDownload_Id(racer); }

// Runs in each frame but rebuilds the list only when the pump's generation has changed. Entries go
// in with the order of `racers()`, so an index from `s_list` is also an index into `racers()`.
void refill() {
    if (s_generation == InstallPump_Racers().generation) return;
    s_generation = InstallPump_Racers().generation;
    std::vector<ModsList::Entry> entries;
    for (const NativeRacerCatalogueEntry& racer : racers()) entries.push_back({racer.id, racer.name, racer.authors});
    s_list.fill(std::move(entries));
    // An empty text is sent on purpose: it removes "Looking for new racers..." once the new list
    // is there.
    Mods_Tell(InstallPump_Racers().message.empty() ? "" : UiText_MapPadGlyphs("Could not read the racer list. L2: Retry."));
}

void refresh() {
    Menu_Play(Sound::MenuChoose);
    InstallPump_RefreshRacers();
    Mods_Tell("Looking for new racers...");
}

ModsRow rowOf(const NativeRacerCatalogueEntry& racer) {
    const bool isOff = ModsOff_Contains(ModKind::Racers, racer.id);
    switch (InstalledMods::presenceOf(racer)) {
    case Presence::Same: return {racer.name, isOff ? "OFF" : "OWNED", isOff};
    case Presence::Older: return {racer.name, "UPDATE"};
    default: return {racer.name, isOnItsWay(racer) ? "..." : "RACER"};
    }
}

// An installed racer opens its options even while another download runs. Choosing the racer that
// is being downloaded does nothing, and another one has to wait, since the pump reports a single
// download.
void choose(const NativeRacerCatalogueEntry& racer) {
    Menu_Play(Sound::MenuChoose);
    if (InstalledMods::presenceOf(racer) == Presence::Same) return InstalledMods::openOptions(*InstalledMods::find(racer));
    if (isOnItsWay(racer)) return;
    if (InstallPump_Download().isRunning) return Mods_Tell("Wait for the download to finish.");
    Mods_Tell(InstallPump_StartRacer(racer) ? "Files are checked first." : "Could not start the download.");
}

void drawCard(const NativeRacerCatalogueEntry& racer) {
    constexpr i32 TitleLine = ModsCard::Top + 45, Step = 11;
    ModsCard::picture(RacerPreview_Request(racer), ModsCard::Top + 8);
    ModsCard::userLine(TitleLine, racer.name, TextColour::Orange);
    if (!racer.authors.empty()) ModsCard::userLine(TitleLine + Step, "from " + racer.authors);
    ModsCard::racerBase(TitleLine + 2 * Step, racer.character);
    const Presence presence = InstalledMods::presenceOf(racer);
    // Comes before the tests of `presence`, so that the text of the running download replaces "Not
    // installed" or "Update available".
    if (isOnItsWay(racer)) return ModsCard::action(InstallPump_Download().message, "");
    if (presence == Presence::None) return ModsCard::action("Not installed", "* Download");
    if (presence == Presence::Older) return ModsCard::action("Update available", "* Update");
    ModsCard::action(ModsOff_Contains(ModKind::Racers, racer.id) ? "Off: hidden from character select" : "Installed", "* Options");
}

// The page calls this whenever it opens. The list is requested only in the state `None`, so a list
// that is loaded, loading or failed isn't requested again here; L2 does that.
void open() {
    if (InstallPump_Racers().state == OfferState::None) InstallPump_RefreshRacers();
}

constexpr const char* FolderWay = "Racer folders in the game's\nassets/racers\nneed no download.";

const char* emptyText() {
    const OfferState state = InstallPump_Racers().state;
    return state == OfferState::Failed ? "Racer list unavailable" : state == OfferState::Ready ? "No racers yet" : "Loading racers...";
}

void frame(u32 tapped) {
    refill();
    // `refill` has to run first, so that the chosen index fits the current racers. While the
    // player types a search, `steer` returns true and the buttons have no other effect.
    if (!s_list.steer(tapped)) {
        if (tapped & PadBit::MenuStats) refresh();
        if ((tapped & PageKey::Confirm) && s_list.chosen() >= 0) choose(racers()[std::size_t(s_list.chosen())]);
    }
    s_list.draw([](i32 i) { return rowOf(racers()[std::size_t(i)]); }, emptyText(), FolderWay);
    // A popup takes the place of the card and draws its own footer. One opened by `choose` above
    // is drawn from the next frame on, so the card still shows in this frame.
    if (ModsPopup::isDrawn()) return;
    if (s_list.chosen() >= 0) drawCard(racers()[std::size_t(s_list.chosen())]);
    s_list.drawFooter(s_list.chosen() < 0 ? "L2 Refresh   ^: Back" : "R2 Search   L2 Refresh   ^: Back");
}
}  // namespace

const ModsTab ModsRacersTab = {"Racers", "Racers", "modracers", nullptr, open, frame};
