/*
 * Compresses a byte string with one to eight static Huffman codes and writes everything that a
 * decoder needs to rebuild them. The bytes are split into sectors, each sector is assigned a
 * group, and each group gets its own length-limited canonical code. The output holds the number of
 * groups, the sector size, the code lengths, the group of each sector and then the coded bytes;
 * the sector size and the assignments are left out if there is only one group. Code lengths and
 * assignments pass through the same move-to-front and run-length step and are then Huffman-coded
 * themselves.
 */
#include "tests/tracks/vcdiff/huffman_encoder.h"
#include <algorithm>
#include <queue>

namespace {

struct Code {
    std::vector<u8> lengths;
    std::vector<u32> codes;
};

unsigned deepest(const std::vector<u8>& lengths) { return *std::max_element(lengths.begin(), lengths.end()); }

// Length of each symbol's Huffman code; 0: no code. The two lightest trees are joined until one is left, and each time their symbols move one level down.
std::vector<u8> treeLengths(const std::vector<u64>& weights) {
    using Tree = std::pair<u64, std::vector<std::size_t>>;
    // The smallest weight is on top. Equal weights are ordered by their symbol lists, so the same
    // counts always give the same lengths. Weights 5, 0, 1, 1 give the lengths 1, 0, 2, 2.
    std::priority_queue<Tree, std::vector<Tree>, std::greater<>> trees;
    for (std::size_t symbol = 0; symbol < weights.size(); symbol++) {
        if (weights[symbol]) trees.push({weights[symbol], {symbol}});
    }
    std::vector<u8> lengths(weights.size());
    // A lone symbol is never joined with another, and would keep the length 0, which means that it
    // has no code.
    if (trees.size() == 1) lengths[trees.top().second[0]] = 1;
    while (trees.size() > 1) {
        Tree joined = trees.top();
        trees.pop();
        joined.first += trees.top().first;
        joined.second.insert(joined.second.end(), trees.top().second.begin(), trees.top().second.end());
        trees.pop();
        for (const std::size_t symbol : joined.second) lengths[symbol]++;
        trees.push(joined);
    }
    return lengths;
}

Code makeCode(std::vector<u64> weights, unsigned longest) {
    Code code = {treeLengths(weights), std::vector<u32>(weights.size())};
    while (deepest(code.lengths) > longest) {
        // Halving flattens the tree, and the added 1 keeps a symbol that occurs from losing its
        // code. Repeated, this brings each nonzero weight down to 1 or 2, where the tree is almost
        // balanced, so the loop ends for the limits used here.
        for (u64& weight : weights) weight = weight ? weight / 2 + 1 : 0;
        code.lengths = treeLengths(weights);
    }
    u32 next = 0;  // canonical codes: shorter codes first, codes of equal length in the order of their symbols
    // Lengths 1, 0, 2, 2 give symbol 0 the code 0; the shift then turns next from 1 into 2, so
    // symbols 2 and 3 get the binary codes 10 and 11.
    for (unsigned length = 1; length <= longest; length++, next <<= 1) {
        for (std::size_t symbol = 0; symbol < weights.size(); symbol++) {
            if (code.lengths[symbol] == length) code.codes[symbol] = next++;
        }
    }
    return code;
}

// A run of 5 becomes the symbols 0 and 1, for the digits 1 and 2: 1 + 2 * 2 = 5. A run of 0 writes
// nothing.
void putRun(std::vector<u8>& symbols, u64 run) {
    // writes the length with the digits 1 (symbol 0) and 2 (symbol 1) in base 2, lowest digit first
    for (; run > 0; run = (run - 1) / 2) symbols.push_back(run % 2 ? 0 : 1);
}

// Each value has to be in the list. A value at the front only extends the run; another one is
// written as its place plus 1, since symbols 0 and 1 are taken by the digits of runs. The alphabet
// is therefore one larger than the list.
std::vector<u8> moveToFront(const std::vector<u8>& values, std::vector<u8> list) {
    std::vector<u8> symbols;
    u64 run = 0;
    for (const u8 value : values) {
        const auto place = std::find(list.begin(), list.end(), value);
        if (place == list.begin()) {
            run++;
            continue;
        }
        putRun(symbols, run);
        run = 0;
        symbols.push_back(static_cast<u8>(place - list.begin() + 1));
        list.erase(place);
        list.insert(list.begin(), value);
    }
    putRun(symbols, run);
    return symbols;
}

std::vector<u64> countSymbols(const std::vector<u8>& symbols, std::size_t alphabet) {
    std::vector<u64> counts(alphabet);
    for (const u8 symbol : symbols) counts[symbol]++;
    return counts;
}

void putSymbols(BitWriter& bits, const Code& code, const std::vector<u8>& symbols) {
    for (const u8 symbol : symbols) bits.put(code.codes[symbol], code.lengths[symbol]);
}

std::vector<u8> chooseGroups(std::size_t sectors, std::size_t groups, std::mt19937& random) {
    std::vector<u8> chosen(sectors);
    for (std::size_t sector = 0; sector < sectors; sector++) {
        // Three out of four sectors keep the group before them on average, which gives the
        // selectors runs to encode.
        const bool stays = sector > 0 && random() % 4 != 0;
        chosen[sector] = stays ? chosen[sector - 1] : static_cast<u8>(random() % groups);
    }
    return chosen;
}

// A byte value without a code in one group can't have a code in a later group. So a value that a group needs also gets a weight in earlier groups.
std::vector<Code> makeGroupCodes(const ByteString& bytes, std::size_t sectorSize, const std::vector<u8>& chosen, std::size_t groups) {
    std::vector<std::vector<u64>> weights(groups, std::vector<u64>(256));
    for (std::size_t i = 0; i < bytes.size(); i++) {
        const std::size_t group = chosen[i / sectorSize];
        // A real use weighs 4 and a mere placeholder in an earlier group 1, so placeholders tend
        // to get the longer codes.
        weights[group][bytes[i]] += 4;
        for (std::size_t earlier = 0; earlier < group; earlier++) weights[earlier][bytes[i]] |= 1;
    }
    std::vector<Code> codes;
    for (const auto& group : weights) codes.push_back(makeCode(group, 20));
    return codes;
}

void putLengths(BitWriter& bits, const std::vector<Code>& groups) {
    std::vector<u8> sent;
    for (std::size_t group = 0; group < groups.size(); group++) {
        for (std::size_t value = 0; value < 256; value++) {
            // A value without a code in the group before is skipped, as its length can only be 0
            // here; makeGroupCodes ensures that.
            if (group == 0 || groups[group - 1].lengths[value] != 0) sent.push_back(groups[group].lengths[value]);
        }
    }
    const auto symbols = moveToFront(sent, {0, 4, 5, 6, 7, 8, 9, 10, 3, 11, 2, 12, 13, 1, 14, 15, 16, 17, 18, 19, 20});
    const Code code = makeCode(countSymbols(symbols, 22), 15);
    // Trailing zero lengths are dropped, but at least 7 are written, so the count minus 7 is 0 to
    // 15 and fits into four bits.
    unsigned fields = 22;
    while (fields > 7 && code.lengths[fields - 1] == 0) fields--;
    bits.put(fields - 7, 4);
    for (unsigned symbol = 0; symbol < fields; symbol++) bits.put(code.lengths[symbol], 4);
    putSymbols(bits, code, symbols);
}

void putSelectors(BitWriter& bits, const std::vector<u8>& chosen, std::size_t groups) {
    std::vector<u8> list;
    for (std::size_t group = 0; group < groups; group++) list.push_back(static_cast<u8>(group));
    const auto symbols = moveToFront(chosen, list);
    const Code code = makeCode(countSymbols(symbols, groups + 1), 7);
    for (const u8 length : code.lengths) bits.put(length, 3);
    putSymbols(bits, code, symbols);
}

}  // namespace

// The input must not be empty: with one group its size is the divisor below. With more groups a
// sector has 5 to 160 bytes; 12 bytes in sectors of 5 make 1 + 11 / 5 = 3 sectors.
void HuffmanEncoder_Append(ByteString& out, const ByteString& bytes, std::mt19937& random) {
    const unsigned groups = 1 + random() % 8;
    const unsigned sectorUnits = random() % 32;
    const std::size_t sectorSize = groups == 1 ? bytes.size() : (sectorUnits + 1) * 5;
    const std::vector<u8> chosen = chooseGroups(1 + (bytes.size() - 1) / sectorSize, groups, random);
    const std::vector<Code> codes = makeGroupCodes(bytes, sectorSize, chosen, groups);

    BitWriter bits(out);
    bits.put(groups - 1, 3);
    if (groups > 1) bits.put(sectorUnits, 5);
    putLengths(bits, codes);
    if (groups > 1) putSelectors(bits, chosen, groups);
    for (std::size_t i = 0; i < bytes.size(); i++) {
        const Code& code = codes[chosen[i / sectorSize]];
        bits.put(code.codes[bytes[i]], code.lengths[bytes[i]]);
    }
}
