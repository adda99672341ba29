// Everything that the tracks' rooms fetch comes through here: from two hosts only, with a limit for its size, with patience for a busy service. What fails
// throws a Refusal with one sentence for the player. These calls wait; they belong into a job (core/job.h), and end when it is told to stop.
#pragma once
#include "tracks/registry/consent.h"
#include <string_view>
#include <vector>

// A consent that is given is asked for anew before each request.
std::vector<u8> TrackService_HttpGet(std::string_view host, const std::string& path, std::size_t limit, const ConsentQuery* consent = nullptr);
std::vector<u8> TrackService_GetFromService(const std::string& path, std::size_t limit, const ConsentQuery* consent = nullptr);

u64 TrackService_GetReceivedBytes();              // of all requests since the program began: tells how far a download is
int TrackService_GetBusyWait(std::string& text);  // seconds that requests still wait for the track service, with a line for the player; 0 none waits

bool TrackService_PathFromServiceUrl(std::string_view address, std::string& path);  // false for an address elsewhere
