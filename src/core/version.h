// Version numbers of this program, and a function that reads version numbers.
#pragma once
#include <array>
#include <string>
#include <string_view>

inline constexpr const char *NativeVersion = "0.1.0-beta.7.1", *BuildId = "3707ad514669", *ReleaseVersion = "v1.21.2";
inline constexpr std::string_view SeedPairVersion = "0.3.0";  // newest version of the seed generator that this program knows
std::string Version_Title();                                  // the game's name and ReleaseVersion
std::string Build_Mark();                                     // 16 hexadecimal digits that tell apart two builds of the same version

using VersionParts = std::array<int, 4>;
bool Version_Parse(std::string_view text, VersionParts& parts);  // accepts "1.2.3" and "1.2.3.4", also with a "v" in front
