// A made-up disc of the game for tests, and its variants.
#pragma once
#include <filesystem>
#include <string_view>

// "good" has tracks for measurements, "played" has the tracks that people play, "elsewhere" has parts in other places. "pal", "japan" and "cooked" can't be
// played; the rest is damaged.
std::filesystem::path TestDisc_Image(std::string_view variant = "good");
