/*
 * Holds the pieces typed for one keyword and turns them into numbers, texts and ranges. Keys
 * arrive as single digit, point and colon tokens at the end of the line; a fold then replaces that
 * run by one token that carries the number and the text to show. Ranges are made from folded
 * numbers, so a caller folds first and merges afterwards. A fold of digits, addresses or
 * thousandths that finds no open run changes nothing and may be repeated.
 */
#include "programming/line/TokenLineClass.h"

#include <algorithm>

#include "core/NumberText.h"
#include "outputs/OutputPatch.h"
#include "programming/SessionClass.h"
#include "programming/line/KeywordTables.h"

namespace {
/// The whole number that digit tokens make; it takes no more digits once it is beyond every fixture's number.
std::int64_t FoldRun(std::span<const TokenClass> digits) {
    // The check comes before the multiplication, so the result can reach 10485749 but stays inside
    // 32 bits, however many digits are typed.
    constexpr std::int64_t enough = 0xFFFFF;
    std::int64_t number = 0;
    for (const TokenClass& digit : digits) {
        if (number < enough) number = number * 10 + digit.values[0];
    }
    return number;
}

TokenClass NumberToken(TokenId id, std::int64_t number, const QString& text) {
    // First and last are equal here, which is how MergeRanges and the reopening of a number tell a
    // single number from a range.
    const auto value = static_cast<std::int32_t>(number);
    return {id, text, {value, value, -1, -1}};
}
}  // namespace

QString FormatOutputAddress(std::int32_t output) {
    const int index = std::max(output - 1, 0);
    // With 512 slots to a universe, 1049 has index 1048, which is universe 3 and slot 25. Output 0
    // shows as 1.0(0).
    const int slot = output > 0 ? index % universeSize + 1 : output;
    return QString("%1.%2(%3)").arg(index / universeSize + 1).arg(slot).arg(output);
}

// A keyword whose parser variant holds its first alternative starts inactive. The owner must be
// set before the first token goes in, because InsertToken asks it for the text.
TokenLineClass::TokenLineClass(CmdLineClass& owner, const KeywordEntry& keyword, TokenClass first)
    : keyword(keyword), cueList(owner.session().currentCueList), isActive(keyword.parser.index() != 0), owner_(&owner) {
    AppendToken(std::move(first));
}

TokenId TokenLineClass::GetTokenId(int position) const {
    const int index = position < 0 ? GetTokenCount() + position : position;
    return index >= 0 && index < GetTokenCount() ? tokens_[static_cast<std::size_t>(index)].id : TokenId::None;
}

std::int32_t TokenLineClass::GetTokenValue(int position, std::size_t value) const {
    const bool exists = position >= 0 && position < GetTokenCount() && value < TokenClass().values.size();
    return exists ? tokens_[static_cast<std::size_t>(position)].values[value] : 0;
}

bool TokenLineClass::HasToken(TokenId id) const {
    return std::ranges::find(tokens_, id, &TokenClass::id) != tokens_.end();
}

// The position must lie between 0 and the token count; unlike in GetTokenId, nothing counts from
// the end here.
void TokenLineClass::InsertToken(int position, TokenClass token) {
    token.text = owner_->FillInSelection(token.text);
    tokens_.insert(tokens_.begin() + position, std::move(token));
}

void TokenLineClass::SetToken(int position, TokenClass token) {
    token.text = owner_->FillInSelection(token.text);
    tokens_[static_cast<std::size_t>(position)] = std::move(token);
}

// --- Folding ---

std::size_t TokenLineClass::RunStart(std::initializer_list<TokenId> ids) const {
    // Stays at the token count when the last token is none of the ids, which callers read as an
    // empty run.
    std::size_t start = tokens_.size();
    while (start > 0 && std::ranges::find(ids, tokens_[start - 1].id) != ids.end()) --start;
    return start;
}

// Goes round InsertToken, so the selection is not filled into the new text.
void TokenLineClass::Fold(std::size_t from, TokenClass token) {
    tokens_.resize(from);
    tokens_.push_back(std::move(token));
}

void TokenLineClass::FoldDigits(TokenId id) {
    const std::size_t start = RunStart({TokenId::Digit});
    if (start == tokens_.size()) return;
    const std::int64_t number = FoldRun(std::span(tokens_).subspan(start));
    Fold(start, NumberToken(id, number, QString::number(number)));
    isSingleDigit = false;
}

void TokenLineClass::FoldOutputAddress(bool isUniverse) {
    const std::size_t start = RunStart({TokenId::Digit, TokenId::Point});
    if (start == tokens_.size()) return;
    const std::span<const TokenClass> run = std::span(tokens_).subspan(start);
    const auto point = std::ranges::find(run, TokenId::Point, &TokenClass::id);
    std::int64_t output = FoldRun({run.begin(), point});
    // 3.25 gives 2 * 512 + 25 = 1049. Universe 0 gives a negative result, which the clamp below
    // turns into 0.
    if (point != run.end()) {
        const std::int64_t slot = FoldRun({point + 1, run.end()});
        output =
            slot == 0 ? 0 : (output - 1) * universeSize + slot;  // without a slot it would name the universe before
    } else if (isUniverse) {
        // Universe 3 alone becomes its first slot, 1025.
        output = (output - 1) * universeSize + 1;
    }
    // A long universe number times its slots can exceed 32 bits, so it is clamped before
    // NumberToken narrows it.
    output = std::clamp<std::int64_t>(output, 0, std::numeric_limits<std::int32_t>::max());
    Fold(start, NumberToken(TokenId::Number, output, FormatOutputAddress(static_cast<std::int32_t>(output))));
    isSingleDigit = false;
}

