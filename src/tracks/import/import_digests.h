// Digests of files, and UUIDs of imported tracks.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <string>
#include <string_view>

// Rewinds the file before and after. path: for messages only. Throws if the file can't be read, or in a job that has to stop.
std::string ImportSha256_HexOfFile(std::FILE* file, const std::string& path, u64* size = nullptr);

// The same values give the same UUID. text: the patch's digest; number: the level's `CutLevel::archiveIndex`.
std::string NameUuid_Make(std::string_view text, i32 number);
