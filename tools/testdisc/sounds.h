// The sound archive, and the streamed music and voices.
#pragma once
#include "payload.h"

Blob Sound_Archive();

inline constexpr int StreamSectors = 75;  // each stream file is a second of silence
Blob Stream_Manifest();
Blob Stream_File();  // sectors of StreamSectorBytes
inline constexpr std::size_t StreamSectorBytes = 2336;
