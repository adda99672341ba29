// The page for the custom tracks of a new seed.
#include "core/ids/icon.h"
#include "game/engine/picture/font.h"
#include "game/engine/text/game_text.h"
#include "menu/pages/solo_pages.h"
#include "menu/text/menu_text.h"
#include "menu/text/ui_text.h"
#include "solo/track_list.h"
#include "tracks/registry/track_credits.h"

namespace {

// The texts are picked by the number of the enum value, so their order must follow `TrackStart`,
// and a new value needs a text here.
const char* stateText(TrackStart start) {
    static constexpr const char* Texts[] = {"-", "In pool", "Own pad"};
    return Texts[std::size_t(start)];
}

// The order of the tests matters: a track whose laps aren't settled shows the lap picker, whatever
// else is known about it. One lap gives "< 1 lap >", three give "< 3 laps >".
std::string valueOf(const SoloTrackEntry& track) {
    if (track.needsLaps) return "< " + std::to_string(track.laps) + (track.laps == 1 ? " lap >" : " laps >");
    if (track.modes.empty()) return track.hasTimeTrial ? "TT ONLY" : "No pad races";
    return stateText(track.start);
}

// Tests in the same order as `valueOf`, so that the hint explains the value shown in the row.
std::string kindOf(const SoloTrackEntry& track) {
    if (track.needsLaps) return "Pick its laps, then press * to use it.";
    if (track.modes.empty())
        return track.start != TrackStart::Out ? "Time Trial only; press * to remove it from the YAML." : "No supported races for Adventure pads.";
    const bool isInstalled = track.id.starts_with("package/");  // false: the track comes with Play Solo's runtime
    if (track.start != TrackStart::Out) return isInstalled ? "In pool: the seed may use it. Own pad: it gets a pad." : "In pool: random. Own pad: fixed.";
    return "Modes: " + track.modes + (track.hasTimeTrial ? ", Time Trial" : "");
}

std::string creditOf(const SoloTrackEntry& track) {
    const CreditQuery query = {.levSha256 = track.levSha256, .vrmSha256 = track.vrmSha256, .author = track.author, .source = track.packTitle};
    return Text_FilterDrawable(TrackCredits_Format(query), 80);
}

// On failure the list stays as it was, and the player can try again.
void keepLaps(i32 index, const SoloTrackActions& actions) {
    if (!SoloPublish_ApplyChosenLaps(index)) return Page_Tell(SoloTitle, "Could not keep the laps. See the client log.");
    actions.searchAgain();  // makes the list of tracks anew
}

// While laps are being picked, the direction goes to the lap counter; otherwise it moves through
// the start choices, which can only be cycled forward.
void step(i32 index, i32 by) {
    if (Solo_GetTrackEntry(index)->needsLaps) return Solo_StepTrackLaps(index, by);
    SoloPublish_CycleStart(index);
    if (by < 0) SoloPublish_CycleStart(index);  // with three choices, two steps forward are one step back
}

PageRow trackRow(i32 index, const SoloTrackActions& actions) {
    const SoloTrackEntry& track = *Solo_GetTrackEntry(index);
    PageRow row = {.label = Text_FilterDrawable(track.displayName + ' ' + track.revision, 44), .value = valueOf(track)};
    row.hint = UiText_MapPadGlyphs(kindOf(track));
    // Measured after the button glyphs are put in, as the text will be drawn. If the explanation
    // already fills more than one line, the credit is left out.
    if (Font_ShownWidth(row.hint, ids::Font::Small) <= HintWidth) row.hint += '\n' + creditOf(track);  // a hint has two lines, and the credit needs one
    row.step = [index](i32 by) { step(index, by); };
    // The actions keep the index and a copy of `needsLaps`, not the reference `track`, since the
    // list can be made anew while the page is open.
    row.choose = [index, actions, needsLaps = track.needsLaps] { needsLaps ? keepLaps(index, actions) : SoloPublish_CycleStart(index); };
    row.footer = track.needsLaps ? "LEFT/RIGHT: LAPS  *: KEEP  ^: BACK" : "*: CHANGE   ^: BACK";
    return row;
}

}  // namespace

// Rows are built from the current entries each time, so a changed lap count or start shows up. The
// two rows at the end are there even without any track.
void SoloTracks_Open(SoloTrackActions actions) {
    SoloPages_Open([actions = std::move(actions)] {
        Page page = {.title = "Custom Tracks", .footer = "*: SELECT   ^: BACK"};
        for (i32 i = 0; i < Solo_GetTrackCount(); ++i) page.rows.push_back(trackRow(i, actions));
        page.rows.push_back({.label = "Save YAML for a room", .hint = "Save your selected tracks in a player YAML for a room.", .choose = actions.saveYaml});
        page.rows.push_back({.label = "Continue", .choose = actions.goOn});
        return page;
    });
}