// 1:30.5 becomes 60 at the colon, then part 30 and fraction 500, together 90500. Every colon
// multiplies what stands before it by 60, so 1:02:03 is 3723 seconds.
void TokenLineClass::FoldThousandths(std::int32_t least, std::int32_t greatest) {
    constexpr std::int64_t farBeyond = 1'000'000'000'000;  // where no number means anything any more
    std::size_t start = RunStart({TokenId::Digit, TokenId::Point, TokenId::Minutes});
    if (start == tokens_.size()) return;
    // A time typed behind the InTime word must not overwrite what was noted for the value before
    // it.
    if (!HasToken(TokenId::InTime)) isSingleDigit = start + 1 == tokens_.size();

    std::int64_t whole = 0;
    std::int64_t part = 0;  // since the last ":"
    int fraction = 0;
    int scale = 1000;  // of the last digit behind the point
    bool isFraction = false;
    bool hasMinutes = false;
    for (const TokenClass& token : std::span(tokens_).subspan(start)) {
        if (token.id == TokenId::Minutes) {
            whole = std::min((whole + std::exchange(part, 0)) * 60, farBeyond);
            hasMinutes = true;
        } else if (token.id == TokenId::Point) {
            isFraction = true;
        } else if (isFraction) {
            // The scale falls from 1000 to 100, 10, 1 and then 0, so digits from the fourth on are
            // dropped without rounding.
            scale /= 10;
            fraction += token.values[0] * scale;
        } else {
            part = std::min(part * 10 + token.values[0], farBeyond);
        }
    }
    std::int64_t value = (whole + part) * 1000 + fraction;
    // The sign is a token of its own before the run and is folded away with it; otherwise it would
    // stay beside a negative number.
    if (start > 0 && tokens_[start - 1].id == TokenId::Minus) {
        value = -value;
        --start;
    }
    value = std::clamp<std::int64_t>(value, least, greatest);
    // Taken after the clamp, so the text shows the value that is kept, and -0 loses its sign.
    const int size = static_cast<int>(std::abs(value));
    const QString text = hasMinutes ? FormatMilliseconds(size) : FormatThousandths(size);
    Fold(start, NumberToken(TokenId::Value, value, (value < 0 ? "-" : "") + text));
}

// Joins the typed characters, not their shown text, which has passed through the owner. There is
// no early return: an empty run still adds an empty Text token.
void TokenLineClass::FoldCharacters() {
    const std::size_t start = RunStart({TokenId::Character});
    QString text;
    for (const TokenClass& token : std::span(tokens_).subspan(start)) text += token.typedText;
    Fold(start, {.id = TokenId::Text, .text = text, .typedText = text});
}

// --- Ranges ---

void TokenLineClass::MergeRanges(TokenId numberId,
                                 QString (*makeText)(std::int32_t first, std::int32_t last, TokenId word)) {
    const auto isSingle = [numberId](const TokenClass& token) {
        return token.id == numberId && token.values[0] == token.values[1];
    };
    // Runs from the end, so that erasing two tokens leaves earlier positions valid. The typed
    // order is kept: 5 thru 2 becomes values 5 and 2.
    for (std::size_t i = tokens_.size(); i-- > 2;) {
        // With four tokens, a merge at 3 leaves two, so position 2 no longer exists and is
        // skipped.
        if (i >= tokens_.size()) continue;
        const TokenId word = tokens_[i - 1].id;
        const bool isRange = word == TokenId::Thru || word == TokenId::ThruOn;
        // A merged range is not single, so a further thru behind it stays a token, and
        // CollectRanges widens the range instead.
        if (!isRange || !isSingle(tokens_[i]) || !isSingle(tokens_[i - 2])) continue;
        const std::int32_t first = tokens_[i - 2].values[0];
        const std::int32_t last = tokens_[i].values[0];
        tokens_[i - 2] = {numberId, makeText(first, last, word), {first, last, word == TokenId::ThruOn, -1}};
        tokens_.erase(tokens_.begin() + static_cast<std::ptrdiff_t>(i) - 1,
                      tokens_.begin() + static_cast<std::ptrdiff_t>(i) + 1);
    }
}

std::vector<TokenLineClass::Range> TokenLineClass::CollectRanges(TokenId numberId) const {
    std::vector<Range> ranges;
    // Starts behind the keyword, whose id can equal the number's, as with Look.
    for (std::size_t i = 1; i < tokens_.size(); ++i) {
        if (tokens_[i].id != numberId) continue;
        const auto [first, last] = std::minmax(tokens_[i].values[0], tokens_[i].values[1]);
        if (tokens_[i - 1].id == TokenId::Thru && !ranges.empty()) {
            Range& range = ranges.back();
            range = {std::min(range.first, first), std::max(range.last, last)};
        } else {
            ranges.push_back({first, last});
        }
    }
    return ranges;
}

TokenLineClass::Times TokenLineClass::ReadTimeAndDelayTokens() const {
    const auto valueAt = [this](int position) -> std::optional<std::int32_t> {
        const std::int32_t value = GetTokenValue(position);
        // A negative value counts as absent, as does a missing one, for which GetTokenValue alone
        // would give 0.
        return GetTokenId(position) == TokenId::Value && value >= 0 ? std::optional(value) : std::nullopt;
    };
    if (GetTokenId(1) == TokenId::Split) return {{}, valueAt(2)};
    if (GetTokenId(2) == TokenId::Split) return {valueAt(1), valueAt(3)};
    // A lone value is taken only when nothing follows it.
    return {{}, GetTokenId(2) == TokenId::None ? valueAt(1) : std::nullopt};
}
