/*
 * Turns bytes into line-broken Base64 text and back. Encoding takes three bytes at a time, closes
 * the text with "=" and then fills it with NULs. Decoding gathers six bits per character and stops
 * at the first "=", so it does not reach the NUL fill, which the table counts as invalid.
 */
#include "core/Base64.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>

namespace {
constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr int charactersPerLine = 72;

constexpr std::uint8_t skipped = 254;
constexpr std::uint8_t invalid = 255;
constexpr std::array<std::uint8_t, 256> decodeTable = [] {
    std::array<std::uint8_t, 256> table{};
    table.fill(invalid);
    for (std::size_t i = 0; i < alphabet.size(); ++i) {
        table[static_cast<std::uint8_t>(alphabet[i])] = static_cast<std::uint8_t>(i);
    }
    for (const char blank : {'\t', '\n', '\r', ' '}) table[static_cast<std::uint8_t>(blank)] = skipped;
    return table;
}();

QByteArray EncodeInLines(const QByteArray& bytes) {
    QByteArray text;
    const qsizetype size = bytes.size();
    const auto byteAt = [&](qsizetype i) { return i < size ? static_cast<std::uint8_t>(bytes[i]) : 0U; };
    int written = 0;
    for (qsizetype i = 0; i < size; i += 3) {
        const std::uint32_t group = byteAt(i) << 16 | byteAt(i + 1) << 8 | byteAt(i + 2);
        // One leftover byte takes 2 characters, two take 3 and a whole group 4; byteAt supplies
        // zero bits for the missing bytes.
        const int characters = static_cast<int>(std::min<qsizetype>(size - i, 3)) + 1;
        for (int c = 0; c < characters; ++c) text += alphabet[group >> (18 - 6 * c) & 63];
        written += characters;
        // A full line is broken even at the end of the data: 54 bytes give 72 characters, a line
        // break and then the "=".
        if (characters == 4 && written % charactersPerLine == 0) text += "\r\n";
    }
    return text + (size % 3 == 1 ? "==" : "=");
}
}  // namespace

QByteArray CBase64Coding::Encode(const QByteArray& bytes) {
    QByteArray text = EncodeInLines(bytes);
    // Five bytes give 8 characters with the "=", but 6 + 3 + 0 = 9 are reserved, so one NUL
    // follows.
    const auto characters = static_cast<qsizetype>(static_cast<double>(bytes.size()) / 0.75);
    const qsizetype reserved = characters + 3 + 2 * ((characters + 1) / charactersPerLine);
    return text.append(std::max<qsizetype>(reserved - text.size(), 0), '\0');
}

CBase64Coding::Decoded CBase64Coding::Decode(const QByteArray& text) {
    QByteArray bytes;
    std::uint32_t group = 0;
    int inGroup = 0;
    bool blankSinceGroup = false;
    for (const char character : text) {
        if (character == '=') {
            // A group cut off after 2 characters holds one byte, after 3 it holds two; after 0 or
            // 1 the loop adds nothing.
            for (int byte = 0; byte < inGroup - 1; ++byte) {
                bytes += static_cast<char>(group << (6 * (4 - inGroup)) >> (16 - 8 * byte));
            }
            return {bytes, true};
        }
        const std::uint8_t value = decodeTable[static_cast<std::uint8_t>(character)];
        if (value == invalid) return {{}, false};
        if (value == skipped) {
            // The next valid character clears this, so it matters only for a blank after the last
            // one.
            blankSinceGroup = true;
            continue;
        }
        group = group << 6 | value;
        blankSinceGroup = false;
        if (++inGroup < 4) continue;
        for (const int shift : {16, 8, 0}) bytes += static_cast<char>(group >> shift);
        group = 0;
        inGroup = 0;
    }
    // Whole groups without an "=" give their bytes, but no success; anything else after them gives nothing.
    if (inGroup > 0 || blankSinceGroup) bytes.clear();
    return {bytes, false};
}
