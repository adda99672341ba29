#include "app/support_bundle.h"

#include "core/files.h"

extern const char *const SupportBundleScript, *const SetupText;  // contents of data/support-bundle.sh and data/SETUP.md

static bool keep(const char* name, std::string_view text) {  // true: the file was missing or different, and was written. A link counts as different
    std::string old;
    const bool isThere = Plat_ReadPlain(name, text.size(), old) && old == text;
    return !isThere && File_WriteTextWhole(name, text) == FileError::None;
}

void SupportBundle_Keep() {
    keep("SETUP.md", SetupText);
    if (constexpr const char* Script = "support-bundle.sh"; keep(Script, SupportBundleScript)) Plat_AddMode(Script, 0111);
}
