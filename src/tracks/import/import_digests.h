// Digests of patches and discs, and the identifier that a track keeps when it's imported again.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <string>
#include <string_view>

// SHA-256 of the whole file, which is rewound before and after; `size` gets the file's length. path: for messages only. Throws "Cannot read NAME", or
// "Cancelled" in a job that has to stop.
std::string ImportSha256_HexOfFile(std::FILE* file, const std::string& path, u64* size = nullptr);

// The UUID for an imported track, always the same for the same values. text: the patch's digest; number: the track's number in the archive.
std::string NameUuid_Make(std::string_view text, i32 number);
