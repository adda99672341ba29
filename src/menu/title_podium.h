// Loads the model for the third figure of the title.
#pragma once
struct ModelRecord;

ModelRecord* TitlePodium_Load();  // null: the disc has no usable model
