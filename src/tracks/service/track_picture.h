// Small pictures of the tracks in the catalogue, as the game's texels. What was fetched once comes from a file.
#pragma once
#include "core/types.h"
#include <span>
#include <string>
#include <vector>

struct DedavMediaFile;

inline constexpr int TrackPictureWidth = 112, TrackPictureHeight = 42;
using TrackPicture = std::vector<u16>;  // row by row; never 0, which the game takes for a hole

// In a job; both are empty after any failure.
TrackPicture TrackPicture_FetchFromService(i32 trackId, const DedavMediaFile& picture, const std::string& cacheFolder);
TrackPicture TrackPicture_LoadCached(const DedavMediaFile& picture, const std::string& cacheFolder);  // of the repository of tracks

TrackPicture TrackPicture_DecodeJpeg(std::span<const u8> file);
