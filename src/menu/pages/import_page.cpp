/*
 * Shows the import of track files as two menu pages that are built anew from the importer's state:
 * firstPage lists the patches, and step covers the phases from the file dialog to the result. Both
 * poll the importer first and let its phase decide what is shown. Once the phase is no longer
 * Patches, firstPage opens step; when it is Patches again, step closes itself. The rows act by
 * calling the importer, so the pages keep no progress of their own.
 */
#include "menu/pages/import_page.h"

#include "core/ids/icon.h"
#include "core/utf8.h"
#include "game/engine/picture/font.h"
#include "game/engine/text/game_text.h"
#include "game/world/dev/dev_screen.h"
#include "menu/asks.h"
#include "menu/page.h"
#include "menu/pages/mods_page.h"
#include "menu/text/ui_text.h"
#include "psx/disc/assets.h"
#include "tracks/import/patch_import.h"
#include "tracks/refused_file.h"
#include "tracks/runtime/track_library.h"

#include <iterator>
#include <optional>

namespace {
constexpr const char* Title = "IMPORT TRACK FILES";

// Converts the text before measuring it, so that the cut fits what is drawn. The result must also
// fit the 256 bytes of the buffer.
std::string plain(std::string_view text, i32 width) {
    char cut[256];
    Font_TruncateToWidth(Text_Foreign(text).c_str(), cut, sizeof cut, width, ids::Font::Small);
    return cut;
}

// An empty second part adds no line break.
std::string hintOf(std::string_view first, std::string_view second = "") { return Text_Foreign(first) + (second.empty() ? "" : "\n" + Text_Foreign(second)); }

std::string tracks(i32 count) { return std::to_string(count) + (count == 1 ? " track." : " tracks."); }

struct OutcomeText {
    const char* shortly;
    std::string hint;
};
OutcomeText textOf(const PatchState& state, const std::string& file) {
    // A lambda, so that the reason is worked out just for outcomes that show one, and after the
    // check for an empty failure.
    const auto why = [&] { return RefusedFile(Made::Patch, file, Refusal(state.failure)).why(); };
    switch (state.outcome) {
    case PatchOutcome::Imported: return {"Done", hintOf("Imported: " + tracks(state.installed))};
    case PatchOutcome::PartlyImported:
        // With 2 of 5 tracks installed this reads "Partly imported: 2 of 5 tracks." The plural
        // follows the number offered.
        return {"Part", hintOf("Partly imported: " + std::to_string(state.installed) + " of " + tracks(state.offered),
                               state.failure.empty() ? "" : "Last error: " + why())};
    case PatchOutcome::Failed: return {"Fail", hintOf("Failed: " + (state.failure.empty() ? "unknown reason" : why()))};
    default: return {"", "Not imported yet."};
    }
}

PageRow rowOfPatch(const PatchImport& import, std::size_t i) {
    constexpr i32 NameWidth = 360;
    const std::string& file = import.files[i];
    const OutcomeText text =
        import.states && i < import.states->size() ? textOf((*import.states)[i], file) : OutcomeText{"", "Checking what this patch did before..."};
    // The callback holds its own copy of the full path, so it doesn't depend on the list of files,
    // which a rescan may change.
    return {.label = plain(file, NameWidth),
            .value = text.shortly,
            .hint = text.hint,
            .choose = [path = XdeltaImport_Folder(Assets_GetDir()) + "/" + file] { SoloImport_Start(path); },
            .square = PatchImport_Rescan};
}

Page patches(const PatchImport& import) {
    Page page = {.title = Title, .text = Text_Foreign(import.message), .footer = "*: Open   [: Rescan   ^: Back"};
    // This row doesn't depend on the files found, so the page has something to choose even when
    // the folder is empty.
    page.rows.push_back({.label = "Choose a file",
                         .hint = "A patch of the disc (.xdelta). Or put\nit into assets/tracks/import.",
                         .choose = PatchImport_PickFile,
                         .square = PatchImport_Rescan});
    for (std::size_t i = 0; i < import.files.size(); ++i) page.rows.push_back(rowOfPatch(import, i));
    return page;
}

const char* sourceOf(TitleSource source) {
    switch (source) {
    case TitleSource::Pack: return "Name from the pack";
    case TitleSource::KnownLevel: return "Name of a known track";
    case TitleSource::Player: return "Name typed by you";
    case TitleSource::KnownPatch: return "Name from tester feedback";
    case TitleSource::Registry: return "Name from the track registry";
    default: return "Placeholder name: SELECT to rename";
    }
}

std::string hintOfTrack(const ScanCandidate& candidate, TitleSource source) {
    // Indexed by the value of olderCopies, so the texts must keep the order of that enum. The
    // empty first text lets the gap note through.
    constexpr const char* Copies[] = {"", "Replaces your old copy of this track", "Old copy kept: a room uses it"};
    // Drops the first line of the gap note. Without a line break, find() gives npos, and npos + 1
    // wraps to 0, so the whole note is kept.
    const std::string copies = Copies[int(candidate.olderCopies)], gap = candidate.gapNote.substr(candidate.gapNote.find('\n') + 1);
    // One note is shown at most, and the one about older copies wins.
    const std::string more = !copies.empty() ? copies : gap;
    return hintOf(candidate.modes + (more.empty() ? "" : ".  " + more), UiText_MapPadGlyphs(sourceOf(source)));
}

// Row i needs candidates[i] and choices[i] to describe the same track. The callbacks keep the
// index, not a reference into the report.
PageRow rowOfTrack(const PatchImport& import, std::size_t i) {
    constexpr i32 NameWidth = 330, LongestName = 129;
    const ScanCandidate& candidate = import.report->candidates[i];
    const std::string name = import.nameOf(i);
    const auto toggle = [i] { PatchImport_Toggle(i); };
    // A track that can't be offered still gets a row, which tells the player why, but no field for
    // renaming.
    if (!candidate.isOfferable())
        return {.label = " - " + plain(name, NameWidth),
                .value = "Skipped",
                .hint = hintOf(candidate.message),
                .choose = PatchImport_InstallSelected,
                .square = toggle};
    // A name in the choices was typed by the player and overrides the source found by the scan.
    const TitleSource source = import.choices[i].name.empty() ? candidate.track.titleSource : TitleSource::Player;
    // The text of the field is cut to 128 bytes, one less than its capacity of 129.
    return {.label = (import.choices[i].isKept ? " x " : " - ") + plain(name, NameWidth),
            .hint = hintOfTrack(candidate, source),
            .choose = PatchImport_InstallSelected,
            .square = toggle,
            .field = PageField{.text = std::string(Utf8_Cut(name, LongestName - 1)),
                               .capacity = LongestName,
                               .done = [i](std::string_view text) { PatchImport_Rename(i, text); },
                               .bySelect = true}};
}

std::string summaryOf(const PatchImport& import) {
    std::string text;
    for (const std::string& note : {import.message, import.report->descriptorNote, import.report->earlierNote})
        if (!note.empty()) text += note + "   ";
    // Counts the offered slots, not the rows, since the page also has rows for skipped tracks.
    const std::size_t count = ScanReport_OfferedSlots(*import.report).size();
    return Text_Foreign(text) + std::to_string(count) + (count == 1 ? " track" : " tracks") + UiText_MapPadGlyphs("   SELECT: Rename");
}

Page choice(const PatchImport& import) {
    Page page = {.title = Title, .text = summaryOf(import), .footer = "[: Pick  *: Install  ^: Back", .left = PatchImport_Cancel};
    for (std::size_t i = 0; i < import.choices.size(); ++i) page.rows.push_back(rowOfTrack(import, i));
    // Marks the tracks first, because the installation works on what is selected.
    const auto installAll = [] {
        PatchImport_KeepAll();
        PatchImport_InstallSelected();
    };
    // The square action is empty because this row stands for no single track, and its own footer
    // leaves out the pick.
    page.rows.push_back({.label = "Import all valid tracks", .choose = installAll, .square = [] {}, .footer = "*: Import all  ^: Back"});
    return page;
}

// The import is ended and the track library updated before the installed mods are shown, so that
// their list can include the new tracks.
void leaveForInstalled() {
    PatchImport_Cancel();
    TrackLibrary_Pump(true);
    ModsPage_ShowInstalled();
    Page_Close();
}

const PatchImport& poll() {
    // Indexed by the phase: a new phase needs a name at the same position here.
    constexpr const char* Names[] = {"patches", "dialog", "reading", "found", "installing", "imported"};
    const PatchImport& import = PatchImport_Poll();
    DevScreen_NamePage(Names[int(import.phase)]);
    return import;
}

Page step() {
    const PatchImport& import = poll();
    switch (import.phase) {
    case ImportPhase::Dialog:
        return {.title = Title, .text = "Choose a file", .footer = "Waiting for the file dialog. ^: stop waiting", .left = PatchImport_Cancel};
    case ImportPhase::Reading:
        return {.title = Title, .text = "Reading patch " + std::to_string(import.progress) + "%", .footer = "^: Cancel", .left = PatchImport_Cancel};
    case ImportPhase::Choosing: return choice(import);
    // The player can't leave during an installation, which a cancel wouldn't stop.
    case ImportPhase::Installing: return {.title = Title, .text = "Installing...", .canLeave = false};
    case ImportPhase::Done:
        return {.title = Title,
                .text = Text_Foreign(import.message),
                .footer = "*: Installed tracks",
                .choose =
                    [] {
                        // Page_Close runs twice on this path, once inside leaveForInstalled() and
                        // once after it.
                        leaveForInstalled();
                        Page_Close();
                    },
                .left = leaveForInstalled};
    // Reached in the Patches phase, for example after a cancel; closing this page brings back the
    // list of patches.
    default: return {.next = Page_Close};
    }
}

std::optional<std::string> dropped(const PatchImport& import) {  // a file that is dropped during an import waits until the list of patches is shown
    return import.phase == ImportPhase::Patches ? App_TakeDroppedPatch() : std::nullopt;
}

Page firstPage() {
    const PatchImport& import = poll();
    // An empty path is passed on too, unlike in ImportPage_Open, because a file dropped while this
    // list is shown is meant for it.
    if (const auto patch = dropped(import)) PatchImport_TakeDropped(*patch);
    // Tested after the drop is taken, so if that changes the phase, the next page opens without
    // showing the list again.
    if (import.phase != ImportPhase::Patches) return {.next = [] { Page_Open(step); }};
    return patches(import);
}
}  // namespace

void ImportPage_Open() {
    PatchImport_Cancel();  // ends an unfinished import, but not an installation that is running
    // Polled after the cancel, since a dropped file is taken just in the Patches phase. Taking it
    // here, even if it is then ignored, keeps it from firstPage.
    const auto patch = dropped(PatchImport_Poll());
    if (patch && !patch->empty()) PatchImport_TakeDropped(*patch);  // a file that is no patch was probably dropped for another page
    Page_Open(firstPage);
}
