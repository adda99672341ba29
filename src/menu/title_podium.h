// The title's third figure. The disc has a model for it, with pictures that lie where other levels have theirs.
#pragma once
struct ModelRecord;

ModelRecord* TitlePodium_Load();  // loads the model into the level's memory; null if the disc has none that can be used
