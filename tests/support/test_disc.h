// The test disc and its variants, made when they are first asked for and kept beside the built programs until the generator changes.
#pragma once
#include <filesystem>
#include <string_view>

// "good"; "pal", "japan" and "cooked", which the game refuses; "cut", "sector", "folder", "archive" and "level", which are damaged; "elsewhere", which
// keeps to what is known of the game's disc and differs in all the rest.
std::filesystem::path TestDisc_Image(std::string_view variant = "good");
