// Writes a file without waiting for the disk.
#pragma once
#include <string>

// Replaces the file as a whole. The new one is safe if the program is killed; call `Plat_SyncDisk` later to make it safe from a power cut. False: nothing is
// written, for example since the path is a link.
bool Plat_WriteUnflushed(const std::string& path, const void* data, std::size_t size);
