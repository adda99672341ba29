// All downloads for tracks and racers go through here: from two hosts only, with a limit for the size, and with patience for a busy service. Failures throw a
// Refusal with one sentence for the player. These calls wait, so they belong in a job (core/job.h), and end when that has to stop.
#pragma once
#include "tracks/registry/consent.h"
#include <string_view>
#include <vector>

// consent: null if none is needed. Otherwise the permission is checked again before each request.
std::vector<u8> TrackService_HttpGet(std::string_view host, const std::string& path, std::size_t limit, const ConsentQuery* consent = nullptr);
std::vector<u8> TrackService_GetFromService(const std::string& path, std::size_t limit, const ConsentQuery* consent = nullptr);

u64 TrackService_GetReceivedBytes();              // by all requests since the program began; shows the progress of a download
int TrackService_GetBusyWait(std::string& text);  // seconds until requests may go to the track service again, with a line for the player; 0: none waits

bool TrackService_PathFromServiceUrl(std::string_view address, std::string& path);  // false for an address elsewhere
