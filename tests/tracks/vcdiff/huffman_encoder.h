// Compresses a section of a patch with static Huffman codes.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"

void HuffmanEncoder_Append(ByteString& out, const ByteString& bytes, std::mt19937& random);

class BitWriter {  // fills a byte from its lowest bit on
public:
    explicit BitWriter(ByteString& out) : m_out(out) {}
    void put(u32 value, unsigned bits) {  // writes the value's highest bit first
        while (bits-- > 0) {
            if (m_used == 0) m_out.push_back(0);
            m_out.back() = static_cast<u8>(m_out.back() | (value >> bits & 1) << m_used);
            m_used = (m_used + 1) % 8;
        }
    }

private:
    ByteString& m_out;
    unsigned m_used = 0;
};
