/*
 * Remembers, in one JSON file in the assets folder, what earlier imports of each patch offered,
 * installed or failed with. The functions declared in the header hold one lock from reading the
 * file to writing it back, and the static helpers `read` and `save` rely on that. A change reads
 * the whole file, edits one entry in memory and rewrites everything. A missing or damaged file
 * acts as an empty record, so loading doesn't fail because of it.
 */
#include "tracks/import/import_record.h"

#include "core/files.h"
#include "core/json_bounded.h"
#include "core/utf8.h"

#include <algorithm>
#include <mutex>
#include <nlohmann/json.hpp>

using Json = nlohmann::json;

// Reading takes the first 512 entries and an update cuts the record to the last 256, so a file
// that is somewhat too long still loads and then shrinks.
static constexpr std::size_t MostBytes = 1 << 20, MostEntriesRead = 512, MostEntries = 256, MostSlots = 256, LongestName = 200, DigestDigits = 64;

static std::mutex& lock() {  // guards the record file, which several jobs use
    // The mutex is never destroyed, so a job that is still running while the program destroys its
    // static objects can still lock it.
    static std::mutex* const instance = new std::mutex;
    return *instance;
}

static std::string pathOf(const std::string& assets) { return Path_Join(assets, "tracks/import-record.json"); }
static std::string nameOf(std::string_view file) { return std::string(Utf8_Cut(Text_CutTo(file, file.size()), LongestName)); }

// Compares the shortened name, because that is what the entry stores. An entry with a digest never
// matches here; `findOrAdd` finds those by digest.
bool ImportRecord_IsSameFile(const ImportRecordEntry& entry, std::string_view file, u64 bytes) {
    return entry.sha256.empty() && entry.file == nameOf(file) && entry.bytes == bytes;
}

// A value of the wrong kind counts as missing.

static u64 numberOf(const Json& entry, const char* name) {
    // A missing member becomes a JSON null, and then 0 like a negative number, a fraction or a
    // string. `entry` must be an object, which `read` checks first.
    const Json value = entry.value(name, Json());
    return value.is_number_unsigned() ? value.get<u64>() : 0;
}

// Skips elements that aren't integers and takes no more after 256 slots, so the result can be
// smaller than the list. `readEntry` uses that to detect an invalid list.
static std::set<i32> slotsOf(const Json& list) {
    if (!list.is_array()) return {};
    std::set<i32> slots;
    for (const Json& slot : list)
        if (slot.is_number_integer() && slots.size() < MostSlots) slots.insert(slot.get<i32>());
    return slots;
}

static ImportRecordEntry readEntry(const Json& entry) {
    ImportRecordEntry out = {.sha256 = Json_Text(entry, "sha256"), .file = nameOf(Json_Text(entry, "file")), .bytes = numberOf(entry, "bytes")};
    out.offered = i32(numberOf(entry, "offered"));
    out.failed = Text_CutTo(Json_Text(entry, "failed"), MostMessageCharacters);
    out.tracks = slotsOf(entry.value("tracks", Json()));
    const Json offered = entry.value("offered_slots", Json());
    std::set<i32> slots = slotsOf(offered);
    // The list counts only if no element was dropped. For example [3, 3, 5] gives two slots for
    // three elements, so `offeredSlots` stays unset, while `offered` keeps the number from the
    // file.
    if (offered.is_array() && slots.size() == offered.size()) out.offeredSlots = std::move(slots);
    return out;
}

static std::optional<ImportRecord> read(const std::string& assets) {  // none: damaged or unreadable; a missing file counts as an empty record
    FileError error = FileError::None;
    const auto text = File_ReadWhole(pathOf(assets), MostBytes, &error);
    if (error == FileError::Missing) return ImportRecord();
    const auto document = text ? Json_ParseBounded({reinterpret_cast<const char*>(text->data()), text->size()}, MostBytes) : std::nullopt;
    const Json patches = document && document->is_object() ? document->value("patches", Json()) : Json();
    if (!patches.is_array()) return {};
    ImportRecord record;
    for (const Json& entry : patches) {
        if (!entry.is_object() || record.size() == MostEntriesRead) continue;
        ImportRecordEntry read = readEntry(entry);
        // A digest must be empty or have 64 characters; an entry with another length is dropped
        // and disappears from the file with the next save.
        if (read.sha256.empty() || read.sha256.size() == DigestDigits) record.push_back(std::move(read));
    }
    return record;
}

