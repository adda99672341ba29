#include "app/support_bundle.h"

#include "core/files.h"

#include <algorithm>
#include <filesystem>

extern const char* const SupportBundleScript;  // data/support-bundle.sh

void SupportBundle_KeepScript() {
    constexpr const char* Name = "support-bundle.sh";
    const Bytes script = Bytes_Of(SupportBundleScript);
    const auto old = File_ReadWhole(Name, script.size());
    if (old && std::ranges::equal(*old, script)) return;
    std::error_code ignored;
    if (File_WriteWhole(Name, script) == FileError::None)
        std::filesystem::permissions(Name, std::filesystem::perms::owner_exec | std::filesystem::perms::group_exec | std::filesystem::perms::others_exec,
                                     std::filesystem::perm_options::add, ignored);
}
