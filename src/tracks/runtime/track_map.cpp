// Decides whether the texture for a track's map really shows a map. Maps are grey, but tools for tracks can leave another picture in this texture.
#include "core/log.h"
#include "core/refusal.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/formats/level_format.h"
#include "tracks/runtime/active_track.h"
#include "tracks/runtime/lev_file.h"
#include "tracks/store/package_icon.h"

namespace {
struct TexelCount {
    u32 coloured = 0, all = 0;
    bool isUnreadable = false;  // an unreadable picture counts as a map
    // Up to a tenth of the texels may be off-grey: with 1000 texels, 100 coloured ones still pass
    // (1000 <= 1000) and 101 don't. A count without texels, as for a missing icon, isn't a map.
    bool isMap() const { return isUnreadable || (all && coloured * 10 <= all); }
};

TexelCount countTexels(const VerifiedPackage& package, i32 icon) {
    constexpr u16 Part = 31;
    const auto layout = Lev_FindIcon(package.file("lev"), icon);
    if (!layout) return {};
    IconPicture picture;
    if (!IconPicture_ReadOne(package.file("vrm"), *layout, picture)) return {.isUnreadable = true};
    TexelCount count;
    for (i32 y = 0; y < picture.height1; ++y)
        for (i32 x = 0; x < picture.width1; ++x, ++count.all) {
            // A texel has three fields of five bits, at bits 0, 5 and 10, and is grey if they are
            // equal. 0x4210 has 16 in each and is grey; 0x4211 has 17, 16 and 16 and counts as
            // coloured. The top bit is ignored.
            const u16 texel = picture.pixels[y][x], green = texel >> 5 & Part;
            count.coloured += (texel & Part) != green || (texel >> 10 & Part) != green;
        }
    return count;
}

bool hasMapRecord(Bytes file) {
    return Refusal_Catch(nullptr, [&] {
        const LevPayload lev = LevPointerMap_Parse(file);
        const u32 spawns = LevPointerMap_Resolve(lev, offsetof(LevelHeader, spawns), sizeof(SpawnRecords));
        // The outline needs a spawns record that resolves, a first word in it that isn't zero, and
        // a `map` field that the pointer map lists.
        return spawns && lev.get<u32>(spawns) && lev.isListed(spawns + offsetof(SpawnRecords, map));
    });
}

TrackMap judge(const VerifiedPackage& package) {
    const TexelCount upper = countTexels(package, UpperMapIcon), lower = countTexels(package, LowerMapIcon);
    // Both halves must look like a map, so one wrong half is enough to give up the picture.
    if (upper.isMap() && lower.isMap()) return TrackMap::Picture;
    const TrackMap kind = hasMapRecord(package.file("lev")) ? TrackMap::Outline : TrackMap::Hidden;
    ApLog_Print("[CustomTracks] minimap texture is not a minimap (off-grey texels %u/%u and %u/%u); %s\n", upper.coloured, upper.all, lower.coloured, lower.all,
                kind == TrackMap::Outline ? "drawing the checkpoint outline" : "minimap hidden");
    return kind;
}
}  // namespace

TrackMap CustomTrack_Map() {
    static u64 judged = 0;  // `ActiveTrack_ActivationCount` when `kind` was decided
    static TrackMap kind = TrackMap::Picture;
    const VerifiedPackage* const package = ActiveTrack_Package();
    if (!package) return TrackMap::Picture;
    // Judging reads both pictures, so it's done once for an activation, and later calls return the
    // kept answer until the count changes.
    if (judged != ActiveTrack_ActivationCount()) kind = judge(*package);
    judged = ActiveTrack_ActivationCount();
    return kind;
}
