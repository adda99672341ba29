// Sound in blocks of 28 values of four bits, each block with the scale and the prediction that suit it best.
#pragma once
#include "payload.h"
#include <array>
#include <functional>

inline constexpr int BlockValues = 28;
using Wave = std::function<double(int)>;  // returns the value with this number, -1 to 1

class BlockEncoder {
public:
    explicit BlockEncoder(int predictions) : m_predictions(predictions) {}
    struct Block {
        u8 header;  // scale, and the number of the prediction from bit 4
        std::array<u8, BlockValues> values;
    };
    Block encode(const Wave& wave, int first, bool alone = false);  // alone: the block must not depend on the values before it

private:
    struct Trial {
        Block block;
        double before[2], error;
    };
    Trial attempt(const double (&wanted)[BlockValues], int prediction) const;
    int m_predictions;
    double m_before[2] = {};
};

Blob Adpcm_Sample(int blocks, bool loops, const Wave& wave);  // in the format of the sound memory
