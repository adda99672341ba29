#include "core/json_bounded.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <string>

TEST(JsonBounded, TakesWhatIsShortAndFlatEnough) {
    const std::string nested = std::string(128, '[') + std::string(128, ']');
    EXPECT_TRUE(Json_ParseBounded(nested, 256));
    EXPECT_FALSE(Json_ParseBounded("[" + nested + "]", 1000));
    EXPECT_FALSE(Json_ParseBounded(nested, 255));
    EXPECT_TRUE(Json_ParseBounded(R"([["[[[\"{{{"],[1],{"a":[2]}])", 100, 3));
    EXPECT_FALSE(Json_ParseBounded(R"([["[[[\"{{{"],[1],{"a":[2]}])", 100, 2));
    EXPECT_EQ(Json_ParseBounded(R"({"a": 7})", 100)->at("a"), 7);
    EXPECT_TRUE(Json_ParseBounded("null", 100));
}

TEST(JsonBounded, ReadsOnlyIntegersThatFit) {
    const auto object =
        Json_ParseBounded(R"({"least":-2147483648,"small":-2147483649,"most":2147483647,"large":2147483648,"huge":18446744073709551615,"half":0.5})", 200);
    EXPECT_EQ(Json_Int(*object, "least", 7), -2147483647 - 1);
    EXPECT_EQ(Json_Int(*object, "most", 7), 2147483647);
    for (const char* other : {"small", "large", "huge", "half", "missing"}) EXPECT_EQ(Json_Int(*object, other, 7), 7) << other;
}

TEST(JsonBounded, MendsWhatOnlyPythonReads) {
    const std::string digits(400, '7');
    const std::pair<std::string, std::string> cases[] = {
        {R"({"NaN\"Infinity":[NaN,-Infinity,Infinity,-1],"\\":NaN})", R"({"NaN\"Infinity":["","","",-1],"\\":""})"},
        {"[-1.5e+3," + digits + ",-" + digits + ",\"" + digits + "\"]", "[-1.5e+3,\"\",\"\",\"" + digits + "\"]"},
        {R"(["\ud83d\ude00","\ud83d","\ude00x","\ud83d\n","\ud83d\ud83d\ude00","\\ud83d","\u00e9"])",
         R"(["\ud83d\ude00","\ufffd","\ufffdx","\ufffd\n","\ufffd\ud83d\ude00","\\ud83d","\u00e9"])"},
    };
    for (const auto& [text, mended] : cases) {
        EXPECT_EQ(Json_FromPython(text), mended);
        EXPECT_TRUE(Json_ParseBounded(mended, 10'000)) << mended;
    }
    for (const char* cut : {"Na", "-I", "\"\\", "\"\\u", "\"\\ud83d\\u", "-"}) Json_FromPython(cut);
}

TEST(JsonBounded, RefusesEverythingElseInSilence) {
    for (const char* text : {"", "{", "[1] x", "\"\xFF\"", "1e999", "]]]", "\"open", "{\"a\"}", "\\"}) EXPECT_FALSE(Json_ParseBounded(text, 100)) << text;
    EXPECT_FALSE(Json_ParseBounded(std::string(5000000, '['), 10000000));
    EXPECT_FALSE(Json_ParseBounded(std::string(100000, '\n') + '1', 10000000)) << "an error message would quote each blank";
}

TEST(JsonBounded, RefusesWhatWouldFillTheMemory) {
    for (const std::string value : {"{}", "\"\""}) {
        std::string nothing = '[' + value;
        while (nothing.size() < 12'000'000) nothing += ',' + value;
        EXPECT_FALSE(Json_ParseBounded(nothing + ']', 13'000'000)) << value;
    }
    std::string numbers = "[1234567";
    while (numbers.size() < 9'000'000) numbers += ",1234567";
    EXPECT_TRUE(Json_ParseBounded(numbers + ']', 10'000'000));
}
