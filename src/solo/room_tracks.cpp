// Finds out whether a room on this computer uses a track.
#include "core/files.h"
#include "solo/runtime_files.h"
#include "tracks/asks.h"
#include "tracks/registry/track_registry.h"

// Searches the raw text without parsing it. The quotes or slashes around the key keep "oval" from
// matching "oval-two", and the uuid has to occur as well.
static bool mentions(const std::string& text, const std::string& uuid, const std::string& trackKey) {
    const auto has = [&text](const std::string& part) { return text.find(part) != text.npos; };
    return has(uuid) && (has("\"" + trackKey + "\"") || has("package/" + trackKey + "/"));
}

// Only a missing room.json means no straight away. A file that isn't regular, or can't be read
// within 16 MiB, counts as using the track, since nothing rules it out.
static bool usesTrack(const std::string& room, const std::string& uuid, const std::string& trackKey) {
    constexpr std::size_t MostBytes = 16 << 20;
    const std::string path = Path_Join(room, "room.json");
    if (Plat_Stat(path).kind == PlatKind::Missing) return false;
    const auto text = File_IsRegular(path) ? File_ReadWhole(path, MostBytes) : std::nullopt;
    if (!text) return true;
    const std::string content(text->begin(), text->end());
    return mentions(content, uuid, trackKey) || mentions(content, uuid, TrackRegistry_CanonicalKey(trackKey));  // the room may use the track's new key
}

// Doubt is answered with yes: a missing folder means that there are no rooms, but one that can't
// be listed may hold a room with the track. Entries of unknown kind are looked into too.
bool SoloRoom_UsesTrack(const std::string& uuid, const std::string& trackKey) {
    const std::string folder = Solo_SoloPath("rooms");
    if (Plat_Stat(folder).kind == PlatKind::Missing) return false;
    std::vector<PlatEntry> rooms;
    if (!Plat_ListDir(folder, rooms)) return true;
    for (const PlatEntry& room : rooms) {
        const bool mayBeRoom = room.kind == PlatKind::Folder || room.kind == PlatKind::Unknown;
        if (mayBeRoom && usesTrack(Path_Join(folder, room.name), uuid, trackKey)) return true;
    }
    return false;
}
