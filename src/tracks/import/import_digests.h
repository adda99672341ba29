// How the import names what it reads: digests of patches, and the identifier that a track keeps when it is imported again.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <string>
#include <string_view>

// Of the whole file, which is rewound before and after; the path is only named in messages. Throws "Cannot read NAME", or "Cancelled" in a job that was
// told to stop.
std::string ImportSha256_HexOfFile(std::FILE* file, const std::string& path, u64* size = nullptr);

std::string NameUuid_Make(std::string_view text, i32 number);  // the same text for the same track of the same patch, for ever
