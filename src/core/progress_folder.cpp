/*
 * Chooses the folder for progress by an environment variable, read only once.
 */
#include "core/progress_folder.h"

#include "core/files.h"

#include <cstdlib>

std::string Progress_Folder(const std::string& name) {
    static const bool isTestDisc = std::getenv("VEK_TEST_DISC");
    return isTestDisc ? Path_Join(TestDiscFolder, name) : name;
}
