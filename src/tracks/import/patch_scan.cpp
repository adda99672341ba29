/*
 * Scans a patch: it applies the patch to the player's disc and reports the tracks that come out of
 * it. The scan identifies patch and disc by checksum, looks for a descriptor, decodes the patch
 * until the new disc's layout is known, and builds the report's rows from the result. The steps
 * fill one shared report and build on each other, so their order in `run` matters. A bad
 * descriptor only leaves a note, while other refusals end the scan. Progress goes to an atomic
 * that the caller can read meanwhile.
 */
#include "tracks/import/patch_scan.h"

#include "core/files.h"
#include "core/refusal.h"
#include "tracks/import/import_digests.h"
#include "tracks/import/scan_rows.h"
#include "tracks/refused_file.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_texts.h"
#include "tracks/vcdiff/disc_patch.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

// Decoding moves from 5 to at most 5 + 85 = 90 percent, so the step to 92 after the last pass
// still goes forward.
static constexpr i32 DigestsDone = 5, PassesDone = 92, RowsDone = 100;
// Percent for each pass over the patch. Another pass starts at `DigestsDone` again.
static constexpr i32 PassSpan = 85;
static constexpr int MostPasses = 3;

// Only the last ending goes: "a/cove.v2.xdelta" gives "cove.v2". A name whose only dot is at the
// start, such as ".xdelta", stays whole, as does a name without a dot.
std::string Path_Stem(std::string_view path) {
    const std::string_view name = Path_BaseName(path);
    const std::size_t dot = name.rfind('.');
    return std::string(name.substr(0, dot == 0 ? name.npos : dot));
}

namespace {
// Remembers size and time of a file, to notice later that it was changed. Errors need no handling:
// the standard functions then return fixed values, so a file that disappears no longer matches its
// stamp.
struct FileStamp {
    fs::path path;
    std::uintmax_t size;
    fs::file_time_type time;

    explicit FileStamp(const std::string& path) : path(path) {
        std::error_code ignored;
        size = fs::file_size(path, ignored);
        time = fs::last_write_time(path, ignored);
    }
    bool isCurrent() const {
        const FileStamp now(path);
        return now.size == size && now.time == time;
    }
};

struct ChosenPack {
    std::optional<PackDescriptor> pack;
    bool isReviewed = false;  // true: the descriptor came with the program
};

// Good for one scan, since `run` moves the report out. The request and the progress counter are
// only referenced and have to outlive the object.
class PatchScan {
public:
    PatchScan(const ScanRequest& request, std::atomic<i32>& progress)
        : m_request(request), m_progress(progress), m_patch(request.patchPath), m_patchStamp(request.patchPath), m_discStamp(request.discPath) {}
    ScanReport run();

private:
    std::string descriptorName() const { return m_report.patchStem + ".vekpack.json"; }
    void probePatch();
    void identify();
    ChosenPack readDescriptor();
    std::optional<PackDescriptor> readDescriptorFile();
    void noteDescriptor(const char* what, const RefusedFile& refused);
    void noteUnused(const PackDescriptor& pack);
    void apply(PatchedDisc& disc);
    std::unique_ptr<PatchedDisc> applyUntilKnown(ImportScratch& scratch);

