// Compresses a section with the static Huffman coder: the tests' own encoder, with a random number of groups and sector size.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"

void HuffmanEncoder_Append(ByteString& out, const ByteString& bytes, std::mt19937& random);

class BitWriter {  // the first bit is the lowest of the first byte
public:
    explicit BitWriter(ByteString& out) : m_out(out) {}
    void put(u32 value, unsigned bits) {  // highest bit first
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
