/*
 * Compares digests and checksums of short texts with their published results, then checks that
 * hashing in pieces changes nothing and how digests written as hex text are compared. `AbcHex` is
 * the wanted digest of "abc" throughout.
 */
#include "core/digest.h"

#include <cctype>
#include <gtest/gtest.h>

static const std::string AbcHex = "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad";

TEST(Digest, GivesThePublishedResults) {
    EXPECT_EQ(Sha256_Hex({}), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
    EXPECT_EQ(Sha256_Hex(Bytes_Of("abc")), AbcHex);
    EXPECT_EQ(Sha1_Of(Bytes_Of("abc")),
              (std::array<u8, 20>{0xA9, 0x99, 0x3E, 0x36, 0x47, 0x06, 0x81, 0x6A, 0xBA, 0x3E, 0x25, 0x71, 0x78, 0x50, 0xC2, 0x6C, 0x9C, 0xD0, 0xD8, 0x9D}));
    const auto blake = Blake2b_Of(Bytes_Of("abc"));
    // The first two and the last two of the 64 bytes stand for the whole.
    EXPECT_EQ((std::array{blake[0], blake[1], blake[62], blake[63]}), (std::array<u8, 4>{0xBA, 0x80, 0x99, 0x23}));
    EXPECT_EQ(Crc32_Of(Bytes_Of("123456789")), 0xCBF43926u);
    EXPECT_EQ(Fnv1a32(Bytes_Of("foobar")), 0xBF9CF968u);
    EXPECT_EQ(Fnv1a64(Bytes_Of("foobar")), 0x85944171F73967E8u);
    // The second argument carries the state on: "foo" and then "bar" must give the hash of
    // "foobar".
    EXPECT_EQ(Fnv1a32(Bytes_Of("bar"), Fnv1a32(Bytes_Of("foo"))), 0xBF9CF968u);
}

TEST(Digest, PiecesGiveTheDigestOfTheWhole) {
    Sha256 sha;
    sha.add(Bytes_Of("a"));
    // An empty piece in between must not change the result.
    sha.add({});
    sha.add(Bytes_Of("bc"));
    EXPECT_EQ(Sha256_ToHex(sha.finish()), AbcHex);
}

TEST(Digest, ExpectedTextMayBeUpperCaseAndNothingElse) {
    std::string upper = AbcHex;
    for (char& c : upper) c = static_cast<char>(std::toupper(c));
    EXPECT_TRUE(Sha256Hex_Equals(upper, AbcHex));
    // One character too many, one too few, and then the right length with a letter that is no hex
    // digit.
    EXPECT_FALSE(Sha256Hex_Equals(AbcHex + "0", AbcHex));
    EXPECT_FALSE(Sha256Hex_Equals(AbcHex.substr(1), AbcHex));
    EXPECT_FALSE(Sha256Hex_Equals("g" + AbcHex.substr(1), AbcHex));
    EXPECT_TRUE(Hex64_IsLowerDigest(AbcHex));
    EXPECT_FALSE(Hex64_IsLowerDigest(upper));
}
