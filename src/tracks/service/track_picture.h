// Small pictures of the tracks in the catalogue, in the game's texture format. Fetched pictures are kept in files.
#pragma once
#include "core/types.h"
#include <span>
#include <string>
#include <vector>

struct DedavMediaFile;

inline constexpr int TrackPictureWidth = 112, TrackPictureHeight = 42;
using TrackPicture = std::vector<u16>;  // texels, row by row; a texel is never 0, because the game treats 0 as transparent

// Only for jobs. These two functions return an empty picture after any failure.
TrackPicture TrackPicture_FetchFromService(i32 trackId, const DedavMediaFile& picture, const std::string& cacheFolder);
// for tracks of the repository; downloads the picture if it isn't saved yet
TrackPicture TrackPicture_LoadCached(const DedavMediaFile& picture, const std::string& cacheFolder);

TrackPicture TrackPicture_DecodeJpeg(std::span<const u8> file);
