/*
 * Turns the best times and ghosts of one record key into files and back. The key gives the file's
 * name and is also written into the file, so a file that was renamed or belongs to another track
 * is refused. Times are text lines that a small reader takes apart again, while a ghost is a
 * binary header with the tape behind it. An invalid key leads to an empty stem, an empty path and
 * then a refused read or write, so callers only test for empty results. Nothing is kept between
 * calls.
 */
#include "states/record_files.h"

#include "core/digest.h"
#include "core/files.h"
#include "core/text.h"
#include "game/engine/ghost_tape.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>

namespace {
constexpr i32 LastTrack = 17;
constexpr u32 MostLaps = 7, MostCharacter = 65535;
// The longest stem, a custom track in the fast class, has 36 + 1 + 16 + 1 + 16 + 1 + 2 + 6 = 79
// characters, so it fits into `MostStem`.
constexpr std::size_t NameLength = 17, MostStem = 95, MostPath = 510, MostTimesFile = 1024;
constexpr std::string_view FirstLine = "VEK custom track records 1";

bool isHash(std::string_view text) { return Hex64_IsLowerDigest(Str_Lower(text)); }

// Empty means that there is no usable path: the key is invalid, the folder is empty or the path is
// longer than `MostPath`.
std::string pathOf(const std::string& folder, const RecordKey& key, const char* ending) {
    const std::string stem = RecordKey_Format(key);
    const std::string path = stem.empty() || folder.empty() ? "" : folder + '/' + stem + ending;
    return path.size() > MostPath ? "" : path;
}

bool write(const std::string& path, Bytes data) { return !path.empty() && Dir_CreateParents(path) && File_WriteWhole(path, data) == FileError::None; }

// These lines tie a file of times to its key, and `BestTimes_Parse` compares them one by one. Only
// the fast class gets a class line. Level 3 with three laps in that class gives "track 3", "laps
// 3" and "class 200cc" after the first line.
std::string keyLines(const RecordKey& key) {
    std::string text(FirstLine);
    text += key.track < 0 ? "\nuuid " + key.uuid + "\nlev " + key.lev + "\nvrm " + key.vrm : "\ntrack " + std::to_string(key.track);
    text += "\nlaps " + std::to_string(key.laps) + '\n';
    return key.fastClass ? text + "class 200cc\n" : text;
}

std::string labelOf(std::size_t entry) { return entry ? "race" + std::to_string(entry) : "lap"; }

// A line break in a name would split its entry into two lines, so everything outside printable
// ASCII becomes '?'. Bytes above 127 are caught whether `char` is signed (below ' ') or unsigned
// (above '~').
std::string printable(const std::string& name) {
    std::string text = name.substr(0, NameLength);
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c < ' ' || c > '~'; }, '?');
    return text;
}

class TimesReader {
public:
    explicit TimesReader(std::string_view text) : m_rest(text) {}

    // Gives the next line without its line end; "\r\n" is accepted too. Empty if the last line
    // lacks its '\n', or if a line is too long or contains a zero byte.
    std::optional<std::string_view> line() {
        constexpr std::size_t Longest = 255;
        const std::size_t end = m_rest.find('\n');
        if (end == m_rest.npos) return {};
        std::string_view line = m_rest.substr(0, end);
        m_rest.remove_prefix(end + 1);
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.size() > Longest || line.find('\0') != line.npos) return {};
        return line;
    }
    bool atEnd() const { return m_rest.empty(); }

private:
    std::string_view m_rest;
};

// Takes a number and the one space behind it: "115200 3 Ann" gives 115200 and leaves "3 Ann". A
// sign, an overflow or a missing space is refused.
bool takeNumber(std::string_view& text, u32& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end == text.data() + text.size() || *end != ' ') return false;
    text.remove_prefix(std::size_t(end - text.data()) + 1);
    return true;
}