    const ScanRequest& m_request;
    std::atomic<i32>& m_progress;
    DiscSectors m_patch;
    // Taken in the constructor, before `run` reads anything, so that a change during the whole
    // scan can be noticed.
    FileStamp m_patchStamp, m_discStamp;
    // Empty until `identify` opens the disc; the decoding steps use it without a check.
    std::optional<RetailDisc> m_retail;
    ScanReport m_report;
};

void PatchScan::probePatch() {
    u8 start[8];
    const i32 count = m_patch.readAt(0, start, sizeof start);
    // A failed read gives a negative count, which is passed on as 0 bytes instead of turning into
    // a huge size.
    const DiscPatchResult result = DiscPatch_ProbeHeader(start, std::size_t(std::max(count, 0)));
    Refuse_If(result == DiscPatch_NotAPatch, "Not an xdelta patch");
    Refuse_If(result != DiscPatch_Done, "Unsupported patch compression");
}

// Has to run before the descriptor is read, which needs the patch's checksum and the stem of its
// name. The disc's checksum is compared before its layout is read, so a wrong disc is refused with
// a clear reason.
void PatchScan::identify() {
    PatchIdentity& patch = m_report.patch;
    patch.sha256 = ImportSha256_HexOfFile(m_patch.file(), m_request.patchPath, &patch.bytes);
    m_report.patchStem = Path_Stem(m_request.patchPath);
    m_retail.emplace(RetailDisc{DiscSectors(m_request.discPath)});
    patch.baseDiscSha256 = ImportSha256_HexOfFile(m_retail->sectors.file(), m_request.discPath);
    const std::string_view retail = g_knownTracks.retailDiscSha256;  // empty: not known, so the patch's own checksums have to find a wrong disc
    Refuse_If(!retail.empty() && patch.baseDiscSha256 != retail, "Your disc is not the retail NTSC-U image this patch needs");
    m_progress = DigestsDone;
    m_retail->layout = DiscLayout_Read(m_retail->sectors);
}

void PatchScan::noteDescriptor(const char* what, const RefusedFile& refused) {
    refused.log();
    // The report has room for one note, and the first one stays. Later ones only go to the log.
    if (m_report.descriptorNote.empty()) m_report.descriptorNote = Text_CutTo(what + refused.why(), MostLabelCharacters);
}

std::optional<PackDescriptor> PatchScan::readDescriptorFile() {
    const std::string& patch = m_request.patchPath;
    // For "import/cove.xdelta" this is "import/cove.vekpack.json".
    const std::string beside = patch.substr(0, patch.size() - Path_BaseName(patch).size()) + descriptorName();
    FileError error = FileError::None;
    const auto text = File_ReadLinked(beside, MostDescriptorBytes, &error);
    // These two errors count as having no descriptor and leave no note. Other errors, such as a
    // file that is too large, are thrown below and become a note.
    if (!text && (error == FileError::Missing || error == FileError::Refused)) return {};
    try {
        Refuse_If(!text, error == FileError::TooLarge ? "Descriptor is too large" : "Cannot read the descriptor");
        return PackDescriptor_Read({reinterpret_cast<const char*>(text->data()), text->size()}, m_report.patch.sha256);
    } catch (const std::exception& failure) {
        // Nothing leaves this function as an exception, so the scan goes on as if there were no
        // descriptor.
        noteDescriptor("Pack descriptor not used: ", {Made::Patch, descriptorName(), failure});
        return {};
    }
}

// Warns about settings in the descriptor whose track number isn't in the report. Does nothing if no track of the patch can be installed.
void PatchScan::noteUnused(const PackDescriptor& pack) {
    std::string offered;
    // Makes a list such as "3, 7" for the hint in the note.
    for (const i32 slot : ScanReport_OfferedSlots(m_report)) offered += (offered.empty() ? "" : ", ") + std::to_string(slot);
    if (offered.empty()) return;
    for (const auto& [number, settings] : pack.tracks)
        if (std::ranges::find(m_report.candidates, number, &ScanCandidate::slot) == m_report.candidates.end())
            noteDescriptor("Pack descriptor: ",
                           {descriptorName(), "track " + std::to_string(number) + " is no level that the patch changes", "Changed levels: " + offered});
}

ChosenPack PatchScan::readDescriptor() {
    const ReviewedPack& reviewed = g_knownTracks.reviewedPack;
    ChosenPack found = {.pack = readDescriptorFile()};
    // The built-in descriptor steps in if there is no usable file beside the patch, or if that
    // file is the known former one. Another valid file takes precedence over it.
    const bool isReplaced = !found.pack || found.pack->sha256 == reviewed.formerDescriptorSha256;
    if (m_report.patch.sha256 == reviewed.patchSha256 && isReplaced) {
        found = {.pack = PackDescriptor_Read(reviewed.descriptor, m_report.patch.sha256), .isReviewed = true};
        // Replaces a note that reading the file may have left, because the built-in descriptor is
        // used after all.
        m_report.descriptorNote = reviewed.note;
    }
    if (found.pack) {
        m_report.patch.descriptorSha256 = found.pack->sha256;
        m_report.sourceUrl = found.pack->sourceUrl;
    }
    return found;
}

struct Application {  // one pass over the patch: the patch decoder calls these functions, and gives them this record as `user`
    DiscSectors& patch;
    DiscSectors& retail;
    PatchedDisc& disc;
    std::atomic<i32>& progress;
    // The decoder asks for the next bytes without a position, so the position is kept here.
    u64 patchRead = 0;
    std::string failure = {};

