// Downloads for tracks and racers. For jobs; a failure throws a Refusal with a sentence for the player.
#pragma once
#include "tracks/registry/consent.h"
#include <string_view>
#include <vector>

// consent: null if the file needs no permission of the track's author
std::vector<u8> TrackService_HttpGet(std::string_view host, const std::string& path, std::size_t limit, const ConsentQuery* consent = nullptr);
std::vector<u8> TrackService_GetFromService(const std::string& path, std::size_t limit, const ConsentQuery* consent = nullptr);

u64 TrackService_GetReceivedBytes();              // bytes since the program's start
int TrackService_GetBusyWait(std::string& text);  // seconds until a busy track service is asked again; 0: no request waits. text: for the player

// False: no address of the track service, and `path` is unchanged.
bool TrackService_PathFromServiceUrl(std::string_view address, std::string& path);
