/*
 * Makes the enlarged map of a hub from the hub's own files, with marks for its warp pads and boss
 * garage. `read` unpacks the textures into a separate video memory, `drawMap` samples the two map
 * icons from it, and `markPlaces` converts object positions into points on that picture. The size
 * of the picture must be known before the marks can be placed. `HubPicture_Get` keeps the result
 * for each hub until `HubPicture_Release`.
 */
#include "ap/content/hub_picture.h"

#include "ap/content/texture_reader.h"
#include "core/file_words.h"
#include "core/ids/archive.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/pad_number.h"
#include "core/log.h"
#include "game/asks/hub_doors.h"
#include "game/draw/hud/map_fit.h"
#include "game/draw/hud/minimap.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/loading/bigfile.h"
#include "game/world/hub/hub_boss.h"
#include "game/world/hub/warp_pads.h"

#include <array>
#include <cstring>
#include <optional>

using namespace ids;

namespace {
std::array<std::optional<HubPicture>, Hubs.size()> s_pictures;  // empty: not in memory; without pixels: the map can't be read

using VideoCopy = std::vector<u16>;

// Copies the pictures of the texture file to their places in a new video memory. Empty: the file is damaged.
VideoCopy unpackTextures(std::span<const u8> file) {
    constexpr std::size_t Unread = offsetof(VramImage, x);
    VideoCopy vram(VideoMemory::extent);
    if (wordAt(file, 0) != VramImageList) return {};
    std::size_t at = 4;
    // Each picture follows a word with its length. A picture of 100 bytes whose length is at 4
    // puts the next length at 108. A length that is too small for a picture, or larger than the
    // rest of the file, ends the list.
    for (u32 length; (length = wordAt(file, at)) >= sizeof(VramImage) && length <= file.size() - at - 4; at += 4 + length)
        if (!Vram_BlitRect(std::span<u16, VideoMemory::extent>(vram), file.subspan(at + 4 + Unread, length - Unread))) return {};
    return vram;
}

const IconEntry* findIcon(const LevelData& level, i32 id) {
    const IconHeader* const icons = level.find(level.header()->icons);
    const IconEntry* const entries = icons ? level.find(icons->entries, icons->count) : nullptr;
    for (u32 i = 0; entries && i < icons->count; ++i)
        if (entries[i].id == id) return &entries[i];
    return nullptr;
}

// The map consists of two pictures, one above the other. False: the map is incomplete or damaged.
bool drawMap(const LevelData& level, const VideoCopy& vram, HubPicture& picture) {
    for (const i32 id : {i32(Icon::TrackMap0), i32(Icon::TrackMap1)}) {
        const IconEntry* const icon = findIcon(level, id);
        if (!icon) return false;
        const TextureLayout& face = icon->layout;
        const i32 width = face.u1 - face.u0, height = face.v2 - face.v0;
        // The pixels are stored row by row without gaps, so both pictures must have the same width
        // for the second to continue directly below the first.
        if (width <= 0 || height <= 0 || (picture.width && picture.width != width)) return false;
        picture.width = width;
        picture.height += height;
        for (i32 v = 0; v < height; ++v)
            for (i32 u = 0; u < width; ++u) picture.pixels.push_back(Vram_SampleRgba(VideoMemory(vram), face, u, v));
    }
    return true;
}

bool markPlaces(const LevelData& level, i32 hub, HubPicture& picture) {
    const LevelHeader& header = *level.header();
    const SpawnRecords* const spawns = level.find(header.spawns);
    const MapRecord* const record = spawns && spawns->count ? level.find(spawns->map) : nullptr;
    const InstanceDef* const instances = level.find(header.instances, header.instanceCount);
    if (!record || !instances) return false;
    // The fit is made on a copy, since the level's record is constant. It must come before
    // `Map_PointIn`, which uses the fitted record.
    MapRecord map = *record;
    Map_FitHub(map, {picture.width, picture.height, {picture.pixels.begin(), picture.pixels.end()}}, Map_PlacesOfHub({instances, header.instanceCount}), hub);
    for (u32 i = 0; i < header.instanceCount; ++i) {
        const InstanceDef& instance = instances[i];
        const bool isPad = WarpPad_IsName(instance.name);
        if (!isPad && !BossDoor_IsName(instance.name)) continue;
        // A pad is marked with its destination; a garage has none in its name and gets a number
        // from the hub's boss.
        const i32 pad = isPad ? WarpPad_Destination(instance.name) : PadNumber::Garage0 + Hubs[std::size_t(hub)].bossIndex;
        const MapPoint at = Map_PointIn(map, instance.position.x, instance.position.z, picture.width, picture.height);
        picture.marks.push_back({pad, at.x, at.y});
    }
    // A map without a single mark counts as unreadable.
    return !picture.marks.empty();
}

std::optional<HubPicture> read(i32 hub) {
    // The hub's textures, level and pointers are three successive entries of the archive, and all
    // three are needed.
    const i32 first = Archive::level(Hubs[std::size_t(hub)].level);
    const auto textures = Bigfile_ReadEntryAlloc(first), file = Bigfile_ReadEntryAlloc(first + 1), pointers = Bigfile_ReadEntryAlloc(first + 2);
    auto copy = textures && file && pointers ? LevelCopy_Make(*file, *pointers) : std::nullopt;
    if (!copy) return {};
    const LevelData level = copy->data();
    Level_ArrangeHeader(level, g_levelPlaces);
    HubPicture picture;
    // The check needs the arranged header and comes before the icons and objects of the level are
    // followed.
    if (LevelGate_Pass(level).refusal) return {};
    const VideoCopy vram = unpackTextures(*textures);
    if (vram.empty() || !drawMap(level, vram, picture) || !markPlaces(level, hub, picture)) return {};
    return picture;
}
}  // namespace

const HubPicture* HubPicture_Get(i32 hub) {
    if (hub < 0 || hub >= i32(Hubs.size())) return nullptr;
    std::optional<HubPicture>& known = s_pictures[std::size_t(hub)];
    if (!known) {
        std::optional<HubPicture> picture = read(hub);
        ApLog_WriteLine(picture ? "[AP TRACKER] enlarged hub map opened\n" : "[AP TRACKER] Failed to decode retail hub assets\n");
        // A failure is kept as a picture without pixels, so the files are not read and the message
        // is not written again at each call.
        known = picture ? std::move(*picture) : HubPicture{};
    }
    // The pointer leads into `s_pictures` and is good until `HubPicture_Release`.
    return known->pixels.empty() ? nullptr : &*known;
}

// Failures are forgotten, too, so the next request reads the disc again.
void HubPicture_Release() {
    for (auto& picture : s_pictures) picture.reset();
}
