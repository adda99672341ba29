// Everything that the tracks' rooms fetch comes through here: from two hosts only, with a limit for its size, with patience for a busy service, and with
// one sentence for the player when it fails. These calls wait; they belong into a job (core/job.h), and end when it is told to stop.
#pragma once
#include "tracks/registry/consent.h"
#include <string_view>
#include <vector>

// A consent that is given is asked for anew before each request.
bool TrackService_HttpGet(std::string_view host, const std::string& path, std::size_t limit, std::vector<u8>& body, std::string& error,
                          const ConsentQuery* consent = nullptr);
bool TrackService_GetFromService(const std::string& path, std::size_t limit, std::vector<u8>& body, std::string& error, const ConsentQuery* consent = nullptr);

u64 TrackService_GetReceivedBytes();              // of all requests since the program began: tells how far a download is
int TrackService_GetBusyWait(std::string& text);  // seconds that requests still wait for the track service, with a line for the player; 0 none waits

bool TrackService_PathFromServiceUrl(std::string_view address, std::string& path);  // false for an address elsewhere
