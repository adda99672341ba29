/*
 * Turns a caught failure into the reason and the cure that the player reads. The tables pair a
 * piece of a reason with advice, one table for each kind of file, and the first piece found in the
 * failure's text decides. The pieces must therefore match the wording of the code that throws: if
 * a sentence changes there, its cure silently falls through to a later entry, in the end to the
 * general advice in the last one.
 */
#include "tracks/refused_file.h"

#include "core/log.h"

#include <algorithm>
#include <span>

namespace {
// The part is searched as a plain piece of text, and capital and small letters differ.
struct Cure {
    std::string_view part;  // the cure is for reasons that contain this text
    const char* text;
};
// Cures have no full stop at their end, as RefusedFile::why() puts one between reason and cure and
// nothing after it.
constexpr const char *Members = "manifest.json has schema_version, package_uuid, version, title, compatibility and files, and nothing else; each file has "
                                "role, path, sha256 and bytes",
                     *Texts = "It must be a text in quotation marks, not empty and not too long", *Paths = "Use letters, digits, - and _ in names of files",
                     *OwnDigest = "Write into manifest.json what sha256sum prints for this file",
                     *OwnSize = "Write into manifest.json what wc -c prints for this file", *Check = "python3 -m json.tool shows the place in the file",
                     *Pack = "Mend the .vekpack.json beside the patch", *NoSpace = "Is the disk full, or may the game's folder not be written to?";

// The first entry whose `part` is in the reason counts; the last entry fits every reason.
constexpr Cure ForPackages[] = {
    {"json.exception", Check},
    {"expected pin invalid", "manifest.json must hold 1 to 65536 bytes"},
    {"Duplicate manifest key", "Remove one of the two"},
    {"manifest field", Members},
    {"Expected manifest string", Texts},
    {"contains controls", "Save manifest.json as UTF-8, without line breaks in its texts"},
    {"Manifest text", Texts},
    {"Manifest integer", "It must be a whole number from 1 on, without quotation marks; bytes may be 16777216 for a lev, 4194304 for a vrm"},
    {"manifest schema", "It must be 1"},
    {"package UUID", "Take what uuidgen prints, in small letters"},
    {"package version", "Write three numbers, as 1.0.0"},
    {"Unicode", "Take 1 to 160 letters, without blanks at both ends"},
    {"compatibility contract", "Both contracts must be 1"},
    {"file count", "List 2 to 32 files in [ ]"},
    {"file role", "Each role may stand there once: lev, vrm, navigation, ap_boxes, vek_letters, relic_targets, presentation, picture, race_settings, sca"},
    {"Cannot open package path", "Put the file there, or mend its path in manifest.json: small and capital letters differ"},
    {"package path", Paths},
    {"package manifest path", "List the other files only"},
    {"path collision", "Give each file a path of its own"},
    {"Invalid file SHA-256", OwnDigest},
    {"needs LEV and VRM", "List a file with the role lev and one with the role vrm"},
    {"wrong file type", "Put real files and folders there, no links"},
    {"size outside bounds", OwnSize},
    {"incorrectly sized", OwnSize},
    {"do not match pin", OwnDigest},
    {"geometry", "Write the digests of this lev and vrm into the file with that role"},
    {"Authored laps", "A race has 1 to 7 laps"},
    {"race_settings", "It must be a file of 1 to 4096 bytes"},
    {"write", "Is the disk full?"},
    {"create package", "Is the disk full, or may the folder not be written to?"},
    {"", "The level's files are damaged, exchanged or made for another game: export LEV and VRM anew"},
};
// A reason can hold the parts of several entries. "model size does not match racer.json" would get
// the cure about digests and sizes, because that entry stands above the one for "model size". A
// new entry has to stand above the ones that are more general.
constexpr Cure ForRacers[] = {
    {"racer.json is missing", "Put racer.json, the model and the portrait directly into this folder"},
    {"not valid JSON", Check},
    {"does not match racer.json", "Put the file there, and write into racer.json what sha256sum and wc -c print for it"},
    {"racer.json is too long", "It may hold 65535 bytes"},
    {"schema_version", "It must be 1"},
    {"not a UUID", "Take what uuidgen prints"},
    {"short_name", "A name has up to 31 plain letters, a short_name up to 15"},
    {"template", "Take dax, malgrim, throk, mirren, gorvin, gatorion, frostbit, mewla, dapperton, ogu, lope, scaly, tickard, pip, fakedax or zyrox"},
    {"engine", "Take balanced, accel, speed or turn"},
    {"mask", "Take zeno or kolo, or leave it out"},
    {"model size", "A model has 64 to 524288 bytes"},
    {"model can't be used", "Export it anew, as a kart of the game's archive"},
    {"44x26", "A portrait has 612 bytes: CDP1, 44 and 26 in two bytes each, 16 colours and the pixels"},
    {"file path", "Write a file's name alone: it lies beside racer.json"},
    {"sha256", "Write into racer.json what sha256sum prints for the file"},
    {"voice", "A voice has whole blocks of 16 bytes, up to 131072, and numbers in range"},
    {"", "docs/making-tracks.md shows a racer.json"},
};
// "escriptor" lacks its first letter to fit both "Descriptor" and "descriptor". The entry
// "descriptor version" has to stay above it, or the general cure about the .vekpack.json would
// hide the exact one.
constexpr Cure ForPatches[] = {
    {"valid JSON", Check},
    {"Not an xdelta patch", "Choose the .xdelta or .vcdiff file itself, unpacked"},
    {"patch compression", "Make the patch anew with: xdelta3 -S none"},
    {"retail NTSC-U", "Play from an untouched image of the North American disc"},
    {"descriptor version", "descriptor_version must be 1"},
    {"track keys", "Write the number that the level's LEV has in BIGFILE.BIG, such as 9"},
    {"another patch", "Write what sha256sum prints for this patch into patch_sha256"},
    {"escriptor", Pack},
    {"track_key", Pack},
    {"laps", Pack},
    {"relic_targets", Pack},
    {"excluded", Pack},
    {"Patched", "Make the patch from an untouched raw image: it spoils the disc's own files"},
    {"import scratch", NoSpace},
    {"create package", NoSpace},
    {"Package payload write", NoSpace},
    {"write in the track folder", NoSpace},
    {"", "Make or download the patch anew, for the raw image of the North American disc"},
};

// Needs a reference to the exception as it was caught: a copy made as std::exception would lose
// its real type, and the place with it.
std::string reasonOf(const std::exception& failure) {
    const auto* const placed = dynamic_cast<const PlacedRefusal*>(&failure);
    // A JSON message without a blank stays whole, since npos + 1 is 0 and nothing is erased.
    std::string reason = failure.what();
    // removes a prefix like "[json.exception.parse_error.101] "
    if (reason.starts_with("[json.exception")) reason.erase(0, reason.find(' ') + 1);
    // "It must be 1" at the place "files: bytes" becomes "It must be 1 (files: bytes)".
    return reason + (placed ? " (" + placed->place + ")" : "");
}

// Takes the raw text of the failure, not the result of reasonOf, which cuts off the
// "json.exception" prefix that the first entry for packages looks for.
const char* cureFor(Made kind, std::string_view reason) {
    using Cures = std::span<const Cure>;
    // The arrays differ in length and so in type; spans give them a common one. Any kind other
    // than Package and Racer gets the cures for patches.
    const Cures cures = kind == Made::Package ? Cures(ForPackages) : kind == Made::Racer ? Cures(ForRacers) : Cures(ForPatches);
    // The result is used without a comparison with the end, which relies on a last entry that fits
    // every reason. A new table must end with such an entry too.
    return std::ranges::find_if(cures, [&](const Cure& cure) { return reason.find(cure.part) != reason.npos; })->text;
}
}  // namespace

// what() leaves out the place of a PlacedRefusal, so words in a path or field name there can't
// select a wrong cure.
RefusedFile::RefusedFile(Made kind, std::string path, const std::exception& failure)
    : RefusedFile(std::move(path), reasonOf(failure), cureFor(kind, failure.what())) {}

// The text goes in as an argument, not as the format, so a percent sign in a path is printed as it
// is.
void RefusedFile::log(const char* tag) const { ApLog_Print("[%s] %s\n", tag, text().c_str()); }
