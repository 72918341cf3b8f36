/*
 * Checks how values move between JSON text, Value and records. ParseJson makes a Value from text,
 * ReadRecord copies it into the fields that Describe names, and WriteRecord and WriteJson go the
 * opposite way. Kind, Inner and Record cover enum keys, nested records, lists, maps and optional
 * fields.
 */
#include "tests/support/TestWorld.h"

namespace engine {

namespace {
enum class Kind { Drift = 1, Speed = 4 };
std::span<const EnumName> NamesOf(Kind) {
    // The array is static because the returned span only points to it. The numbers 1 and 4 leave a
    // gap, so a name must be found by its number, not by its position.
    static constexpr EnumName names[] = {{1, "drift"}, {4, "speed"}};
    return names;
}
struct Inner {
    float value = 1.5f;
    void Describe(Fields& fields) { fields("v", value); }
};
struct Record {
    int id = 7;
    std::string text = "default";
    bool flag = false;
    std::vector<Inner> list;
    std::map<int, int> byNumber;
    std::map<Kind, Inner> byKind;
    std::optional<Inner> optional;
    // The order of these calls is the order in the written JSON, whatever the order of the input
    // was.
    void Describe(Fields& fields) {
        fields("id", id)("text", text)("flag", flag)("list", list);
        fields("byNumber", byNumber)("byKind", byKind)("optional", optional);
    }
};
} // namespace

class ValueTest : public TestWorld {};

TEST_F(ValueTest, RecordsConvertTypesWhenReadAndKeepTheirOrderWhenWritten) {
    // "42" becomes a number, 5 becomes text and 1 becomes true. The empty object in the list keeps
    // its default of 1.5, and the unknown key is skipped without an error.
    const char* json = R"({
        "byKind": {"drift": {"v": 2}},
        "id": "42",
        "text": 5,
        "flag": 1,
        "list": [{"v": "0.1"}, {}],
        "byNumber": {"3": 4},
        "unknown": [1],
        "optional": null
    })";
    Record record;
    EXPECT_TRUE(ReadRecord(ParseJson(json).value, record, "reply"));
    EXPECT_EQ(WriteJson(WriteRecord(record)),
              R"({"id":42,"text":"5","flag":true,"list":[{"v":0.1},{"v":1.5}],"byNumber":{"3":4},"byKind":{"drift":{"v":2}},"optional":null})");
}

TEST_F(ValueTest, InvalidValueIsReportedAndLeavesTheFieldUnchanged) {
    Record record;
    record.id = 42;
    const Value reply = ParseJson(R"({"id": [1], "list": [{"v": "x"}], "text": null})").value;
    EXPECT_FALSE(ReadRecord(reply, record, "reply"));
    EXPECT_EQ(record.id, 42);
    // The two errors, the list for `id` and the "x" in the list, share one complaint. The null for
    // `text` isn't counted as an error.
    EXPECT_EQ(complaints.back(), "reply.id: expected a number, found a list (and 1 more)");
}

TEST_F(ValueTest, EmptyTextOrListStandsForAMissingObject) {
    for (const char* json : {R"({"optional": ""})", R"({"optional": []})", R"({"optional": null})"}) {
        Record record;
        // The field is filled first, so that reading has to clear it.
        record.optional.emplace();
        EXPECT_TRUE(ReadRecord(ParseJson(json).value, record, "reply"));
        EXPECT_FALSE(record.optional) << json;
    }
}

TEST_F(ValueTest, NumbersAreWrittenWithoutExponentsOrRoundingErrors) {
    const std::pair<double, const char*> cases[] = {{100000, "100000"}, {-0.0, "0"}, {1234567.25, "1234567.25"}, {0.0000001, "0.0000001"}};
    for (const auto& [number, text] : cases) {
        EXPECT_EQ(NumberText(number), text);
        EXPECT_EQ(Value(number).ToText(), text);
        EXPECT_EQ(Join(number), text);
    }
    // A float is written with as few digits as it needs. Converted to a double first, it would
    // become 0.10000000149011612.
    EXPECT_EQ(NumberText(0.1f), "0.1");
    EXPECT_EQ(NumberText(5e-324).size(), 326u); // the smallest number: "0.", 323 zeros and a 5
}

TEST_F(ValueTest, JsonIsReadAndWrittenWithoutLosingPrecisionOrOrder) {
    const std::string text = R"({"b":1,"a":[0.1,12345678901234,-3,1e+30,true,null],"s":"é\"\\\n\u0001"})";
    EXPECT_EQ(WriteJson(ParseJson(text).value), text);
}

TEST_F(ValueTest, InvalidJsonIsRejected) {
    // Column 10 is the closing brace, where the "e" of "true" was expected.
    EXPECT_EQ(ParseJson("{\"a\": 1,\n \"b\": tru}").error.substr(0, 18), "line 2, column 10:");
    EXPECT_FALSE(ParseJson(""));
    EXPECT_FALSE(ParseJson(std::string(100000, '['))); // lists that are nested this deeply must not cause a stack overflow
}

TEST_F(ValueTest, SurrogateWithoutItsPartnerBecomesTheReplacementCharacter) {
    EXPECT_EQ(ParseJson(R"(["a\ud83d", "\ud83d\ude00", "\\ud83d"])").value, Value(Value::List{"a\uFFFD", "😀", "\\ud83d"}));
}

TEST_F(ValueTest, LargeNumbersAreConvertedToIntegers) {
    EXPECT_EQ(Value("9007199254740993").ToInt64(), 9007199254740993); // a double would round this number
    // A number that is too large becomes the largest int instead of overflowing.
    EXPECT_EQ(Value(1e300).ToInt(), std::numeric_limits<int>::max());
}

} // namespace engine
