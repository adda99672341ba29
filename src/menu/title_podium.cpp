/*
 * Loads the model of the podium figure and remembers a failure, so that it is tried and logged
 * once per run.
 */
#include "menu/title_podium.h"

#include "core/ids/archive.h"
#include "core/log.h"
#include "game/draw/figures.h"

ModelRecord* TitlePodium_Load() {
    static bool isMissing = false;
    if (isMissing) return nullptr;
    ModelRecord* const model = Figure_Load(ids::Archive::TitlePicture1);
    isMissing = !model;
    if (!model) ApLog_Print("[AP] Title Lope: podium files unreadable, keeping Dax\n");
    return model;
}
