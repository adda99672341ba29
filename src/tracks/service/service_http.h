// Downloads for tracks and racers, from two allowed hosts. Each file has a largest size, and a busy service is asked again later. Failures throw a Refusal with
// a sentence for the player. A download waits for the answer, so call these functions in a job (core/job.h). The download ends when the job has to stop.
#pragma once
#include "tracks/registry/consent.h"
#include <string_view>
#include <vector>

// consent: null if the file needs no permission of the track's author. Otherwise the permission is checked again before each request.
std::vector<u8> TrackService_HttpGet(std::string_view host, const std::string& path, std::size_t limit, const ConsentQuery* consent = nullptr);
std::vector<u8> TrackService_GetFromService(const std::string& path, std::size_t limit, const ConsentQuery* consent = nullptr);

u64 TrackService_GetReceivedBytes();              // bytes that all requests have received since the program's start
int TrackService_GetBusyWait(std::string& text);  // seconds until a busy track service is asked again; 0: no request waits. text: for the player

// sets `path` to the part of the address behind the host. False: this is no address of the track service, and `path` is unchanged
bool TrackService_PathFromServiceUrl(std::string_view address, std::string& path);
