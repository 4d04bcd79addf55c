#pragma once

#include <QByteArray>
#include <QByteArrayView>
#include <algorithm>
#include <bit>
#include <concepts>
#include <cstring>
#include <span>
#include <type_traits>

static_assert(std::endian::native == std::endian::little, "the byte reader and writer copy little-endian numbers");

template <class T>
concept PlainNumber = std::is_arithmetic_v<T>;

/// Reads numbers and bytes off a block of memory; everything that comes from a file or a socket passes through it.
/// Nothing outside the block is ever touched: a read that would leave it gives 0 or nothing, moves to the end, and
/// Failed() tells of it from then on.
class ByteReader {
  public:
    explicit ByteReader(QByteArrayView bytes) : bytes_(bytes) {}

    template <PlainNumber T>
    T Little() {
        T value{};
        const QByteArrayView bytes = Take(sizeof(T));
        if (!bytes.isEmpty()) std::memcpy(&value, bytes.data(), sizeof(T));
        return value;
    }
    template <std::integral T>
    T Big() {
        std::make_unsigned_t<T> value = 0;
        for (const char byte : Take(sizeof(T)))
            value = static_cast<decltype(value)>(value << 8 | static_cast<quint8>(byte));
        return static_cast<T>(value);
    }
    /// The next bytes, or none when fewer are left.
    QByteArrayView Take(qsizetype count) {
        if (count < 0 || count > Remaining()) {
            failed_ = true;
            position_ = bytes_.size();
            return {};
        }
        position_ += count;
        return bytes_.sliced(position_ - count, count);
    }
    bool Skip(qsizetype count) {
        Take(count);
        return !failed_;
    }

    qsizetype Remaining() const { return bytes_.size() - position_; }
    qsizetype Position() const { return position_; }
    bool AtEnd() const { return Remaining() == 0; }
    bool Failed() const { return failed_; }
    /// The bytes ahead, without moving.
    QByteArrayView Ahead() const { return bytes_.sliced(position_); }

  private:
    QByteArrayView bytes_;
    qsizetype position_ = 0;
    bool failed_ = false;
};

/// Writes what ByteReader reads. A number costs little more than the copying of its bytes.
class ByteWriter {
  public:
    template <PlainNumber T>
    void Little(T value) {
        std::memcpy(Extend(sizeof(T)), &value, sizeof(T));
    }
    template <std::integral T>
    void Big(T value) {
        char* at = Extend(sizeof(T));
        for (int shift = 8 * (static_cast<int>(sizeof(T)) - 1); shift >= 0; shift -= 8) {
            *at++ = static_cast<char>(static_cast<std::make_unsigned_t<T>>(value) >> shift);
        }
    }
    void Put(QByteArrayView bytes) { std::copy(bytes.begin(), bytes.end(), Extend(bytes.size())); }
    void Zeros(qsizetype count) { std::fill_n(Extend(count), count, '\0'); }

    const QByteArray& bytes() const {
        bytes_.truncate(size_);
        return bytes_;
    }

  private:
    /// Room for more bytes at the end.
    char* Extend(qsizetype count) {
        const qsizetype start = size_;
        size_ += count;
        if (size_ > bytes_.size()) bytes_.resize(2 * size_);
        return bytes_.data() + start;
    }

    mutable QByteArray bytes_;  ///< with room to spare while it is written
    qsizetype size_ = 0;
};
