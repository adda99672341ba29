// Makes the sound archive, and the streams of music, voices and the film's sound.
#pragma once
#include "payload.h"

Blob Sound_Archive();

inline constexpr i16 StreamSectors = 75;  // four seconds
inline constexpr i16 VoiceSectors = 27;   // 1.4 seconds
Blob Stream_Manifest();
inline constexpr int FilmSectors = 225;  // twelve seconds
enum class StreamKind { Music, Voice, Film };
Blob Stream_File(StreamKind kind);  // sectors of `StreamSectorBytes` bytes
inline constexpr std::size_t StreamSectorBytes = 2336;
