// The test disc and its variants, made when they are first asked for and kept beside the built programs until the generator changes.
#pragma once
#include <filesystem>
#include <string_view>

// "good"; "pal", "japan" and "cooked", which the game refuses; "cut", "sector", "folder", "archive" and "level", which are damaged.
std::filesystem::path TestDisc_Image(std::string_view variant = "good");
