// Decisions of the game's publisher, such as names and hosts. Hosts that end in ".invalid" are placeholders.
#pragma once
#include <string_view>

namespace Publisher {

inline constexpr const char *GameName = "Zantro", *GameNameInCapitals = "ZANTRO", *GameFileName = "zantro";

inline constexpr std::string_view ReleaseServiceName = "the release service";  // for messages like "could not reach the release service"
inline constexpr std::string_view ReleaseApiHost = "api.releases.invalid";     // the program asks this host for the latest release
inline constexpr std::string_view ReleaseWebHost = "www.releases.invalid";     // downloads of releases start at this host
inline constexpr std::string_view ReleaseAssetHosts[] = {"assets-1.releases.invalid",
                                                         "assets-2.releases.invalid"};  // downloads of releases may be redirected to these hosts
inline constexpr std::string_view ReleaseOwner = GameFileName, ReleaseRepository = GameFileName;
inline constexpr std::string_view ReleaseAccept = "Accept: application/vnd.github+json, application/octet-stream";

// Public half of the key that signs updates: base64 of "Ed", eight bytes of key id and the Ed25519 key.
inline constexpr std::string_view TestUpdateKey = "RWR2ZWsgdGVzdBlrf1l1VcRrF07ElBNcWNUjN5LBuK/BPFBDPpzhXraK";  // the tests have the secret half
inline constexpr std::string_view UpdateKey = TestUpdateKey;
static_assert(UpdateKey != TestUpdateKey || ReleaseWebHost.ends_with(".invalid"), "anybody can sign with the test key: a real service needs a key of its own");

// Packages of tracks from this service have UUIDs made from this name, so a new name would separate these tracks from their installed packages.
inline constexpr std::string_view TrackServiceHost = "tracks.service.invalid";
inline constexpr std::string_view RawFileHost = "raw.files.invalid";                // serves the files of the three repositories below
inline constexpr std::string_view RegistryPath = "/zantro/track-registry/main/";    // registry.json and consent.json
inline constexpr std::string_view CataloguePath = "/zantro/track-catalogue/main/";  // index.json and tracks/
inline constexpr std::string_view RacerPath = "/zantro/racers/main/";               // index.json and racers/
inline constexpr std::string_view HomePage = "https://www.zantro.invalid";
inline constexpr std::string_view OptionsBuilderPage = "https://www.zantro.invalid/options";  // makes the file with a player's options for a new seed

inline constexpr std::string_view RoomHost = "rooms.invalid";  // is filled into an empty server field, so that players only type the port

inline constexpr std::string_view PresenceApplicationId = "";  // the game's id at Discord, 17 to 20 digits; the setting `discordApplicationId` replaces it
inline constexpr std::string_view PresenceImage = "logo", PresenceCaption = "Velocity Edge Karts",
                                  PresenceButton = "Get the game";  // label of a button on the player's Discord profile, which opens HomePage

// Releases of the game's multiworld generator. Some rooms show their release only by the checksum of their item and location names.
struct WorldRelease {
    std::string_view namesChecksum, client;  // namesChecksum: 40 hexadecimal digits, empty if not known yet; client: program version for this release
};
inline constexpr WorldRelease WorldReleases[] = {{"", "ALPHA1/ALPHA2"}, {"", "ALPHA3"}, {"", "ALPHA4/ALPHA5"}};

}  // namespace Publisher