    static Application& of(void* user) { return *static_cast<Application*>(user); }

    static i32 readPatch(void* user, u8* buffer, i32 capacity) {
        Application& a = of(user);
        const i32 count = a.patch.readAt(a.patchRead, buffer, capacity);
        // Has to come before the conversion to u64, which would turn an error code into a huge
        // step forward.
        if (count < 0) return count;
        a.patchRead += u64(count);
        // With 500 of 1000 bytes read, this is 5 + 500 * 85 / 1000 = 47. An empty patch is left
        // out because of the division.
        if (a.patch.size()) a.progress = DigestsDone + i32(std::min<u64>(a.patchRead * PassSpan / a.patch.size(), PassSpan));
        return count;
    }
    static i32 readDisc(void* user, u64 offset, u8* buffer, i32 length) { return of(user).retail.readAt(offset, buffer, length); }
    static i32 writeTarget(void* user, const u8* bytes, u32 length) {
        Application& a = of(user);
        // A refusal is caught here instead of passing through the decoder, and its text is kept
        // for `apply`.
        return Refusal_Catch(&a.failure, [&] {
            a.disc.add({bytes, length});
            return true;
        });
    }
};

void PatchScan::apply(PatchedDisc& disc) {
    Application application = {.patch = m_patch, .retail = m_retail->sectors, .disc = disc, .progress = m_progress};
    const DiscPatchRequest request = {.readPatch = Application::readPatch,
                                      .readDisc = Application::readDisc,
                                      .writeTarget = Application::writeTarget,
                                      .user = &application,
                                      .discSize = m_retail->sectors.size()};
    char message[256];
    // The reason noted by `writeTarget` comes first, because it names the actual cause; the
    // decoder's own message is used if there is none.
    if (DiscPatch_Apply(&request, message, sizeof message) != DiscPatch_Done) throw Refusal(application.failure.empty() ? message : application.failure);
}

// The first pass starts with an empty map. If `finish` reports that the pass wasn't enough, the
// map it has found is given to the next pass, which writes a new disc. After the third such pass
// the scan gives up.
std::unique_ptr<PatchedDisc> PatchScan::applyUntilKnown(ImportScratch& scratch) {
    DiscMap known;
    while (m_report.passes < MostPasses) {
        auto disc = std::make_unique<PatchedDisc>(*m_retail, scratch, known);
        apply(*disc);
        ++m_report.passes;
        if (disc->finish()) return disc;
        // Has to be kept here, since this pass's disc is destroyed at the end of the loop body.
        known = disc->map();
    }
    throw Refusal("Patched disc layout could not be read in three passes");
}

ScanReport PatchScan::run() {
    probePatch();
    identify();
    const ChosenPack descriptor = readDescriptor();
    // Declared before the disc that uses it, so it is destroyed after it.
    ImportScratch scratch(m_request.scratchParent);
    const auto disc = applyUntilKnown(scratch);
    m_progress = PassesDone;
    XdeltaImport_BuildScanRows({*m_retail, scratch, *disc}, descriptor.pack ? &*descriptor.pack : nullptr, descriptor.isReviewed, m_report);
    // Looks for the descriptor's tracks among the candidates, so the rows have to exist. The
    // built-in descriptor isn't checked this way.
    if (descriptor.pack && !descriptor.isReviewed) noteUnused(*descriptor.pack);
    m_progress = RowsDone;
    // Comes last, so it covers the checksums, the passes and the rows. If either file changed,
    // they may describe different contents, and the whole report is dropped.
    Refuse_If(!m_patchStamp.isCurrent() || !m_discStamp.isCurrent(), "The patch or the disc changed while it was being read");
    return std::move(m_report);
}
}  // namespace

ScanReport XdeltaImport_ScanPatch(const ScanRequest& request, std::atomic<i32>& progress) {
    progress = 0;
    // Checked before the scan object is made, because its constructor already opens the patch.
    Refuse_If(request.patchPath.empty() || request.discPath.empty() || request.scratchParent.empty(), "Expected patch, disc and scratch folder");
    return PatchScan(request, progress).run();
}
