#include "menu/pages/mods_page.h"

#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/utf8.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "menu/menu_sound.h"
#include "menu/page.h"
#include "menu/pages/import_page.h"
#include "menu/pages/installed_tracks.h"
#include "menu/pages/page_list.h"
#include "menu/text/menu_text.h"
#include "menu/text/ui_text.h"
#include "psx/disc/assets.h"
#include "renderer/window_services.h"
#include "tracks/registry/consent.h"
#include "tracks/registry/track_registry.h"
#include "tracks/store/track_title.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <vector>

using namespace ids;

namespace {
enum Tab : i32 { Tracks, Racers, Installed, TabCount };
enum class Option { Toggle, Remove, Check, Source };
enum class View { List, Options, Removing };

constexpr i32 ListLeft = 28, ListWidth = 196, Top = 70, Step = 12, VisibleRows = 9;
constexpr i32 CardMiddle = 362, CardWidth = 244;

struct Mods {
    i32 tab = Installed, row = 0, option = 0;
    View view = View::List;
    std::string status;  // what became of the last choice
};
Mods s_mods;

u32* entry() { return Game().drawBuffer->menuOtEntry; }

std::string nameOf(const InstalledRevisionRecord& track) { return track.verified ? Utf8_FoldToAscii(track.title()) : track.pin; }

void drawLine(const std::string& text, i32 y, u32 colour = TextColour::White) {
    UiText_DrawClipped(text, {CardMiddle, y, CardWidth, Font::Small, colour | TextColour::AlignCentre, TextMode::Cycle, ScrollSlot::Line1}, entry());
}

// ---- the card of a track

const char* racesOf(const InstalledRevisionRecord& track) {
    if (track.raceReady) return track.lapReady ? "Arcade, Time Trial" : "Arcade";
    return track.lapReady ? "Time Trial" : "No races";
}

const char* stateOf(const InstalledRevisionRecord& track) {
    if (!track.verified) return "Damaged";
    if (InstalledTracks::isOff(track)) return "Not in Arcade or Time Trial";
    return InstalledTracks::isBuiltin(track) ? "Built in, cannot be removed" : "Files verified";
}

void drawCard(const InstalledRevisionRecord& track) {
    drawLine(nameOf(track), 70, TextColour::Orange);
    if (!track.verified) return UiText_DrawPlainText(track.verifyError, CardMiddle, 86, CardWidth, TextMode::Cycle);
    if (!track.author.empty()) UiText_DrawPlainText("from " + track.author, CardMiddle, 83, CardWidth, TextMode::Cut);
    drawLine("v" + track.manifest.version.substr(0, 32), 96);
    drawLine(racesOf(track), 109);
}

// ---- what can be done with it

std::vector<Option> optionsOf(const InstalledRevisionRecord& track) {
    std::vector<Option> options = {Option::Toggle};
    if (!InstalledTracks::isBuiltin(track)) options.push_back(Option::Remove);
    options.push_back(Option::Check);
    if (!track.sourceUrl.empty()) options.push_back(Option::Source);
    return options;
}

const char* labelOf(Option option, const InstalledRevisionRecord& track) {
    switch (option) {
    case Option::Toggle: return InstalledTracks::isOff(track) ? "Turn on" : "Turn off";
    case Option::Remove: return "Remove";
    case Option::Check: return "Check files";
    default: return "Open source page";
    }
}

void toggle(const InstalledRevisionRecord& track) {
    const bool off = !InstalledTracks::isOff(track);
    if (!InstalledTracks::setOff(track, off))
        s_mods.status = "Could not save the change.";
    else
        s_mods.status = off ? "Off: not in Arcade or Time Trial." : "On: in Arcade and Time Trial.";
}

void choose(Option option, const InstalledRevisionRecord& track) {
    Menu_Play(Sound::MenuChoose);
    switch (option) {
    case Option::Toggle: return toggle(track);
    case Option::Remove: s_mods.view = View::Removing; return;
    case Option::Check:
        s_mods.status = "Checking installed files...";
        s_mods.view = View::List;
        return InstalledTracks::read();
    case Option::Source: s_mods.status = Desktop_OpenUrl(track.sourceUrl.c_str()) ? "Opened the source page." : "Could not open the source page.";
    }
}

void runOptions(const InstalledRevisionRecord& track, u32 tapped) {
    constexpr i32 OptionsTop = 126;
    const std::vector<Option> options = optionsOf(track);
    const i32 count = i32(options.size());
    s_mods.option = std::min(s_mods.option, count - 1);
    for (i32 i = 0; i < count; ++i) {
        const i32 y = OptionsTop + Step * i;
        drawLine(labelOf(options[std::size_t(i)], track), y, i == s_mods.option ? TextColour::White : TextColour::Orange);
        if (i == s_mods.option) Menu_DrawHighlight({i16(CardMiddle - CardWidth / 2), i16(y - 2), CardWidth, Step}, 0, entry());
    }
    PageList_DrawFooter("*: OK   ^: CLOSE");
    PageList_Move(s_mods.option, count, tapped);
    if (tapped & PadBit::MenuConfirm) return choose(options[std::size_t(s_mods.option)], track);
    if (!(tapped & PadBit::MenuBack)) return;
    s_mods.view = View::List;
    Menu_Play(Sound::MenuBack);
}

void runRemoval(const InstalledRevisionRecord& track, u32 tapped) {
    UiText_DrawWrappedBlock("Remove this track and its files?", CardMiddle, 130, CardWidth);
    PageList_DrawFooter("*: YES   ^: NO");
    if (!(tapped & (PadBit::MenuConfirm | PadBit::MenuBack))) return;
    const bool isSure = tapped & PadBit::MenuConfirm;
    Menu_Play(isSure ? Sound::MenuChoose : Sound::MenuBack);
    s_mods.view = isSure ? View::List : View::Options;
    if (!isSure) return;
    const i32 removed = InstalledTracks::remove(track);  // ends the life of the record
    s_mods.status = !removed ? "Could not remove it, see the log." : removed == 1 ? "Removed." : "Removed, with its older versions.";
}

// ---- the list

void runTracks(const std::vector<InstalledRevisionRecord>& tracks, u32 tapped) {
    Mods& m = s_mods;
    const i32 count = i32(tracks.size());
    m.row = std::clamp(m.row, 0, count - 1);
    const i32 first = PageList_FirstVisible(m.row, count, VisibleRows);
    for (i32 i = first; i < std::min(first + VisibleRows, count); ++i) {
        const InstalledRevisionRecord& track = tracks[std::size_t(i)];
        const i32 y = Top + Step * (i - first);
        const u32 colour = !track.verified || InstalledTracks::isOff(track) ? TextColour::Grey : i == m.row ? TextColour::White : TextColour::Orange;
        UiText_DrawClipped(nameOf(track), {ListLeft + 4, y, ListWidth - 8, Font::Small, colour}, entry());
        if (i == m.row) Menu_DrawHighlight({ListLeft, i16(y - 2), ListWidth, Step}, 0, entry());
    }
    Menu_DrawScrollBar(ListLeft + ListWidth + 4, Top - 2, Step * VisibleRows, count, VisibleRows, first, entry());
    const InstalledRevisionRecord& track = tracks[std::size_t(m.row)];
    drawCard(track);
    if (m.view == View::Options) return runOptions(track, tapped);
    if (m.view == View::Removing) return runRemoval(track, tapped);
    drawLine(stateOf(track), 126);
    PageList_DrawFooter("*: OPTIONS  SELECT: IMPORT  ^: BACK");
    PageList_Move(m.row, count, tapped);
    if (tapped & (PadBit::Up | PadBit::Down)) m.status.clear();
    if (!(tapped & PadBit::MenuConfirm)) return;
    m.view = View::Options;
    m.option = 0;
    m.status.clear();
    Menu_Play(Sound::MenuChoose);
}

void drawNotice(const char* text) { UiText_DrawWrappedBlock(text, PageLine::Middle, 100, 400); }

void runTab(u32 tapped) {
    constexpr i32 StatusLine = 182;
    if (s_mods.tab != Installed) return drawNotice(s_mods.tab == Tracks ? "Catalogue unavailable" : "Racer list unavailable");
    const std::vector<InstalledRevisionRecord>* const tracks = InstalledTracks::list();
    if (!tracks) return drawNotice("Checking installed files...");
    if (tracks->empty()) {
        PageList_DrawFooter("SELECT: IMPORT TRACK FILES  ^: BACK");
        return drawNotice("Nothing installed yet. Get tracks and racers from their tabs.");
    }
    if (!s_mods.status.empty())
        UiText_DrawClipped(s_mods.status, {PageLine::Middle, StatusLine, 464, Font::Small, TextColour::White | TextColour::AlignCentre}, entry());
    runTracks(*tracks, tapped);
}

void drawTabs() {
    constexpr i32 TitleLine = 20, TabLine = 51, Edge = 32;
    constexpr struct {
        const char* name;
        i32 x;
    } Tabs[TabCount] = {{"Tracks", 128}, {"Racers", 242}, {"Installed", 376}};
    Font_DrawString("MODS", PageLine::Middle, TitleLine, Font::Big, TextColour::AlignCentre, entry());
    Font_DrawString("L1", Edge, TabLine, Font::Small, TextColour::White, entry());
    Font_DrawString("R1", 512 - Edge, TabLine, Font::Small, TextColour::White | TextColour::AlignRight, entry());
    for (i32 tab = 0; tab < TabCount; ++tab)
        Font_DrawString(Tabs[tab].name, Tabs[tab].x, TabLine, Font::Small,
                        (tab == s_mods.tab ? TextColour::White : TextColour::Orange) | u32(TextColour::AlignCentre), entry());
    const i32 width = Font_MeasureAll(Tabs[s_mods.tab].name, Font::Small) + 12;
    Menu_DrawHighlight({i16(Tabs[s_mods.tab].x - width / 2), TabLine - 2, i16(width), 12}, 0, entry());
}

void changeTab(u32 tapped) {
    s_mods.tab = (s_mods.tab + (tapped & PadBit::L1 ? TabCount - 1 : 1)) % TabCount;
    s_mods.view = View::List;
    s_mods.status.clear();
    Menu_Play(Sound::MenuMove);
}

bool frame(u32 tapped) {
    drawTabs();
    if (tapped & (PadBit::L1 | PadBit::R1)) {
        changeTab(tapped);
        return false;
    }
    if (s_mods.view == View::List && (tapped & PadBit::Select)) {
        Menu_Play(Sound::MenuChoose);
        ImportPage_Open();
        return false;
    }
    const bool isLeft = s_mods.view == View::List && (tapped & PadBit::MenuBack);
    runTab(isLeft ? 0 : tapped);
    if (isLeft) Menu_Play(Sound::MenuBack);
    return isLeft;
}
}  // namespace

void ModsPage_Open() {
    s_mods = {};
    InstalledTracks::read();
    TrackRegistry_StartInFolder(Assets_GetDir());
    if (Consent_GetState().state == ListState::NotStarted) Consent_StartInFolder(Assets_GetDir());
    Page_Open([] { return Page{.frame = frame}; });
}
