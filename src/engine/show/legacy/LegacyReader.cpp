#include "show/legacy/LegacyReader.h"

#include "core/LogFileClass.h"
#include "records/ShowFileStream.h"

namespace {
/// What stands between the bracket at the front of a layout and its partner.
std::string_view InsideBrackets(std::string_view layout) {
    std::size_t end = 1;
    for (int depth = 1; depth > 0; ++end) depth += layout[end] == '[' ? 1 : layout[end] == ']' ? -1 : 0;
    return layout.substr(1, end - 2);
}
}  // namespace

QString LegacyReader::Text() {
    constexpr int tooLong = 0x9000;
    const int length = U16();
    if (length >= tooLong) Fail("Memory insufficient to read file.");
    const QByteArrayView text = bytes_.Take(length);
    return TextFromFile({text.begin(), std::ranges::find(text, '\0')});
}

void LegacyReader::Skip(std::string_view layout) {
    constexpr int mostItems = 4095;
    int count = 0;
    for (std::size_t at = 0; at < layout.size(); ++at) {
        const char field = layout[at];
        if (field == 'b') bytes_.Skip(1);
        if (field == 'w') U16();
        if (field == 'l') I32();
        if (field == 't') Text();
        if (field == 'W') count = I16();
        if (field == 'L') count = I32();
        if (field == 'C' && (count = U16()) > mostItems) SetError(wrongCount);
        if (field == '[') {
            const std::string_view item = InsideBrackets(layout.substr(at));
            for (; count > 0 && !Failed(); --count) Skip(item);
            at += item.size() + 1;
        }
    }
}

void LegacyReader::SetError(const QString& text) {
    if (text != error_) engineLog.Write(text, LogCode::Software);
    error_ = text;
}

void LegacyReader::Fail(const QString& text) {
    SetError(text);
    bytes_.Skip(-1);
}
