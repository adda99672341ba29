// Damages a test disc in one of several ways.
#pragma once
#include "disc_image.h"

enum class Damage {
    None,
    Cut,      // the image ends within the archive
    Sector,   // a sector of the archive lacks its sync pattern
    Folder,   // the root folder gives its first file a size far beyond the disc's
    Archive,  // the archive's directory places level files outside the archive
    Level,    // a pointer in each track and arena leads outside the file
    Ground,   // the pointer to the first track's ground leads to other data
    Menu      // the pointer to the ground of the main menu's level leads to other data
};
constexpr const char* DamageNames[] = {"none", "cut", "sector", "folder", "archive", "level", "ground", "menu"};

void Damage_Archive(Blob& archive, Damage damage);
void Damage_Image(Blob& image, const std::vector<DiscFile>& files, Damage damage);  // applies `Cut`, `Sector` or `Folder`; `image` must have raw sectors
