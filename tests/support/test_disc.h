// The test disc and its variants, made when they are first asked for and kept beside the built programs until the generator changes.
#pragma once
#include <filesystem>
#include <string_view>

// "good" with the tracks on which tests measure; "played", as players have it; "pal", "japan" and "cooked", which the game refuses; "cut", "sector", "folder", "archive" and "level", which are damaged.
std::filesystem::path TestDisc_Image(std::string_view variant = "good");
