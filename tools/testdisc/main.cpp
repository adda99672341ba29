// Writes the test disc, whose whole content is made by code.
#include "archive.h"
#include "damage.h"
#include "film.h"
#include "level_map.h"
#include "packages.h"
#include "plans.h"
#include "sheet.h"
#include "sounds.h"
#include "variant.h"
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>

namespace {
constexpr const char* Usage = R"(testdisc [options] OUT.bin ...
  --region usa|pal|japan   the boot id; the game accepts only the first
  --cooked                 2048 bytes a sector instead of 2352
  --damage KIND            cut, sector, folder, archive, level, ground, menu or none
  --variant SEED           what nobody tells of a disc lies elsewhere; bits 0 to 21 of the seed choose what
  --measured               in place of the tracks those on which tests measure
  --loose FOLDER           also the files by themselves
An option counts for the images that follow it.
testdisc --sheet OUT.png          all textures
testdisc --map OUT.png [TRACK]    a track from above, with lanes and checkpoints
testdisc --tracks                 the names of the tracks
testdisc --packages FOLDER        custom tracks, ready for assets/tracks/inbox
)";

// `name` is the word after `--region`; `bootFile` names both the program on the disc and the entry
// in SYSTEM.CNF.
struct Region {
    std::string_view name, bootFile;
};
// The first entry is also the default of `Options`.
constexpr Region Regions[] = {{"usa", "SCUS_908.17"}, {"pal", "SCES_077.31"}, {"japan", "SCPS_166.04"}};

// The state while the arguments are read. It isn't reset after an image, so a later image keeps
// all options given before it.
struct Options {
    std::string loose;
    std::string_view bootFile = Regions[0].bootFile;
    SectorForm form = SectorForm::Raw;
    Damage damage = Damage::None;
    u32 variant = 0;
    bool measured = false;
};

// The place of a name in `DamageNames` is the value of the `Damage`, so both must keep the same
// order.
Damage damageNamed(std::string_view name) {
    for (std::size_t i = 0; i < std::size(DamageNames); ++i)
        if (name == DamageNames[i]) return Damage(i);
    throw std::invalid_argument("no such damage: " + std::string(name));
}
std::string_view bootFileOf(std::string_view name) {
    for (const Region& region : Regions)
        if (name == region.name) return region.bootFile;
    throw std::invalid_argument("no such region: " + std::string(name));
}

void writeFile(const std::filesystem::path& path, const Blob& data) {
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(data.data()), std::streamsize(data.size()));
    // Flushing brings errors to light that would otherwise wait in the buffer. It also fails if
    // the file couldn't be opened, so one test covers both.
    if (!file.flush()) throw std::runtime_error("cannot write " + path.string());
}

// Keeps one archive for each state of `g_measured`, so several images in one run don't build it
// again. `g_measured` must be set before the call. The reference stays valid, since a map doesn't
// move its entries.
const Blob& usualArchive() {
    static std::map<bool, Blob> made;
    const auto [found, fresh] = made.try_emplace(g_measured);
    if (fresh) found->second = Archive_Make();
    return found->second;
}

std::vector<DiscFile> filesOf(const Options& options) {
    // For the default region this gives the line `BOOT = cdrom:\SCUS_908.17;1`; the number after
    // the semicolon is the file's version, as ISO 9660 writes it.
    const std::string boot = "BOOT = cdrom:\\" + std::string(options.bootFile) + ";1\r\n";
    // Made at the first call and then shared by all images, so these three don't depend on any
    // option.
    static const Blob music = Stream_File(StreamKind::Music), voices = Stream_File(StreamKind::Voice), film = Film_Make();
    // Must come before the archive, because `usualArchive` picks its entry by this value.
    g_measured = options.measured;
    // A copy, even of the usual archive: the next two calls change it in place, and the stored one
    // must stay as it was for later images.
    Blob archive = options.variant & VariantPart::Made ? Variant_Make(options.variant) : usualArchive();
    Damage_Archive(archive, options.damage);
    Variant_Archive(archive, options.variant);
    Blob sounds = Sound_Archive();
    Variant_Sounds(sounds, options.variant);
    return {{"SYSTEM.CNF", Blob(boot.begin(), boot.end())},
            {"BIGFILE.BIG", std::move(archive)},
            {"SOUNDS/KART.HWL", std::move(sounds)},
            {"TEST.STR", film, true},
            {"XA/ENG.XNF", Stream_Manifest()},
            {"XA/MUSIC/S00.XA", music, true},
            {"XA/ENG/EXTRA/S00.XA", voices, true},
            {"XA/ENG/EXTRA/S01.XA", music, true},
            {"XA/ENG/GAME/S00.XA", voices, true},
            {std::string(options.bootFile), Blob(1)}};  // a file of one byte, in place of the game's program
}

