// Compresses sound into blocks of 28 four-bit values.
#pragma once
#include "payload.h"
#include <array>
#include <functional>

inline constexpr int BlockValues = 28;
using Wave = std::function<double(int)>;  // returns a value of the sound by its index; values outside -1 to 1 are clipped

class BlockEncoder {
public:
    explicit BlockEncoder(int predictions) : m_predictions(predictions) {}
    struct Block {
        u8 header;  // bits 0-3: scale; from bit 4: index of the way to predict values
        std::array<u8, BlockValues> values;
    };
    // `first`: index of the block's first value in `wave`; `alone`: the block can be decoded without earlier values
    Block encode(const Wave& wave, int first, bool alone = false);

private:
    struct Trial {
        Block block;
        double before[2], error;
    };
    Trial attempt(const double (&wanted)[BlockValues], int prediction) const;
    int m_predictions;
    double m_before[2] = {};
};

Blob Adpcm_Sample(int blocks, bool loops, const Wave& wave);  // in the format of the console's sound memory
