// Loads the model for the third figure of the title.
#pragma once
struct ModelRecord;

ModelRecord* TitlePodium_Load();  // null: the model or its picture can't be loaded
