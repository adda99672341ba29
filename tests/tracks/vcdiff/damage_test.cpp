#include "tests/tracks/vcdiff/fuzz_input.h"
#include <gtest/gtest.h>

// A short run for the sanitizers. For long runs see tests/fuzz.
TEST(Vcdiff, SurvivesDamagedPatches) {
    std::mt19937 random(22);
    for (int number = 0; number < 500; number++) {
        ByteString input = FuzzInput_Good(random);
        for (unsigned changes = 1 + random() % 4; changes > 0; changes--) {
            u8& byte = input[random() % input.size()];
            byte = random() % 2 ? static_cast<u8>(random()) : static_cast<u8>(byte ^ 1u << random() % 8);
        }
        if (random() % 4 == 0) input.resize(1 + random() % input.size());
        FuzzInput_Run(input);
    }
}