// The name comes last, so it may contain spaces. It may also be empty, but the space before it
// must be there, because `takeNumber` wants one after the character.
bool parseEntry(std::string_view line, std::size_t number, TimesEntry& entry) {
    const std::string label = labelOf(number) + ' ';
    if (!line.starts_with(label)) return false;
    line.remove_prefix(label.size());
    if (!takeNumber(line, entry.time) || !takeNumber(line, entry.character) || entry.character > MostCharacter) return false;
    entry.name = line;
    // Only a name that `printable` would leave unchanged is accepted, so the reader takes no names
    // that the writer can't produce.
    return line.size() <= NameLength && printable(entry.name) == line;
}

struct IdentityPart {
    char magic[8], uuid[36], lev[64], vrm[64];
    u32 laps;
};
struct ClassicHeader {  // header for custom tracks in the usual class; other ghost files have a FullHeader
    IdentityPart identity;
    u32 length;
    char sha256[64];
};
struct FullHeader {
    IdentityPart identity;
    u32 track, fastClass, length;
    char sha256[64];
};
// The headers are copied to the file as they lie in memory, so their layout is the file format.
// Padding or a changed field would make existing ghosts unreadable.
static_assert(sizeof(IdentityPart) == 176 && sizeof(ClassicHeader) == 244 && sizeof(FullHeader) == 252);

bool isClassic(const RecordKey& key) { return key.track < 0 && !key.fastClass; }
std::size_t headerSize(const RecordKey& key) { return isClassic(key) ? sizeof(ClassicHeader) : sizeof(FullHeader); }

// A text that fills its field has no terminating zero. A shorter one relies on the field having
// been zeroed before, as leftover bytes would make the comparison in `Ghost_Check` fail.
template <std::size_t N> void put(char (&field)[N], const std::string& text) { std::memcpy(field, text.data(), std::min(N, text.size())); }

IdentityPart identityOf(const RecordKey& key) {
    IdentityPart identity{};
    put(identity.magic, isClassic(key) ? "VEKCGHO1" : "VEKCGHO2");
    put(identity.uuid, key.uuid);
    put(identity.lev, key.lev);
    put(identity.vrm, key.vrm);
    identity.laps = key.laps;
    return identity;
}

// The digest covers the tape alone. The header needs none, since `Ghost_Check` compares all of its
// bytes.
template <class Header> std::vector<u8> assemble(Header header, Bytes tape) {
    header.length = u32(tape.size());
    put(header.sha256, Sha256_Hex(tape));
    std::vector<u8> file(sizeof header + tape.size());
    std::memcpy(file.data(), &header, sizeof header);
    std::copy(tape.begin(), tape.end(), file.begin() + sizeof header);
    return file;
}

std::vector<u8> buildFile(const RecordKey& key, Bytes tape) {
    if (isClassic(key)) return assemble(ClassicHeader{identityOf(key), 0, {}}, tape);
    // The track is stored plus one, so that 0 can stand for a custom track: -1 becomes 0 and level
    // 17 becomes 18.
    return assemble(FullHeader{identityOf(key), u32(key.track + 1), key.fastClass, 0, {}}, tape);
}
}  // namespace

// A key for one of the game's own tracks must leave the three texts empty, and one for a custom
// track must have all of them. So no key describes both kinds at once.
bool TrackKey_IsValid(const RecordKey& key) {
    if (key.laps < 1 || key.laps > MostLaps || key.fastClass > 1 || key.track > LastTrack || key.track < -1) return false;
    if (key.track < 0) return Uuid_IsCanonical(key.uuid) && isHash(key.lev) && isHash(key.vrm);
    return key.uuid.empty() && key.lev.empty() && key.vrm.empty();
}

// Gives for example "track04-3l-200cc"; the 'l' is a plain letter behind the lap count. For custom
// tracks only 16 digits of each hash are used, but the full hashes are inside the file and are
// compared there.
std::string RecordKey_Format(const RecordKey& key) {
    if (!TrackKey_IsValid(key)) return {};
    const char* const suffix = key.fastClass ? "-200cc" : "";
    char stem[MostStem + 1];
    if (key.track >= 0)
        std::snprintf(stem, sizeof stem, "track%02d-%ul%s", key.track, key.laps, suffix);
    else
        std::snprintf(stem, sizeof stem, "%s-%.16s-%.16s-%ul%s", key.uuid.c_str(), key.lev.c_str(), key.vrm.c_str(), key.laps, suffix);
    return stem;
}

