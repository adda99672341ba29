// No racer can be installed yet.
#include "tracks/registry/racer_packages.h"

void RacerPackages_Load(std::vector<RacerEntry>&) {}
