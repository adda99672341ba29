// Downloads files from the release service and from nowhere else.
#pragma once
#include "core/types.h"
#include <functional>
#include <string>
#include <string_view>
#include <vector>

std::string Updater_LatestReleaseUrl(u64 count);  // `count` makes the address new, so that no cache answers with an old release
std::string Updater_AssetUrl(std::string_view tag, std::string_view name);
bool Updater_CheckAddress(std::string_view address, bool isRedirect, std::string& host, std::string& path);

using DownloadProgress = std::function<void(u32 generation, std::size_t received, i64 total)>;
bool Updater_FetchRelease(std::string address, std::size_t limit, u32 generation, const DownloadProgress& progress, std::vector<u8>& body, std::string& error);
