// Decisions of the game's publisher, such as names of the game, hosts of services, and the public key for signed updates. Until the real services are known,
// their host names end in ".invalid", which no name server knows.
#pragma once
#include <string_view>

namespace Publisher {

// ---- names of the game: in titles, in names of files, and in requests to servers
inline constexpr const char *GameName = "Zantro", *GameNameInCapitals = "ZANTRO", *GameFileName = "zantro";

// ---- releases of the program
inline constexpr std::string_view ReleaseServiceName = "the release service";  // for messages like "could not reach the release service"
inline constexpr std::string_view ReleaseApiHost = "api.releases.invalid";     // the program asks this host for the latest release
inline constexpr std::string_view ReleaseWebHost = "www.releases.invalid";     // downloads start at this host
inline constexpr std::string_view ReleaseAssetHosts[] = {"assets-1.releases.invalid",
                                                         "assets-2.releases.invalid"};  // downloads may be redirected to these hosts
inline constexpr std::string_view ReleaseOwner = GameFileName, ReleaseRepository = GameFileName;
inline constexpr std::string_view ReleaseAccept = "Accept: application/vnd.github+json, application/octet-stream";

// The public half of the key that signs updates: base64 of "Ed", eight bytes of key id and the Ed25519 key.
inline constexpr std::string_view TestUpdateKey = "RWR2ZWsgdGVzdBlrf1l1VcRrF07ElBNcWNUjN5LBuK/BPFBDPpzhXraK";  // the tests have the secret half
inline constexpr std::string_view UpdateKey = TestUpdateKey;
static_assert(UpdateKey != TestUpdateKey || ReleaseWebHost.ends_with(".invalid"), "anybody can sign with the test key: a real service needs a key of its own");

// ---- tracks and racers of the community
// The UUIDs of packages are made from this name. If the name changes, a track no longer has the UUID of its installed package.
inline constexpr std::string_view TrackServiceHost = "tracks.service.invalid";
inline constexpr std::string_view RawFileHost = "raw.files.invalid";                // serves the files of the three repositories below
inline constexpr std::string_view RegistryPath = "/zantro/track-registry/main/";    // registry.json and consent.json
inline constexpr std::string_view CataloguePath = "/zantro/track-catalogue/main/";  // index.json and tracks/
inline constexpr std::string_view RacerPath = "/zantro/racers/main/";               // index.json and racers/
inline constexpr std::string_view HomePage = "https://www.zantro.invalid";
inline constexpr std::string_view OptionsBuilderPage = "https://www.zantro.invalid/options";  // makes the file with a player's options for a new seed

// ---- the multiworld
inline constexpr std::string_view RoomHost = "rooms.invalid";  // an empty field for a server is filled with this host, so that players only type the port

// ---- what the player's friends see
inline constexpr std::string_view PresenceApplicationId = "";  // the game's id at Discord, 17 to 20 digits; the setting `discordApplicationId` replaces it
inline constexpr std::string_view PresenceImage = "logo", PresenceCaption = "Velocity Edge Karts",
                                  PresenceButton = "Get the game";  // label of a button on the player's Discord profile, which opens HomePage

// ---- releases of the game's multiworld generator. Some rooms that this program can't play show their release only by the checksum of their item names
struct WorldRelease {
    std::string_view namesChecksum, client;  // namesChecksum: 40 hexadecimal digits, empty if not known yet; client: program version for this release
};
inline constexpr WorldRelease WorldReleases[] = {{"", "ALPHA1/ALPHA2"}, {"", "ALPHA3"}, {"", "ALPHA4/ALPHA5"}};

}  // namespace Publisher
