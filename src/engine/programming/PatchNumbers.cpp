/*
 * Turns a typed list of numbers and ranges into plain numbers in the order of typing, optionally
 * only those of existing fixtures.
 */
#include "programming/PatchNumbers.h"

#include <algorithm>

#include "values/FixtureClass.h"

std::vector<int> ReadNumbers(const TokenLineClass& list, int limit) {
    std::vector<int> numbers;
    // A sign holds until the next one: 1 to 5, Minus, 3, Plus, 7 gives 1, 2, 4, 5, 7. Numbers
    // added twice stay twice, but Minus removes each occurrence.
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
        // Cutting the range to 1 and the limit first keeps a huge typed number from running the
        // loop for long.
        for (int number = std::max(first, 1); number <= std::min(last, limit); ++number) numbers.push_back(number);
        // Only the numbers of this token are turned round: 5 to 1 after a 9 gives 9, 5, 4, 3, 2,
        // 1.
        if (token.values[1] < token.values[0]) std::reverse(numbers.begin() + begin, numbers.end());
    }
    return numbers;
}

FixtureClass* FindFixture(int number) { return fixturePool->GetFixture(static_cast<std::uint32_t>(number)); }

std::vector<int> ReadFixtures(const TokenLineClass& list) {
    std::vector<int> numbers = ReadNumbers(list, Handle::maxFixtureNumber);
    std::erase_if(numbers, [](int number) { return FindFixture(number) == nullptr; });
    return numbers;
}
