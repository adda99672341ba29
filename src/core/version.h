// What this build calls itself, and version numbers in general.
#pragma once
#include <array>
#include <string>
#include <string_view>

inline constexpr const char *NativeVersion = "0.1.0-beta.7.1", *BuildId = "3707ad514669", *ReleaseVersion = "v1.21.2";
inline constexpr std::string_view SeedPairVersion = "0.3.0";  // of the world that makes the seeds for this program
inline constexpr const char* LibraryVersions = "apclient 0.6.4, wslink 1.03.00, websocketpp 0.8.2, asio 1.30.2, json 3.11.3";
std::string Version_Title();  // the game's name and release, as windows show them

using VersionParts = std::array<int, 4>;
bool Version_Parse(std::string_view text, VersionParts& parts);  // "1.2.3" or "1.2.3.4", with or without a "v" before it
