// Whether the picture of a track's map is one. A map is grey; tools for tracks often leave another picture in its place.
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
    bool isGrey() const { return all && coloured * 10 <= all; }
};

TexelCount countTexels(const IconPicture& picture, i32 firstRow, i32 width, i32 height) {
    constexpr u16 Part = 31;
    TexelCount count;
    for (i32 y = firstRow; y < firstRow + height; ++y)
        for (i32 x = 0; x < width; ++x, ++count.all) {
            const u16 texel = picture.pixels[y][x], green = texel >> 5 & Part;
            count.coloured += (texel & Part) != green || (texel >> 10 & Part) != green;
        }
    return count;
}

bool hasMapRecord(Bytes file) {
    return Refusal_Catch(nullptr, [&] {
        const LevPayload lev = LevPointerMap_Parse(file);
        const u32 spawns = LevPointerMap_Resolve(lev, offsetof(LevelHeader, spawns), sizeof(SpawnRecords));
        return spawns && lev.get<u32>(spawns) && lev.isListed(spawns + offsetof(SpawnRecords, map));
    });
}

TrackMap judge(const VerifiedPackage& package) {
    IconPicture picture;
    const bool found = IconPicture_Compose(package.file("lev"), package.file("vrm"), picture);
    const TexelCount upper = found ? countTexels(picture, 0, picture.width1, picture.height1) : TexelCount();
    const TexelCount lower = found ? countTexels(picture, picture.height1, picture.width2, picture.height2) : TexelCount();
    if (upper.isGrey() && lower.isGrey()) return TrackMap::Picture;
    const TrackMap kind = hasMapRecord(package.file("lev")) ? TrackMap::Outline : TrackMap::Hidden;
    ApLog_Print("[CustomTracks] minimap texture is not a minimap (off-grey texels %u/%u and %u/%u); %s\n", upper.coloured, upper.all, lower.coloured, lower.all,
                kind == TrackMap::Outline ? "drawing the checkpoint outline" : "minimap hidden");
    return kind;
}
}  // namespace

TrackMap CustomTrack_Map() {
    static u64 judged = 0;  // ActiveTrack_ActivationCount
    static TrackMap kind = TrackMap::Picture;
    const VerifiedPackage* const package = ActiveTrack_Package();
    if (!package) return TrackMap::Picture;
    if (judged != ActiveTrack_ActivationCount()) kind = judge(*package);
    judged = ActiveTrack_ActivationCount();
    return kind;
}
