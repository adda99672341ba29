/*
 * Collects two kinds of text for developers. In a chosen frame, the first request opens the
 * polygon file, and the names and tags of memory ranges are noted beside it until
 * DevDump_NextFrame closes the file and forgets them. Kart samples outlive the frame in a ring
 * buffer, which is written as a table from the oldest to the newest.
 */
#include "core/dev_dump.h"

#include "core/dev_switches.h"
#include "core/dev_tools.h"
#include "platform/plat.h"

#include <algorithm>
#include <cctype>
#include <cstring>

namespace {
struct DumpRange {
    std::uintptr_t start, end;
    char name[17];
    bool holds(std::uintptr_t address) const { return address >= start && address < end; }
};
struct TagRange {
    std::uintptr_t start, end;
    int tag;
};
constexpr int RangeLimit = 1024;
DumpRange s_ranges[RangeLimit];
TagRange s_tags[RangeLimit];
int s_rangeCount, s_tagCount;

constexpr u32 SampleLimit = 600;
KartSample s_samples[SampleLimit];
u32 s_sampleCount;  // number of all samples since the program's start; only the last `SampleLimit` are kept

struct {
    std::FILE* file;
    bool looked;
} s_polys;

std::uintptr_t addressOf(const void* p) { return reinterpret_cast<std::uintptr_t>(p); }

// With dumpFrame 100 and dumpEvery 30, frames 100, 130, 160 and so on are dumped. The frame to
// capture counts in any case.
bool isDumpFrame(const DevSwitches& dev) {
    const int frame = dev.frameCounter, first = dev.dumpFrame;
    if (frame == dev.captureFrame || frame == first) return true;
    return first >= 0 && dev.dumpEvery > 0 && frame > first && (frame - first) % dev.dumpEvery == 0;
}

std::FILE* openPolysFile() {
    const DevSwitches& dev = Dev_Switches();
    if (!isDumpFrame(dev)) return nullptr;
    const char* const folder = dev.frameCounter == dev.captureFrame ? Capture_Folder() : dev.shotDir ? dev.shotDir : ".";
    char path[1024];
    std::snprintf(path, sizeof path, "%s/polys-%06d.txt", folder, dev.frameCounter);
    return Plat_Open(path, "w");
}
}  // namespace

std::FILE* DevDump_OpenPolysFile() {
    // A refusal or a failed open is remembered too, so later calls in the same frame don't try
    // again.
    if (!s_polys.looked) s_polys = {openPolysFile(), true};
    return s_polys.file;
}

void DevDump_NextFrame() {
    if (s_polys.file) std::fclose(s_polys.file);
    s_polys = {};
    s_rangeCount = s_tagCount = 0;
}

void DevDump_NoteRange(const void* start, const void* end, const char* name) {
    // The last test may open the file, and it keeps names out of frames that aren't dumped. Tags
    // have no such test.
    if (s_rangeCount == RangeLimit || addressOf(start) >= addressOf(end) || !DevDump_OpenPolysFile()) return;
    DumpRange& range = s_ranges[s_rangeCount++];
    range = {addressOf(start), addressOf(end), {}};
    // The braces above filled the name with zeros, so 16 copied characters still end in a null.
    std::strncpy(range.name, name, sizeof range.name - 1);
    for (char* c = range.name; *c; ++c)
        if (*c < 0x21 || *c > 0x7E) *c = '_';
}

const char* DevDump_FindRange(const void* address) {
    const DumpRange* best = nullptr;
    for (const DumpRange* r = s_ranges; r < s_ranges + s_rangeCount; ++r)
        if (r->holds(addressOf(address)) && (!best || r->end - r->start < best->end - best->start)) best = r;
    return best ? best->name : nullptr;
}

void DevDump_TagRange(const void* start, const void* end, int tag) {
    if (s_tagCount < RangeLimit && addressOf(start) < addressOf(end)) s_tags[s_tagCount++] = {addressOf(start), addressOf(end), tag};
}

int DevDump_TagOf(const void* address) {
    // Where tagged ranges overlap, the one noted first wins, not the smallest.
    for (const TagRange* r = s_tags; r < s_tags + s_tagCount; ++r)
        if (addressOf(address) >= r->start && addressOf(address) < r->end) return r->tag;
    return -1;
}

void DevDump_AddKartSample(const KartSample& sample) { s_samples[s_sampleCount++ % SampleLimit] = sample; }

void DevDump_WriteKartCsv(const char* path) {
    std::FILE* const file = Plat_Open(path, "w");
    if (!file) return;
    std::fputs("raceMS,x,y,z,speed,vx,vy,vz,reserves,air,kart,angle,coll\n", file);
    // After 1000 samples, i runs from 400 to 999: slots 400 to 599 first, then 0 to 399.
    for (u32 i = s_sampleCount - std::min(s_sampleCount, SampleLimit); i != s_sampleCount; ++i) {
        const KartSample& s = s_samples[i % SampleLimit];
        std::fprintf(file, "%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d\n", s.raceMs, s.x, s.y, s.z, s.speed, s.velocityX, s.velocityY, s.velocityZ, s.reserves,
                     s.air, s.kart, s.angle, s.collision);
    }
    std::fclose(file);
}
