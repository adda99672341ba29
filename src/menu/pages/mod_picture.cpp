/*
 * Gives the menus the picture of the mod that the player looks at, and the map of an installed
 * track. Pictures of tracks and racers share `s_picture` and begin at the same spot in video
 * memory, so a new one replaces the last. Those of installed mods are read from disk at once;
 * those of the catalogue go through `request`, which waits a little, starts a fetch and collects
 * the result in a later call.
 */
#include "menu/pages/mod_picture.h"

#include "core/files.h"
#include "game/draw/extra_pictures.h"
#include "psx/disc/assets.h"
#include "psx/gpu/draw_splits.h"
#include "tracks/store/package_icon.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr VramRect PicturePlace = {512, 256, TrackPictureWidth, TrackPictureHeight}, MapPlace = {640, 256, IconPicture::Size, IconPicture::Size};
constexpr int FramesUntilFetch = 12;

struct Shown {
    // `failed` remembers a single key, so a mod without a picture is tried again once another one
    // has failed.
    std::string key, failed;  // key: mod whose picture is loaded; failed: the last mod whose picture could not be loaded
    IconEntry icon;
};
Shown s_picture;

struct Wanted {  // mod that the player looks at, and for how many frames
    std::string key;
    int frames = 0;
    bool isFetching = false;
} s_wanted;

// Texels of the wrong number count as a failure, and so does an empty vector. The last good
// picture then stays available under its own key.
const IconEntry* show(const std::string& key, VramRect place, const std::vector<u16>& texels) {
    const bool isLoaded = texels.size() == std::size_t(place.width) * place.height && Gpu_LoadExtraPicture(place, texels.data());
    (isLoaded ? s_picture.key : s_picture.failed) = key;
    if (isLoaded) s_picture.icon = ExtraPicture_Icon(place);
    return isLoaded ? &s_picture.icon : nullptr;
}

TrackPicture readPackagePicture(const std::string& pin) {
    TrackPicture picture;
    const std::string path = PackageStore_PackageFolder(Assets_GetDir(), pin) + "/metadata/picture.ctp";
    const auto data = File_ReadWhole(path, TrackPictureWidth * TrackPictureHeight * 2);
    if (!data) return picture;
    // Halving drops an odd last byte: 5 bytes give 2 texels. `show` refuses the picture if the
    // count is wrong.
    picture.resize(data->size() / 2);
    std::memcpy(picture.data(), data->data(), picture.size() * 2);
    return picture;
}

// Converts the portrait's 4-bit pixels to 16-bit texels.
std::vector<u16> texelsOf(const RacerPortrait& portrait) {
    std::vector<u16> texels;
    // The low half of a byte comes first: 0x21 gives colour 1, then colour 2.
    for (const u8 pair : portrait.pixels) texels.insert(texels.end(), {portrait.colours[pair & 15], portrait.colours[pair >> 4]});
    return texels;
}

constexpr VramRect PortraitPlace = {PicturePlace.x, PicturePlace.y, RacerPortrait::Width, RacerPortrait::Height};

// A result belongs to `s_wanted.key` even if the player has moved on, because `isWorthFetching`
// doesn't change the key while a fetch runs.
void collectFetched() {
    if (const auto track = TrackService_TakePicture()) {
        s_wanted.isFetching = false;
        show(s_wanted.key, PicturePlace, track->value ? track->value->picture : TrackPicture());
    }
    if (const auto racer = TrackService_TakeRacerPortrait()) {
        s_wanted.isFetching = false;
        const bool hasPortrait = racer->value && racer->value->portrait;
        show(s_wanted.key, PortraitPlace, hasPortrait ? texelsOf(*racer->value->portrait) : std::vector<u16>());
    }
}

// Nothing is fetched for a mod that the player only scrolls past.
bool isWorthFetching(const std::string& key) {
    if (s_wanted.isFetching || key == s_picture.failed) return false;
    if (s_wanted.key != key) s_wanted = {key};
    // The first call for a new key counts as 1, so the fetch begins with the twelfth.
    return ++s_wanted.frames >= FramesUntilFetch;
}

template <class Start> const IconEntry* request(const std::string& key, Start start) {
    // Comes first, so that the next line already finds a picture that has just arrived.
    collectFetched();
    if (key == s_picture.key) return &s_picture.icon;
    if (!isWorthFetching(key)) return nullptr;
    s_wanted.isFetching = start();
    // A fetch that can't start counts as failed, or it would be tried again in the next frame.
    if (!s_wanted.isFetching) s_picture.failed = key;
    return nullptr;
}
}  // namespace

const IconEntry* TrackPicture_Get(const std::string& pin) {
    if (pin == s_picture.key) return &s_picture.icon;
    return pin == s_picture.failed ? nullptr : show(pin, PicturePlace, readPackagePicture(pin));
}

const IconEntry* TrackPicture_Get(const CustomDedavRevision& track) {
    const std::string key = track.packageUuid + "/" + std::to_string(track.trackId);
    return request(key, [&] { return TrackPicture_StartFetch(track, Path_Join(Assets_GetDir(), "tracks/previews")); });
}

const IconEntry* RacerPreview_Request(const NativeRacerCatalogueEntry& racer) {
    return request(racer.id, [&] { return RacerDownload_StartPortraitFetch(racer, Path_Join(Assets_GetDir(), "racers/previews")); });
}

const IconEntry* RacerPreview_Get(const InstalledRacer& racer) {
    // The prefix keeps the portrait on disk apart from the catalogue's portrait of a racer with
    // the same id.
    const std::string key = "installed:" + racer.id;
    if (key == s_picture.key) return &s_picture.icon;
    if (key == s_picture.failed) return nullptr;
    const auto portrait = RacerPortrait_ReadFile(racer.pathOf(racer.portrait));
    return show(key, PortraitPlace, portrait ? texelsOf(*portrait) : std::vector<u16>());
}

TrackMapIcons TrackMap_Get(const std::string& pin) {
    static std::string current;
    static IconEntry icons[2];
    static IconPicture picture;
    if (current != pin) {
        // Set before reading, so that a package without a map isn't read again in each frame.
        current = pin;
        picture = {};
        const bool hasMap = InstalledPackage_ReadIconPicture(Assets_GetDir(), pin, picture) && Gpu_LoadExtraPicture(MapPlace, &picture.pixels[0][0]);
        // The cleared heights turn both pointers of the result into null.
        if (!hasMap) picture = {};
        icons[0] = ExtraPicture_Icon({MapPlace.x, MapPlace.y, i16(picture.width1), i16(picture.height1)});
        // The second part lies directly below the first: if that is 40 high, this one begins at y
        // = 256 + 40 = 296.
        icons[1] = ExtraPicture_Icon({MapPlace.x, i16(MapPlace.y + picture.height1), i16(picture.width2), i16(picture.height2)});
        std::strcpy(icons[0].name, "trackmap0");
        std::strcpy(icons[1].name, "trackmap1");
    }
    return {picture.height1 ? &icons[0] : nullptr, picture.height2 ? &icons[1] : nullptr};
}
