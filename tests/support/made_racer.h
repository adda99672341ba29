// A custom racer made from the test disc.
#pragma once
#include "tracks/registry/racer_store.h"
#include <nlohmann/json.hpp>

struct MadeRacer {
    std::string folder = "rosa", id = "12345678-9abc-4def-8123-456789abcdef", name = "Rosa Rapid";
    RacerDownload files;

    explicit MadeRacer(int character = 3);
    nlohmann::json listed() const;  // entry in the published list of racers
};
