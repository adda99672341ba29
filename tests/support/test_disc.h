// A made-up disc of the game for tests, and its variants. They are made when a test first asks for them, and kept next to the built programs until the
// generator changes.
#pragma once
#include <filesystem>
#include <string_view>

// Variants: "good" has the tracks for measurements; "played" is like a player's disc; "elsewhere" is like "good", but with many parts in other places or
// forms; "pal", "japan" and "cooked" must be refused; "cut", "sector", "folder", "archive", "level", "ground" and "menu" are damaged.
std::filesystem::path TestDisc_Image(std::string_view variant = "good");
