/*
 * Returns the path of a disc image, and makes the images first if the wanted one is missing or
 * older than the program that makes them. One run of that program makes all variants. Tests in
 * several processes share the images, so a file lock guards the making, and finished images are
 * moved into place from a separate folder.
 */
#include "tests/support/test_disc.h"
#include "tests/support/places.h"
#include <fcntl.h>
#include <stdexcept>
#include <string>
#include <sys/file.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
struct Variant {
    const char *name, *options;  // an option also applies to the following variants, until one of them changes it
};
// The order of the rows matters. "played" must precede "good", since nothing turns `--measured`
// off again. "elsewhere" has to end the damage, "pal" sets the variant back to 0, and "cooked"
// returns to the first region.
constexpr Variant Variants[] = {{"played", ""},
                                {"good", "--measured"},
                                {"cut", "--damage cut"},
                                {"sector", "--damage sector"},
                                {"folder", "--damage folder"},
                                {"archive", "--damage archive"},
                                {"level", "--damage level"},
                                {"ground", "--damage ground"},
                                {"menu", "--damage menu"},
                                {"elsewhere", "--damage none --variant 1023"},  // 1023: all bits of `VariantPart` from `Headers` to `Missing`
                                {"pal", "--variant 0 --region pal"},
                                {"japan", "--region japan"},
                                {"cooked", "--region usa --cooked"}};

class Lock {  // released even if making the disc fails; otherwise the next test would wait for ever
public:
    // The lock lasts as long as the open file. `O_CLOEXEC` keeps the started program from
    // inheriting it and holding the lock longer.
    explicit Lock(const std::string& path) : m_file(open(path.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600)) {
        if (m_file < 0 || flock(m_file, LOCK_EX) != 0) throw std::runtime_error("no lock for the test discs");
    }
    ~Lock() { close(m_file); }
    Lock(const Lock&) = delete;
    Lock& operator=(const Lock&) = delete;

private:
    const int m_file;
};

void makeAll(const fs::path& program, const fs::path& folder) {
    const fs::path fresh = folder.string() + ".part";
    fs::create_directories(fresh);
    fs::create_directories(folder);
    std::string command = "'" + program.string() + "'";
    // Each path follows its options, as in: --measured '.../good.bin' --damage cut '.../cut.bin'.
    for (const Variant& variant : Variants) command += std::string(" ") + variant.options + " '" + (fresh / variant.name).string() + ".bin'";
    if (std::system(command.c_str()) != 0) throw std::runtime_error("failed: " + command);
    // Renaming puts only complete images under the final names, so a test that checks without the
    // lock can't find half an image.
    for (const fs::directory_entry& image : fs::directory_iterator(fresh)) fs::rename(image.path(), folder / image.path().filename());
    // Removes only an empty folder, which it is after the moves.
    fs::remove(fresh);
}
}  // namespace

// `variant` must be a name from `Variants`; for others no image is made.
fs::path TestDisc_Image(std::string_view variant) {
    const fs::path program = Places_Program("testdisc"), folder = Places_Program("test-disc"), image = folder / (std::string(variant) + ".bin");
    const auto isMade = [&] {
        std::error_code missing;
        // With the error code, a missing image means "not made" instead of an exception.
        const auto made = fs::last_write_time(image, missing);
        return !missing && made >= fs::last_write_time(program);
    };
    if (isMade()) return image;
    // The lock file lies beside the folder, which may not exist yet.
    const Lock lock(folder.string() + ".lock");  // several tests may start simultaneously; only one makes the discs
    // Checked again, because another test may have made the discs during the wait.
    if (!isMade()) makeAll(program, folder);
    return image;
}
