// Seeds with a fault in the packages of their custom tracks.
#include "tests/ap/contract/seed_faults.h"
#include <algorithm>

namespace seed {
namespace {
// Bounds is the answer to three cases here: 65537 weapon crates, a level of 16777217 bytes and a
// gold time of 139201. Each has the right type and is refused for its size alone.
const std::string Fields = "unsupported or incomplete record fields", Exact = "expected exact integer", Bounds = "integer outside supported bounds";

// Hands the spoiler the first package instead of the whole plan, so a case can name its fields
// directly. A case that needs both packages, or something outside them, calls InPlan itself.
Fault package(const char* rule, std::function<void(json& package)> spoil, std::string sentence, Switches (*base)() = Crates) {
    // The function is moved into the lambda, which owns it from then on. That matters because the
    // lambda runs after this call has returned.
    return InPlan(
        rule, base, [spoil = std::move(spoil)](json& p) { spoil(p["packages"][0]); }, std::move(sentence));
}
// Sets one capability and leaves the rest of the package as it was. The value is JSON, so a case
// can give a wrong type, such as 1 for a flag, as well as a number out of range. The key is kept
// as a pointer, so it has to be a literal or something else that lives as long as the fault.
Fault ability(const char* rule, const char* key, json value, std::string sentence) {
    return package(
        rule, [key, value](json& package) { package["capabilities"][key] = value; }, std::move(sentence));
}

Switches relics() {
    Switches s = Crates();
    // Adds Relic Races to the Trophy Races of the seed, so that its packages have relic times to
    // spoil and may carry relic_files. On the plain Crates seed such files are refused for the
    // missing capability first.
    s.modes = Trophy | Relic;
    return s;
}
// Returns a changed copy and leaves the package alone. One different LEV digest is enough to make
// this another pair than `files`; the VRM pin and the sizes stay the same, so the pins keep their
// right form.
json relicFiles(json& package) {
    json files = package["files"];
    files[0]["sha256"] = Digest("relic lev");
    return files;
}

void seal(json& fill) {
    // The digest covers the fill without its own seal. If the old value were still in the text,
    // the new digest would depend on it and could not be checked again from the fill alone.
    // Because of this, sealing twice gives the same result.
    fill.erase("fill_sha256");
    fill["fill_sha256"] = Digest(fill.dump());
}
// A fault in the fill of package `number`. A fill lists the objects that the seed adds to the package's level. Package 0's fill names a donor, a similar track;
// package 1's fill is marked as made by a person.
Fault fill(const char* rule, int number, std::function<void(json& fill)> spoil, std::string sentence) {
    return InPlan(
        rule, Filled,
        [number, spoil = std::move(spoil)](json& p) {
            json& fill = p["packages"][std::size_t(number)]["fill"];
            spoil(fill);
            // A changed fill gets a new seal, or nearly all cases would end in a SHA-256 mismatch
            // instead of the sentence they are for. Three kinds are left alone: a fill without a
            // seal, one whose seal was set to "x", and one marked `unsealed` because its wrong
            // digest is the fault.
            if (fill.contains("fill_sha256") && fill["fill_sha256"] != "x" && !fill.contains("unsealed")) seal(fill);
            // The marker is only a message from the case to this lambda. It must go before the
            // plan is used, or it would count as a foreign field of the fill.
            fill.erase("unsealed");
        },
        std::move(sentence));
}
// Cases that touch `donors` or `relic_targets` belong here, and those that touch `source` belong
// to authored().
Fault donor(const char* rule, std::function<void(json& fill)> spoil, std::string sentence) { return fill(rule, 0, std::move(spoil), std::move(sentence)); }
Fault authored(const char* rule, std::function<void(json& fill)> spoil, std::string sentence) { return fill(rule, 1, std::move(spoil), std::move(sentence)); }
// The list and its count are cleared together, so that a case is refused for having none of a
// family and not for a count that differs from the list.
void empty(json& fill, const char* family) { fill["families"][family] = json::array(), fill["counts"][family] = 0; }
}  // namespace

// The cases go from the package record and its file pins through evidence and fills to the
// locator. Some change two things so that only one rule breaks. Copied files come with an emptied
// evidence list, because the old evidence would name hashes that are no longer pinned. The long
// name uses 55 letters and the revision "1": "package/" has 8 characters, so the id is 8 + 55 + 1
// + 1 = 65, one above the limit.
Faults PackageFaults() {
    Faults faults{
        InPlan(
            "packages in disorder", Crates, [](json& p) { std::swap(p["packages"][0], p["packages"][1]); }, "package records are not sorted by id"),
        InPlan(
            "one level for two", Crates, [](json& p) { p["packages"][1]["files"] = p["packages"][0]["files"], p["packages"][1]["evidence"] = json::array(); },
            "a track appears twice in the package list"),
        InPlan(
            "one identity for two", Crates, [](json& p) { p["packages"][1]["uuid"] = p["packages"][0]["uuid"]; }, "a track appears twice in the package list"),
        package(
            "a foreign member of a package", [](json& p) { p["x"] = 1; }, Fields),
        package(
            "a revision of relics without relics", [](json& p) { p["relic_revision"] = "1"; }, "relic_revision is only allowed together with relic_files"),
        package(
            "a locator that is none", [](json& p) { p["locator"] = 1; }, "package locator is not an object"),
        package(
            "a key in capitals", [](json& p) { p["content_id"] = "Made"; }, "package track key is not lowercase hyphenated text"),
        package(
            "a revision with a blank", [](json& p) { p["revision"] = "1 0"; }, "package revision has unsupported characters"),
        package(
            "a long name", [](json& p) { p["content_id"] = std::string(55, 'a'), p["revision"] = "1"; }, "package id exceeds 64 bytes"),
        package(
            "another name than its own", [](json& p) { p["revision"] = "2"; }, "package id is not package/<content_id>/<revision>"),
        package(
            "an identity in capitals", [](json& p) { p["uuid"] = "12345678-9ABC-4def-8123-456789abcdef"; }, "package uuid is not a lowercase UUID"),
        ability("an ability as a number", "arcade", 1, "package capability flag is not true or false"),
        ability("too many crates", "weapon_crates", 65537, Bounds),
        ability("relics without their times", "relic", true, "relic_targets must be present exactly when relic is true"),
        InPlan(
            "times that are no faster", relics, [](json& p) { p["packages"][0]["relic_targets"]["gold"] = 182400; },
            "relic targets must get strictly faster from sapphire to platinum"),
        package(
            "one file", [](json& p) { p["files"].erase(1); }, "package must pin exactly the LEV then the VRM"),
        package(
            "files in disorder", [](json& p) { std::swap(p["files"][0], p["files"][1]); }, "package file pin role, format or version mismatch"),
        package(
            "a version that is a fraction", [](json& p) { p["files"][0]["format_version"] = 2; }, "package file pin role, format or version mismatch"),
        package(
            "a digest in capitals", [](json& p) { p["files"][0]["sha256"] = std::string(64, 'A'); }, "package file hash is not 64 lowercase hex characters"),
        package(
            "a level that is too large", [](json& p) { p["files"][0]["bytes"] = 16777217; }, Bounds),
        package(
            "files for relics that it lacks", [](json& p) { p["relic_files"] = relicFiles(p); }, "relic_files requires the relic capability"),
        InPlan(
            "one file for relics", relics, [](json& p) { p["packages"][0]["relic_files"] = json::array(); },
            "relic_files must pin exactly the LEV then the VRM"),
        InPlan(
            "the same files for relics", relics, [](json& p) { p["packages"][0]["relic_files"] = p["packages"][0]["files"]; },
            "relic_files is the same pair as files"),
        package(
            "evidence without end", [](json& p) { p["evidence"] = json(17, p["evidence"][0]); }, "package evidence array bounds"),
        package(
            "evidence of another level", [](json& p) { p["evidence"][0]["level"] = "hearsay"; }, "package evidence level"),
        package(
            "evidence of nothing", [](json& p) { p["evidence"][0]["file_hashes"] = json::array(); }, "package evidence hash list bounds"),
        package(
            "evidence of another file", [](json& p) { p["evidence"][0]["file_hashes"] = {Digest("other")}; },
            "package evidence names a hash that is not one of its pins"),

        donor(
            "a fill for another level", [](json& f) { f["lev_sha256"] = Digest("other"); }, "track fill LEV hash differs from the package pin"),
        donor(
            "a fill for another picture", [](json& f) { f["vrm_sha256"] = Digest("other"); }, "track fill VRM hash differs from the package pin"),
        donor(
            "a fill of another program", [](json& f) { f["generator"]["name"] = "x"; }, "unsupported track fill generator"),
        authored(
            "a nameless author", [](json& f) { f["source"]["provenance"] = "-"; }, "invalid authored track fill source"),
        donor(
            "three donors", [](json& f) { f["donors"] = json(3, f["donors"][0]); }, "track fill donor count"),
        donor(
            "its own donor", [](json& f) { f["donors"][0]["lev_sha256"] = f["lev_sha256"]; }, "invalid track fill donor identity"),
        donor(
            "a donor that is not similar", [](json& f) { f["donors"][0]["overlap"] = 94999; }, "invalid track fill donor kind or overlap"),
        donor(
            "letters without letters", [](json& f) { f["families"]["letters"] = 1; }, "track fill letter set"),
        donor(
            "a flat crate", [](json& f) { f["families"]["fruit_crates"][0]["pos"].erase(0); }, "track fill requires three position axes"),
        donor(
            "letters without a picture",
            [](json& f) {
                // Without the VRM hash the fill pins only the level. The letters added next are
                // complete and counted, but all stand in one place, which the next case refuses in
                // a fill that keeps its VRM hash. The expected sentence here is the one about the
                // pair, so that check has to come first.
                f.erase("vrm_sha256");
                for (const char* letter : {"V", "E", "K"}) f["families"]["letters"][letter] = {{"pos", {1, 2, 3}}, {"rot_y", 0}};
                f["counts"]["letters"] = 3;
            },
            "filled letters require a pinned LEV and VRM pair"),
        donor(
            "letters in one place",
            [](json& f) {
                for (const char* letter : {"V", "E", "K"}) f["families"]["letters"][letter] = {{"pos", {1, 2, 3}}, {"rot_y", 0}};
                // The count follows the three letters just added, so the shared position is the
                // only fault.
                f["counts"]["letters"] = 3;
            },
            "track fill letters repeat a position"),
        donor(
            "loose fruit", [](json& f) { f["families"]["loose_fruit"] = {1}; }, "unsupported track fill loose fruit"),
        donor(
            "too much fruit", [](json& f) { f["families"]["fruit_crates"] = json(17, f["families"]["fruit_crates"][0]); }, "track fill Quenna crate count"),
        donor(
            "fruit in one place", [](json& f) { f["families"]["fruit_crates"][1] = f["families"]["fruit_crates"][0]; },
            "track fill Quenna crates repeat a position"),
        donor(
            "a start for seven", [](json& f) { f["families"]["grid"].erase(0); }, "track fill grid shape"),
        donor(
            "too many crates of a fill", [](json& f) { f["families"]["weapon_crates"] = json(81, f["families"]["weapon_crates"][0]); },
            "track fill weapon crate count"),
        donor(
            "a crate of a wrong rank", [](json& f) { f["families"]["weapon_crates"][0]["rank"] = 1; }, "invalid track fill weapon crate rank"),
        authored(
            "a crate ranked by a donor", [](json& f) { f["families"]["weapon_crates"][0]["rank_source"] = "donor_ruling"; },
            "an authored track fill requires weapon crates ranked on the target alone"),
        donor(
            "crates in one place", [](json& f) { f["families"]["weapon_crates"][1] = f["families"]["weapon_crates"][0]; },
            "track fill weapon crates repeat a position"),
        donor(
            "a start and nothing else",
            [](json& f) {
                // Only the start grid is left with content. The lists are emptied through empty(),
                // so their counts are 0 as well.
                for (const char* family : {"time_crates", "weapon_crates", "fruit_crates"}) empty(f, family);
            },
            "track fill time crate count"),
        donor(
            "much from a weak donor",
            [](json& f) {
                // Both fields have to change. An overlap of 94999 is already too low for the donor
                // as it was, so 90000 alone would be refused for its kind or overlap. As a ruled
                // donor it gets past that, and the fill is refused because it holds more than
                // weapon crates.
                f["donors"][0].update({{"kind", "ruled"}, {"overlap", 90000}});
            },
            "a ruled weak donor requires a weapon-only fill"),
        authored(
            "an author's start",
            [](json& f) {
                // json(8, value) makes an array of eight copies. Eight is the full grid, as the
                // case with one start removed shows, so the shape and the count are right and the
                // fault is that an authored fill has a grid at all.
                f["families"]["grid"] = json(8, {{"pos", {1, 2, 3}}, {"rot_y", 0}}), f["counts"]["grid"] = 8;
            },
            "an authored track fill requires weapon crates ranked on the target alone or Quenna crate placements"),
        donor(
            "times without crates", [](json& f) { empty(f, "time_crates"); }, "track fill relic targets need time crates"),
        donor(
            "times from somewhere", [](json& f) { f["relic_targets"]["source"] = "x"; }, "invalid track fill relic target source"),
        donor(
            "times for other laps", [](json& f) { f["relic_targets"]["laps"] = 7; }, "track fill relic target laps differ from the package"),
        donor(
            "other times", [](json& f) { f["relic_targets"]["gold"] = 139201; }, Bounds),
        donor(
            "a seal that is none", [](json& f) { f["fill_sha256"] = "x"; }, "invalid track fill SHA-256"),
        donor(
            "another seal", [](json& f) { f["fill_sha256"] = Digest("x"), f["unsealed"] = true; }, "track fill SHA-256 mismatch"),
        InPlan(
            "a fill beside files for relics", Filled, [](json& p) { p["packages"][0]["relic_files"] = relicFiles(p["packages"][0]); },
            "track fill requires Relic Race on the main LEV and VRM pair"),
        InPlan(
            "crates beside crates", Filled, [](json& p) { p["packages"][0]["capabilities"]["weapon_crates"] = 3; },
            "weapon crates fill only a LEV measured without weapon crates"),
        InPlan(
            "fruit beside fruit", Filled, [](json& p) { p["packages"][0]["capabilities"]["fruit_crates"] = 3; },
            "Quenna crates fill only a LEV measured without Quenna crates"),
        InPlan(
            "letters beside letters", Filled,
            [](json& p) {
                json& fill = p["packages"][0]["fill"];
                // std::string(1, "VEK"[i]) makes a key of one letter. The index is also the first
                // coordinate, so the letters stand at (0, 2, 3), (1, 2, 3) and (2, 2, 3) and don't
                // repeat a position.
                for (int i = 0; i < 3; ++i) fill["families"]["letters"][std::string(1, "VEK"[i])] = {{"pos", {i, 2, 3}}, {"rot_y", 0}};
                fill["counts"]["letters"] = 3, p["packages"][0]["capabilities"]["vek_tokens"] = true;
                // This case goes through InPlan and not through fill(), since it also changes a
                // capability outside the fill. It must therefore renew the seal itself, after the
                // last change to the fill.
                seal(fill);
            },
            "letters fill only an arcade LEV without VEK letters"),
    };
    // Changes one key in the locator of the second package and leaves its other keys as they were.
    // The key and the value are copied into the lambda, which runs after this helper has returned.
    const auto locator = [](const char* rule, const char* key, json value, std::string sentence) {
        return InPlan(
            rule, Crates, [key, value](json& p) { p["packages"][1]["locator"][key] = value; }, std::move(sentence));
    };
    faults.push_back(locator("a patch of another kind", "kind", "zip", "package locator kind is not xdelta"));
    faults.push_back(locator("a patch without a digest", "patch_sha256", "x", "package locator hash is not 64 lowercase hex characters"));
    // A tab is a control character, below the printable range that starts with the blank, so a
    // name that looks harmless on a screen is still refused.
    faults.push_back(locator("a patch with a tab", "patch_name", "a\tb", "package locator patch name is not printable ASCII"));
    // The link is well formed apart from its scheme, so the case shows that plain http is not
    // enough.
    faults.push_back(locator("a patch in the open", "source_url", "http://example.org", "package locator source is not an https link"));
    return faults;
}
}  // namespace seed
