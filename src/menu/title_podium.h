// The title's third figure: the disc has one of its own, with pictures that lie where the other levels have theirs.
#pragma once
struct ModelRecord;

ModelRecord* TitlePodium_Load();  // into the level's memory; null when this disc has none
