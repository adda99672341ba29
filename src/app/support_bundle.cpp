#include "app/support_bundle.h"

#include "core/files.h"

#include <algorithm>

extern const char *const SupportBundleScript, *const SetupText;  // contents of data/support-bundle.sh and data/SETUP.md

static bool keep(const char* name, const char* text) {  // true: the file was missing or different, and was written
    const Bytes data = Bytes_Of(text);
    const auto old = File_ReadWhole(name, data.size());
    return !(old && std::ranges::equal(*old, data)) && File_WriteWhole(name, data) == FileError::None;
}

void SupportBundle_Keep() {
    keep("SETUP.md", SetupText);
    if (constexpr const char* Script = "support-bundle.sh"; keep(Script, SupportBundleScript)) Plat_AddMode(Script, 0111);
}
