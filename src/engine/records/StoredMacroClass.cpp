#include "records/StoredMacroClass.h"

namespace {
/// Transfers a count and then its items; ends at the first that fails.
template <class Item, class TransferItem>
void TransferItems(ShowFileStream& stream, std::vector<Item>& items, const TransferItem& transferItem) {
    auto count = static_cast<std::int32_t>(items.size());
    stream(count);
    if (stream.IsReading()) items.clear();
    for (std::int32_t i = 0; i < count && !stream.Failed(); ++i) {
        if (stream.IsReading()) items.emplace_back();
        transferItem(items[static_cast<std::size_t>(i)]);
    }
}
}  // namespace

bool StoredMacroClass::Transfer(ShowFileStream& stream) {
    std::int32_t isPresent = IsEmpty() ? 0 : 1;
    if (!stream(isPresent)) return false;
    if (stream.IsReading()) *this = {};
    if (isPresent != 1) return true;
    stream(message, script, Zeros{62});
    TransferItems(stream, steps, [&](Step& step) {
        stream(step.kindId, step.text);
        TransferItems(stream, step.arguments,
                      [&](Argument& argument) { stream(Zeros{4}, argument.value, argument.text, Zeros{4 + 32}); });
        stream(Zeros{32});
    });
    return !stream.Failed();
}

bool MacroEntryClass::Transfer(ShowFileStream& stream) {
    stream(level, condition);
    macro.Transfer(stream);
    return stream(Zeros{30});
}
