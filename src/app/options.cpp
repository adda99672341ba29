#include "app/options.h"

#include "core/log.h"

#include <cstdio>
#include <string>
#include <string_view>

extern const char* const OptionsText;  // content of data/options.txt

// Returns what follows the option in `OptionsText`. This begins with a space, or with a word such as FILE if the option needs a value. Empty: there is no such
// option.
static std::string_view restOfLine(std::string_view option) {
    const std::string text = '\n' + std::string(OptionsText), start = "\n  " + std::string(option) + ' ';
    const std::size_t at = text.find(start);
    return at == text.npos ? std::string_view() : std::string_view(OptionsText).substr(at + start.size() - 1);
}

std::optional<int> Options_Check(int argc, const char* const* argv) {
    for (int i = 1; i < argc; ++i) {
        const std::string_view argument = argv[i], rest = restOfLine(argument);
        if (argument == "--help") {
            std::printf("Options:\n%s", OptionsText);
            return 0;
        }
        if (rest.empty() && argument.starts_with('-')) NativeLog_PrintError("[VEK Native] There is no option %s. It is ignored; --help lists all\n", argv[i]);
        if (rest.empty() || rest.starts_with(' ')) continue;
        const bool isPath = rest.starts_with("FILE ") || rest.starts_with("FOLDER ");
        if (++i == argc || !isPath || restOfLine(argv[i]).empty()) continue;  // a missing path is reported by the code that reads the option
        NativeLog_PrintError("[VEK Native] %s needs a path, and %s is an option\n", argv[i - 1], argv[i]);
        return 1;
    }
    return {};
}
