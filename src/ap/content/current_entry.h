// The entry of the seed's content that is being raced.
#pragma once

struct ContentEntry;

const ContentEntry* ApEntry_CurrentRaceEntry();  // null outside such a race
