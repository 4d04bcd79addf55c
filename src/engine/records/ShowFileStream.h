#pragma once

#include <QByteArray>
#include <QString>
#include <array>
#include <cstdint>
#include <type_traits>
#include <vector>

#include "core/Bytes.h"
#include "core/Handle.h"
#include "core/RowTableClass.h"

// What a record's list of fields may name besides plain fields.

/// Reserved bytes: written as 0, skipped when read.
struct Zeros {
    int count;
};
/// A field that the file keeps in another width than memory does.
template <class Stored, class Field>
struct StoredField {
    Field& field;
};
template <class Stored, class Field>
StoredField<Stored, Field> StoredAs(Field& field) {
    return {field};
}
/// A key table of single values, kept as a plain list of numbers.
struct KeyList {
    RowTableClass& table;
};
/// A key table or rows of another layout, kept with their layout.
struct RowTable {
    RowTableClass& table;
};
struct RangeList {
    RowTableClass& table;
};
/// A list whose count is never negative in a sound file. Elsewhere a negative count stands for an empty list.
template <class Item>
struct CountedList {
    std::vector<Item>& items;
};
/// Bytes with their length in front. A null array is kept apart from an empty one.
struct Blob {
    QByteArray& bytes;
};

/// The contents of a show or library file, being read or being written. A record class names its fields once, in their
/// stored order, and the same list serves both ways:
///
///     stream(number, label, StoredAs<std::uint8_t>(isLocked), Zeros{16});
///
/// All numbers are little-endian. A read that fails leaves 0 and nothing, and Failed() tells of it from then on: a loop
/// over a stored count asks it each time round. No memory is reserved for a count that was only read.
class ShowFileStream {
  public:
    /// Writes a new file.
    ShowFileStream() : reader_(QByteArrayView()), isReading_(false) {}
    /// Reads the contents of a file, already decompressed.
    explicit ShowFileStream(const QByteArray& contents) : contents_(contents), reader_(contents_), isReading_(true) {}
    ShowFileStream(const ShowFileStream&) = delete;
    ShowFileStream& operator=(const ShowFileStream&) = delete;

    bool IsReading() const { return isReading_; }
    bool Failed() const { return reader_.Failed() || isRefused_; }
    /// What the transfer of an object ends with: "", or "Error reading " and the object's description.
    QString ErrorFor(const QString& object) const;
    bool AtEnd() const { return reader_.AtEnd(); }
    qsizetype Position() const { return isReading_ ? reader_.Position() : writer_.bytes().size(); }
    /// What was written so far.
    const QByteArray& written() const { return writer_.bytes(); }

    /// Transfers the fields in order; false when this or an earlier one failed.
    template <class... Fields>
    bool operator()(Fields&&... fields) {
        (Transfer(fields), ...);
        return !Failed();
    }

    /// Four characters that name the class of a record; empty at the end of the file.
    QByteArray ReadTag() { return reader_.Take(tagSize).toByteArray(); }
    void WriteTag(QByteArrayView tag) { writer_.Put(tag); }
    /// Moves behind the next place where the tag stands; false when there is none, and then to the end.
    bool SkipToTag(QByteArrayView tag);

    static constexpr qsizetype tagSize = 4;

  private:
    template <class Number>
    requires std::is_arithmetic_v<Number>
    void Transfer(Number& value) {
        if (!isReading_) {
            writer_.Little(value);
        } else if constexpr (std::is_same_v<Number, bool>) {
            value = reader_.Little<std::uint8_t>() != 0;
        } else {
            value = reader_.Little<Number>();
        }
    }
    template <class Enum>
    requires std::is_enum_v<Enum>
    void Transfer(Enum& value) { Transfer(StoredAs<std::underlying_type_t<Enum>>(value)); }
    template <class Stored, class Field>
    void Transfer(const StoredField<Stored, Field>& as) {
        auto stored = static_cast<Stored>(as.field);
        Transfer(stored);
        as.field = static_cast<Field>(stored);
    }
    /// A part of a record that has a list of fields of its own.
    template <class Part>
    requires requires(Part& part, ShowFileStream& stream) { part.Transfer(stream); }
    void Transfer(Part& part) { part.Transfer(*this); }
    template <class Item>
    void Transfer(std::vector<Item>& list) {
        TransferItems(list);
    }
    template <class Item>
    void Transfer(const CountedList<Item>& list) {
        isRefused_ |= TransferItems(list.items) < 0;
    }
    template <class Item>
    std::int32_t TransferItems(std::vector<Item>& list) {
        auto count = static_cast<std::int32_t>(list.size());
        Transfer(count);
        if (isReading_) list.clear();
        for (std::int32_t i = 0; i < count && !Failed(); ++i) {
            if (isReading_) list.emplace_back();
            Transfer(list[static_cast<std::size_t>(i)]);
        }
        if (Failed()) list.clear();
        return count;
    }
    template <class Item, std::size_t size>
    void Transfer(std::array<Item, size>& items) {
        for (Item& item : items) Transfer(item);
    }
    void Transfer(Handle& handle);
    void Transfer(QString& text);
    void Transfer(const Zeros& zeros);
    void Transfer(const KeyList& list);
    void Transfer(const RowTable& rows);
    void Transfer(const RangeList& ranges);
    void Transfer(const Blob& blob);
    void TransferCells(RowTableClass& table, std::int32_t count);

    const QByteArray contents_;
    ByteReader reader_;
    ByteWriter writer_;
    const bool isReading_;
    bool isRefused_ = false;
};

/// Engine texts are UTF-8 in files; a text of an old file that is not valid UTF-8 is Latin-1.
QString TextFromFile(QByteArrayView bytes);

struct ShowFileContents {
    QByteArray bytes;      ///< empty when the file cannot be read
    bool isWhole = false;  ///< false when the file ends before its contents do
};
/// Reads a show or library file, compressed or plain. One that grows beyond any real show is cut off there.
ShowFileContents ReadShowFile(const QString& path);
/// The contents as a gzip file.
QByteArray CompressShowFile(const QByteArray& contents);
