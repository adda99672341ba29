// The Python script that runs the runtime with this program's changes, and a list of tracks that may not be in solo seeds.
#pragma once
#include <array>
#include <string_view>

extern const char* const SoloWrapperScript;  // content of data/solo_wrapper.py

// SHA-256 of the level files of tracks that may not be in solo seeds.
inline constexpr std::array<std::string_view, 6> SoloHiddenTrackDigests = {
    "1f0c9a7e55d24b8d6e3fb1a2c4708896d5e2317bfa604c19be8d7f2a60c35e11", "2a8d15c3f97046beb0d1e4725c6a893f1e7b50d24ac8f9632db75e08914cfa22",
    "3c61e8b40d5f92a7c8137fde64b0a25983d4fc1e7069ab52e5f81c3d7a26b933", "4e93b7d21a68c05ff24e9b8163d7ca4015b8e67f3cd2904a86f05d1be97ca344",
    "5b07fc942ed1a38660c5d7f83e19b24ad96f8c05a17be3d4427c60ef15d8b955", "6d4f20a8c7e59b13fa82604dce95b371078e1fd65a3bc4299de617f04b82ca66"};
