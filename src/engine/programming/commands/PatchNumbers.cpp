/*
 * Turns the number lists of patch commands into fixture numbers and finds the fixture that a line
 * is about. ReadNumbers walks the tokens of a list, and ReadFixtures then drops what the fixture
 * pool doesn't hold. FindPatchedFixture reads just one number and copes with a line that is still
 * being typed.
 */
#include "programming/commands/PatchNumbers.h"

#include <algorithm>

#include "outputs/StreamingDevicesClass.h"
#include "programming/commands/ParsedLine.h"
#include "programming/line/CmdLineClass.h"
#include "values/FixtureClass.h"
#include "values/FullPass.h"

// A sign holds until the next one, so in 1 + 2 - 3 4 both 3 and 4 are taken out. Only numbers
// already collected can be removed, and a number added twice stays twice.
std::vector<int> ReadNumbers(const TokenLineClass& list, int limit) {
    std::vector<int> numbers;
    bool isAdding = true;
    for (const TokenClass& token : list.tokens()) {
        if (token.id == TokenId::Plus || token.id == TokenId::Minus) isAdding = token.id == TokenId::Plus;
        if (token.id != TokenId::Number) continue;
        const auto [first, last] = std::minmax(token.values[0], token.values[1]);
        if (!isAdding) {
            std::erase_if(numbers, [first, last](int number) { return number >= first && number <= last; });
            continue;
        }
        const auto begin = static_cast<std::ptrdiff_t>(numbers.size());
        for (int number = std::max(first, 1); number <= std::min(last, limit); ++number) numbers.push_back(number);
        // 5 down to 2 was added as 2 3 4 5 and becomes 5 4 3 2; numbers from earlier tokens keep
        // their place.
        if (token.values[1] < token.values[0]) std::reverse(numbers.begin() + begin, numbers.end());
    }
    return numbers;
}

// Dereferences the pool, so the caller must know that there is one.
FixtureClass* FindFixture(int number) { return fixturePool->GetFixture(static_cast<std::uint32_t>(number)); }

std::vector<int> ReadFixtures(const TokenLineClass& list) {
    std::vector<int> numbers = ReadNumbers(list, Handle::maxFixtureNumber);
    std::erase_if(numbers, [](int number) { return FindFixture(number) == nullptr; });
    return numbers;
}

bool RefuseIfTooManyNew(CmdLineClass& line, const std::vector<int>& fixtures) {
    constexpr int mostNewFixtures = 10000;  // as many as are made without a pause
    // A missing number that is listed twice counts twice.
    if (std::ranges::count(fixtures, nullptr, FindFixture) <= mostNewFixtures) return false;
    Refuse(line, " >> TOO MANY <<");
    return true;
}

namespace {
/// Also while it is still typed.
int ReadFirstNumber(const TokenLineClass& keyword) {
    constexpr int limit = Handle::maxFixtureNumber;
    if (keyword.GetTokenId(1) != TokenId::Digit) return keyword.GetTokenValue(1);
    int number = 0;
    // The digits 1, 2, 3 make 1, 12, 123. Stopping once the limit is passed keeps a long run of
    // digits from overflowing.
    for (int i = 1; keyword.GetTokenId(i) == TokenId::Digit && number <= limit; ++i) {
        number = number * 10 + keyword.GetTokenValue(i);
    }
    return number;
}
}  // namespace

const FixtureClass* FindPatchedFixture(const CmdLineClass& line) {
    const bool isOfOutputs = line.GetFirstTokenId() == TokenId::Output;
    const TokenLineClass* const keyword = isOfOutputs      ? line.FindLineWithToken(TokenId::At)
                                          : line.IsEmpty() ? nullptr
                                                           : &line.lines().front();
    return keyword == nullptr || fixturePool == nullptr ? nullptr : FindFixture(ReadFirstNumber(*keyword));
}

void EndFlashes() {
    if (outputDevices == nullptr || fixturePool == nullptr) return;
    outputDevices->FlashOutput(0);
    for (FixtureClass* fixture : fixturePool->fixtures()) fixture->isFlashing = false;
    RequestFullPasses(2);
}
