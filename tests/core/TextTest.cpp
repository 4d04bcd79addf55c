/*
 * Pins the output of the text helpers: numbers in thousandths, clock times, number lists,
 * delimited fields, scrambling, Base64 and the product name. Most tests run a table of inputs
 * through one function and compare the results. The Edition tests differ, for the product name
 * hangs on global flags: what one statement sets, the next one reads, so their order counts.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Support.h"
#include "core/Base64.h"
#include "core/Edition.h"
#include "core/EngineState.h"
#include "core/NumberText.h"
#include "core/TimeText.h"

using testing::ElementsAre;

TEST(NumberText, WritesThousandthsAndTimes) {
    EXPECT_EQ(FormatThousandths(1500), "1.5");
    EXPECT_EQ(FormatThousandths(1001), "1.001");
    EXPECT_EQ(FormatThousandths(-1500), "-1.5");
    EXPECT_EQ(FormatThousandths(0), "0");
    // The part behind the point is a number here, not a fraction: 2005 is 2 and 5, padded to two
    // digits as "05", and 100 keeps its zeros.
    EXPECT_EQ(FormatRecordNumber(2005), "2.05");
    EXPECT_EQ(FormatRecordNumber(2100), "2.100");
    const std::pair<int, const char*> times[] = {
        {1500, "1.5"}, {59999, "59.999"}, {60000, "1:00"}, {3723250, "1:02:03.25"}, {90061001, "1:01:01:01.001"},
        {0, "0"}};
    for (const auto& [ms, text] : times) EXPECT_EQ(FormatMilliseconds(ms), text);
    EXPECT_EQ(FormatMilliseconds(0, true), "");
    // Frames are thirtieths of a second, rounded to the nearest: 70 ms are 2.1 frames and give 02,
    // 999 ms are 29.97 and give 30, without a carry into the seconds. Hours start over after 24.
    EXPECT_EQ(FormatMillisecondsAsFrames(65070), "0:01:05.02");
    EXPECT_EQ(FormatMillisecondsAsFrames(999), "0:00:00.30");
    EXPECT_EQ(FormatMillisecondsAsFrames(25 * 3600000), "1:00:00.00");
}

TEST(NumberText, ReadsThousandths) {
    // Digits past the third are cut, not rounded (1.2345 gives 1234), reading stops at the first
    // foreign character, and a number too large for an int ends at its greatest value.
    const std::pair<const char*, int> cases[] = {
        {"1.5", 1500}, {"12", 12000}, {"1.2345", 1234}, {"2.", 2000},
        {"-3", 3000},  {".05x", 50},  {"", 0},          {"99999999999", 2147483647}};
    for (const auto& [text, value] : cases) EXPECT_EQ(ParseThousandths(text), value) << text;
}

TEST(NumberText, ReadsNumberLists) {
    const auto numbersIn = [](const QString& list) {
        std::vector<int> numbers;
        ForEachNumberInList(list, [&](int number) { return numbers.push_back(number), true; });
        return numbers;
    };
    EXPECT_THAT(numbersIn("3+1/2"), ElementsAre(3, 1, 2));
    EXPECT_THAT(numbersIn("+7+"), ElementsAre(7));
    EXPECT_THAT(numbersIn("3/1+x"), ElementsAre(3, 2, 1));
    EXPECT_THAT(numbersIn("99999999"), ElementsAre(0xFFFFF));
    EXPECT_THAT(numbersIn("x"), ElementsAre());
}

TEST(NumberText, CutsFields) {
    EXPECT_EQ(CountDelimitedFields("a,,b", ','), 3);
    // An empty field in the middle counts, but a separator at the end opens no further field.
    // Fields are numbered from 1, and 0 gets the first one too.
    EXPECT_EQ(CountDelimitedFields("a,b,", ','), 2);
    EXPECT_EQ(CountDelimitedFields("", ','), 0);
    EXPECT_EQ(GetDelimitedField("a,,b", ',', 3), "b");
    EXPECT_EQ(GetDelimitedField("a,,b", ',', 0), "a");
    EXPECT_EQ(GetDelimitedField("a,,b", ',', 4), "");
}

TEST(TimeText, GoesBothWays) {
    // Rounding to tenths comes before the split into minutes: 59.96 becomes 60.0 and so 1:00, not
    // 0:60.
    const std::pair<double, const char*> written[] = {
        {59.96, "1:00"}, {0.04, "0"}, {3723.4, "1:02:03.4"}, {5, "5"}, {65.5, "1:05.5"}};
    for (const auto& [seconds, text] : written) EXPECT_EQ(FormatSecondsAsTime(seconds), text);
    // The answer -1 means refused. Behind a larger unit, minutes and seconds end at 59; the whole
    // may reach 24 hours but not pass them.
    const std::pair<const char*, double> read[] = {{"12.5", 12.5},   {"1:30", 90},     {"1:02:03.4", 3723.4},
                                                   {"1:75", -1},     {":05", 5},       {"24:00:00", 86400},
                                                   {"24:00:01", -1}, {"12345678", -1}, {"", -1},
                                                   {"1:60:00", -1},  {"1.25", -1},     {"5\n", -1}};
    for (const auto& [text, seconds] : read) EXPECT_DOUBLE_EQ(ParseTimeText(text), seconds) << text;
    EXPECT_NE(ScrambleText("Pässword"), "Pässword");
    EXPECT_EQ(ScrambleText(ScrambleText("Pässword")), "Pässword");
}

TEST(Edition, NamesTheProduct) {
    EXPECT_EQ(ProductDisplayName(), "Tessary PC");
    vastroEdition = true;
    EXPECT_EQ(ProductDisplayName(), "Vastro Show DT PC");
    editionFlag = true;
    EXPECT_EQ(ProductDisplayName(), "Vastro Show WM PC");
    vastroEdition = false;
    EXPECT_EQ(ProductDisplayName(), "Dervan PC");
    editionFlag = false;
    EXPECT_EQ(FullVersionText(), "Tessary PC (RELEASE) " + BuildDateText() + " (SVN" + BuildRevision() + ") ");
}

TEST(Edition, FollowsTheCommandLine) {
    struct Case {
        QStringList arguments;
        QString name;
        bool isProduct;
    };
    // Spelling counts for some switches: --DERVAN works in capitals, --VastroWM does nothing. A
    // Vastro edition wins over --dervan, and --vastrowm over --vastrodt. Each call must also drop
    // what the case before it set.
    const Case cases[] = {
        {{"/opt/TESSARY/run"}, "Tessary PC", true},
        {{"/opt/engine"}, "Tessary PC", false},
        {{"/opt/engine", "--Mini"}, "Tessary PC", true},
        {{"/opt/engine", "--DERVAN"}, "Dervan PC", false},
        {{"/opt/engine", "--dervan", "--vastrodt"}, "Vastro Show DT PC", false},
        {{"/opt/engine", "--vastrowm", "--vastrodt"}, "Vastro Show WM PC", false},
        {{"/opt/engine", "--VastroWM"}, "Tessary PC", false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.arguments.join(' ').toStdString());
        ReadEditionSwitches(c.arguments);
        EXPECT_EQ(ProductDisplayName(), c.name);
        EXPECT_EQ(productMode, c.isProduct);
    }
    ReadEditionSwitches({"/opt/engine", "--panic", "--SecondWindow", "--shadowvisible"});
    EXPECT_TRUE(rescueStart && secondWindow && shadowVisible);
    ReadEditionSwitches({"/opt/engine", "--Rescue", "--ShadowVisible"});
    EXPECT_FALSE(rescueStart || secondWindow || shadowVisible);
}

TEST(Base64, EndsEveryTextInAnEqualsSign) {
    // The explicit length 7 keeps the two zero bytes, at which a bare literal would end.
    EXPECT_EQ(CBase64Coding::Encode("abc"), QByteArray("YWJj=\0\0", 7));
    EXPECT_EQ(CBase64Coding::Encode("a"), "YQ==");
    // 54 bytes make 72 characters, a full line, so the line break comes before the closing sign.
    const QByteArray line = CBase64Coding::Encode(QByteArray(54, 'x'));
    EXPECT_EQ(line.mid(72, 3), "\r\n=");
    for (int size = 0; size < 200; ++size) {
        const QByteArray bytes(size, static_cast<char>(size * 37));
        const auto decoded = CBase64Coding::Decode(CBase64Coding::Encode(bytes));
        EXPECT_TRUE(decoded.complete && decoded.bytes == bytes) << size;
    }
}

TEST(Base64, DecodesOnlyWholeTexts) {
    struct Case {
        const char* text;
        const char* bytes;
        bool complete;
    };
    // Without an equals sign a text isn't complete, and an open group such as "YQ" costs even the
    // bytes before it. Blanks between characters are skipped, and what follows the end is ignored.
    const Case cases[] = {{"YWJj=", "abc", true}, {"YWJj", "abc", false}, {"YWJj\r\n", "", false},
                          {"YW-j=", "", false},   {"=", "", true},        {"Y W\nJj YQ==x", "abca", true},
                          {"YWJjYQ", "", false}};
    for (const Case& c : cases) {
        const auto decoded = CBase64Coding::Decode(c.text);
        EXPECT_EQ(decoded.bytes, c.bytes) << c.text;
        EXPECT_EQ(decoded.complete, c.complete) << c.text;
    }
}