void writeDisc(const Options& options, std::string_view out) {
    // Checked before anything is made, so wrong options neither cost time nor leave a file behind.
    if (options.form == SectorForm::Cooked && options.damage != Damage::None) throw std::invalid_argument("a damaged disc is a raw one");
    const std::vector<DiscFile> files = filesOf(options);
    Blob image = DiscImage_Make(files, options.form);
    // Changes the finished image and not `files`. The loose files below therefore carry changes to
    // the archive, but none that were made to the image itself.
    Damage_Image(image, files, options.damage);
    writeFile(out, image);
    if (options.loose.empty()) return;
    for (const DiscFile& file : files) {
        const std::filesystem::path path = std::filesystem::path(options.loose) / file.path;
        // Paths such as `XA/ENG/EXTRA/S00.XA` keep their folders below the loose folder, and these
        // may not exist yet.
        std::filesystem::create_directories(path.parent_path());
        writeFile(path, file.data);
    }
}

// Reads the arguments from left to right and writes each image as soon as its name appears. An
// error in a later argument therefore leaves the earlier images in place.
int run(const std::vector<std::string_view>& arguments) {
    Options options;
    int written = 0;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view argument = arguments[i];
        // Moves the loop's own `i` forward, so that the value isn't read again as an argument.
        // `argument` still names the option, for the message.
        const auto value = [&] {
            if (++i == arguments.size()) throw std::invalid_argument(std::string(argument) + " needs a value");
            return arguments[i];
        };
        // This and the next three options end the run at once; whatever follows them is ignored.
        if (argument == "--sheet") return Picture_Write(Sheet_Make(), std::string(value()).c_str()), 0;
        if (argument == "--map") {
            const std::string out(value());
            // The name of the track is optional, so the end of the arguments is checked before
            // `value` is called, which would throw there. Without a name the first plan is drawn.
            return Picture_Write(Map_Large(i + 1 < arguments.size() ? Plan_Named(value()) : Plans_All().front()), out.c_str()), 0;
        }
        if (argument == "--packages") return Packages_Write(std::string(value())), 0;
        if (argument == "--tracks") {
            for (const LevelPlan& plan : Plans_All()) std::cout << plan.name << '\n';
            return 0;
        }
        if (argument == "--region")
            options.bootFile = bootFileOf(value());
        else if (argument == "--cooked")
            options.form = SectorForm::Cooked;
        else if (argument == "--damage")
            options.damage = damageNamed(value());
        else if (argument == "--variant")
            options.variant = u32(std::stoul(std::string(value())));
        else if (argument == "--measured")
            options.measured = true;
        else if (argument == "--loose")
            options.loose = value();
        else if (argument.starts_with("-"))
            throw std::invalid_argument("not understood: " + std::string(argument));
        else
            writeDisc(options, argument), ++written;
    }
    // Also reached when there were options but no name of an image, as with `--cooked` alone.
    if (!written) return std::cerr << Usage, 2;
    return 0;
}
}  // namespace

int main(int argc, char** argv) {
    try {
        // Leaves out the program's name. The views point into `argv`, which lasts as long as the
        // program.
        return run({argv + 1, argv + argc});
    } catch (const std::invalid_argument& error) {
        // Wrong arguments give the usage text and 2, other failures a message and 1. This handler
        // must come first, because `std::invalid_argument` is also a `std::exception`.
        std::cerr << "testdisc: " << error.what() << '\n' << Usage;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << "testdisc: " << error.what() << '\n';
        return 1;
    }
}