std::string BestTimes_FormatFile(const RecordKey& key, const TimesList& times) {
    if (!TrackKey_IsValid(key)) return {};
    std::string text = keyLines(key);
    for (std::size_t i = 0; i < times.size(); ++i)
        text += labelOf(i) + ' ' + std::to_string(times[i].time) + ' ' + std::to_string(times[i].character) + ' ' + printable(times[i].name) + '\n';
    return text.size() > MostTimesFile ? "" : text;
}

std::optional<TimesList> BestTimes_Parse(const RecordKey& key, std::string_view text) {
    if (!TrackKey_IsValid(key)) return {};
    TimesReader reader(text);
    const std::string wanted = keyLines(key);
    // The loop runs over the wanted lines, so a text that ends too early gives an empty line and
    // is refused as well.
    for (TimesReader lines(wanted); !lines.atEnd();)
        if (reader.line() != lines.line()) return {};
    TimesList times;
    for (std::size_t i = 0; i < times.size(); ++i) {
        const auto line = reader.line();
        if (!line || !parseEntry(*line, i, times[i])) return {};
    }
    // Anything behind the sixth entry makes the file invalid.
    return reader.atEnd() ? std::optional(times) : std::nullopt;
}

std::optional<TimesList> BestTimes_ReadFile(const std::string& folder, const RecordKey& key) {
    const std::string path = pathOf(folder, key, ".times");
    const auto data = path.empty() ? std::nullopt : File_ReadWhole(path, MostTimesFile);
    return data ? BestTimes_Parse(key, {reinterpret_cast<const char*>(data->data()), data->size()}) : std::nullopt;
}

bool BestTimes_WriteFile(const std::string& folder, const RecordKey& key, const TimesList& times) {
    const std::string text = BestTimes_FormatFile(key, times);
    // A file that can be read for this key may be overwritten. In all other cases
    // `File_KeepDamaged` must succeed first, or nothing is written.
    const bool isSafe = BestTimes_ReadFile(folder, key) || File_KeepDamaged(pathOf(folder, key, ".times"));
    return isSafe && !text.empty() && write(pathOf(folder, key, ".times"), Bytes_Of(text));
}

// Uses the larger of the two headers, so the limit holds for both kinds of file.
std::size_t Ghost_MaxFileSize() { return sizeof(FullHeader) + GhostTapeSize; }

std::vector<u8> Ghost_Build(const RecordKey& key, Bytes tape) {
    return TrackKey_IsValid(key) && !tape.empty() && tape.size() <= GhostTapeSize ? buildFile(key, tape) : std::vector<u8>{};
}

// Key and tape determine every byte of a valid file, so the file is compared with a newly built one.
std::optional<Bytes> Ghost_Check(const RecordKey& key, Bytes file) {
    const std::size_t header = headerSize(key);
    // At least one byte of tape must follow the header; the check also keeps `subspan` within the
    // file.
    if (file.size() <= header) return {};
    const Bytes tape = file.subspan(header);
    // For an invalid key or a tape that is too long, `Ghost_Build` gives nothing, which can't
    // equal a file that is longer than its header.
    return std::ranges::equal(Ghost_Build(key, tape), file) ? std::optional(tape) : std::nullopt;
}

std::vector<u8> Ghost_ReadFile(const std::string& folder, const RecordKey& key) {
    const std::string path = pathOf(folder, key, ".ghost");
    const auto file = path.empty() ? std::nullopt : File_ReadWhole(path, Ghost_MaxFileSize());
    const auto tape = file ? Ghost_Check(key, *file) : std::nullopt;
    // The checked tape is a view into `file`, which ends with this function, so it is copied.
    return tape ? std::vector<u8>(tape->begin(), tape->end()) : std::vector<u8>{};
}

// Replaces an existing ghost without looking at its time; `Ghost_SaveCurrent` makes that
// comparison before it calls this.
bool Ghost_WriteFile(const std::string& folder, const RecordKey& key, Bytes tape) {
    const std::vector<u8> file = Ghost_Build(key, tape);
    return !file.empty() && write(pathOf(folder, key, ".ghost"), file);
}
