// The names of this build, and version numbers in general.
#pragma once
#include <array>
#include <string>
#include <string_view>

inline constexpr const char *NativeVersion = "0.1.0-beta.7.1", *BuildId = "3707ad514669", *ReleaseVersion = "v1.21.2";
inline constexpr std::string_view SeedPairVersion = "0.3.0";  // version of the world that makes the seeds for this program
std::string Version_Title();                                  // the game's name and release, as windows show them
std::string Build_Mark();  // 16 hexadecimal digits, different for every build; a recorded run plays only in the build that recorded it

using VersionParts = std::array<int, 4>;
bool Version_Parse(std::string_view text, VersionParts& parts);  // "1.2.3" or "1.2.3.4", with or without a "v" before it
