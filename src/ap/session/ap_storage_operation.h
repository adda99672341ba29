// One step of a data-storage write. Apart from the client, since only writers need the whole JSON library.
#pragma once
#include "ap/session/ap_client.h"
#include <nlohmann/json.hpp>

struct APClient::DataStorageOperation {
    std::string operation;  // "replace", "default", "add", "or", "max", "update", ...
    json value;
};
