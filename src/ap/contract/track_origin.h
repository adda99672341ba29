// What a track record of the plan stands for: locations, title, super turbo pads.
#pragma once
#include "ap/contract/location_catalogue.h"
#include <nlohmann/json_fwd.hpp>

using Json = nlohmann::json;

TrackLocations Track_Locations(const Json& track);      // refuses a record whose numbers lie outside the catalogue
const std::string& Track_RoomTitle(const Json& track);  // its title in the room, else its own
