// Small pictures of the tracks in the catalogue.
#pragma once
#include "core/types.h"
#include <span>
#include <string>
#include <vector>

struct DedavMediaFile;

inline constexpr int TrackPictureWidth = 112, TrackPictureHeight = 42;
using TrackPicture = std::vector<u16>;  // texels, row by row; the game treats 0 as transparent

// Call only in a job. Empty after a failure.
TrackPicture TrackPicture_FetchFromService(i32 trackId, const DedavMediaFile& picture, const std::string& cacheFolder);
// for pictures in the track repository; call only in a job, since a picture that isn't saved yet is downloaded
TrackPicture TrackPicture_LoadCached(const DedavMediaFile& picture, const std::string& cacheFolder);

TrackPicture TrackPicture_DecodeJpeg(std::span<const u8> file);
