// One step of a write to the room's data storage. The record has its own header, so that ap_client.h doesn't need the whole JSON library.
#pragma once
#include "ap/session/ap_client.h"
#include <nlohmann/json.hpp>

struct APClient::DataStorageOperation {
    std::string operation;  // "replace", "default", "add", "or", "max", "update" and others
    json value;
};
