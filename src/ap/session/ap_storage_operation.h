// One step of a write to the room's data storage. Its own header keeps the whole JSON library out of ap_client.h.
#pragma once
#include "ap/session/ap_client.h"
#include <nlohmann/json.hpp>

struct APClient::DataStorageOperation {
    std::string operation;  // for example "replace", "or" or "max"
    json value;
};
