// Finds a track's locations and title from its record in a seed's plan.
#pragma once
#include "ap/contract/location_catalogue.h"
#include <nlohmann/json_fwd.hpp>

using Json = nlohmann::json;

TrackLocations Track_Locations(const Json& track);      // throws a Refusal if the record's level, block or slot number is out of range
const std::string& Track_RoomTitle(const Json& track);  // title in the names of checks: the record's "room_title", else its usual title