ImportRecord ImportRecord_Load(const std::string& assets) {
    const std::lock_guard held(lock());
    return read(assets).value_or(ImportRecord());
}

static void save(const std::string& assets, const ImportRecord& record) {
    Json patches = Json::array();
    for (const ImportRecordEntry& entry : record) {
        Json& out = patches.emplace_back(
            Json{{"sha256", entry.sha256}, {"file", entry.file}, {"bytes", entry.bytes}, {"offered", u32(entry.offered)}, {"tracks", entry.tracks}});
        if (entry.offeredSlots) out["offered_slots"] = *entry.offeredSlots;
        if (!entry.failed.empty()) out["failed"] = entry.failed;
    }
    // Reads the file once more before it is overwritten: if it is damaged, the new record is
    // written only after `File_KeepDamaged` has succeeded. A missing file counts as readable, so
    // the first save goes through.
    const bool isSafe = read(assets) || File_KeepDamaged(pathOf(assets));
    if (isSafe && Dir_Create(Path_Join(assets, "tracks"))) File_WriteTextWhole(pathOf(assets), Json{{"version", 1}, {"patches", patches}}.dump());
}

// Sets the list and its count together, so that they can't disagree.
static void setOffered(ImportRecordEntry& entry, const ScanReport& report) {
    entry.offeredSlots = ScanReport_OfferedSlots(report);
    entry.offered = i32(entry.offeredSlots->size());
}

// Looks for the digest first, then for an entry without a digest that has the same name and size,
// and otherwise adds one at the end. The returned reference is valid only until the record's
// entries are moved or erased.
static ImportRecordEntry& findOrAdd(ImportRecord& record, const ImportAttempt& attempt) {
    const auto isFile = [&](const ImportRecordEntry& entry) { return ImportRecord_IsSameFile(entry, attempt.file, attempt.bytes); };
    auto found = record.end();
    if (!attempt.sha256.empty()) found = std::ranges::find(record, attempt.sha256, &ImportRecordEntry::sha256);
    if (found == record.end()) found = std::ranges::find_if(record, isFile);
    if (found == record.end()) return record.emplace_back(ImportRecordEntry{.sha256 = attempt.sha256, .file = {}});
    // An entry that only noted failed scans now gets its digest. Since it no longer matches
    // `isFile`, the search below can find only a second entry for the same file, which would
    // otherwise remain as a duplicate.
    if (found->sha256.empty() && !attempt.sha256.empty()) {
        found->sha256 = attempt.sha256;
        const std::size_t place = std::size_t(found - record.begin());
        const auto other = std::ranges::find_if(record, isFile);
        if (other != record.end()) {  // `other` is behind `found`, so `place` stays valid
            record.erase(other);
            return record[place];
        }
    }
    return *found;
}

void ImportRecord_Update(const std::string& assets, const ImportAttempt& attempt) {
    const std::lock_guard held(lock());
    ImportRecord record = read(assets).value_or(ImportRecord());
    ImportRecordEntry& entry = findOrAdd(record, attempt);
    entry.file = nameOf(attempt.file);
    entry.bytes = attempt.bytes;
    // If the scan failed, the offered tracks of an earlier scan stay in the entry.
    if (attempt.report) setOffered(entry, *attempt.report);
    entry.tracks.insert(attempt.installed.begin(), attempt.installed.end());
    // An attempt without a failure clears the message of an earlier one.
    entry.failed = Text_CutTo(attempt.failure, MostMessageCharacters);
    // Drops entries from the front, where the oldest are: of 257 entries, the first goes. This
    // moves the others, so `entry` must not be used after it.
    if (record.size() > MostEntries) record.erase(record.begin(), record.end() - MostEntries);
    save(assets, record);
}

std::optional<ImportRecordEntry> ImportRecord_Refresh(const std::string& assets, const ScanReport& report) {
    const std::lock_guard held(lock());
    ImportRecord record = read(assets).value_or(ImportRecord());
    const auto entry = std::ranges::find(record, report.patch.sha256, &ImportRecordEntry::sha256);
    if (entry == record.end() || entry->tracks.empty()) return {};
    // An unknown list differs from every known one, so it is filled in here. The file is rewritten
    // only if something changed.
    if (entry->offeredSlots != ScanReport_OfferedSlots(report)) {
        setOffered(*entry, report);
        save(assets, record);
    }
    return *entry;
}
