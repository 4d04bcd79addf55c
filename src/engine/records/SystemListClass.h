#pragma once

#include <QDataStream>
#include <array>
#include <utility>
#include <vector>

#include "records/FileObjectClass.h"

/// Reads or writes the fields of a system-wide record in Qt's stream format; as with ShowFileStream, one list of fields
/// serves both ways. A list that is damaged keeps the items before the damage, and a wrong count reserves no memory.
class QtFieldStream {
  public:
    enum class Mode { Read, Write };
    QtFieldStream(QDataStream& stream, Mode mode) : stream_(stream), isReading_(mode == Mode::Read) {}

    /// The version of an item's layout; one that is not known is damage.
    void Version(qint32 known) {
        qint32 version = known;
        Transfer(version);
        if (version != known) stream_.setStatus(QDataStream::ReadCorruptData);
    }
    /// Transfers the fields in order, up to the first that fails.
    template <class... Fields>
    void operator()(Fields&... fields) {
        (Transfer(fields), ...);
    }

  private:
    bool Failed() const { return stream_.status() != QDataStream::Ok; }

    template <class Field>
    void Transfer(Field& field) {
        if (!Failed()) isReading_ ? stream_ >> field : stream_ << field;
    }
    void Transfer(Handle& handle) {
        quint32 value = handle.value();
        Transfer(value);
        handle = Handle(value);
    }
    template <class Item, std::size_t count>
    void Transfer(std::array<Item, count>& items) {
        for (Item& item : items) Transfer(item);
    }
    template <class Item>
    void Transfer(std::vector<Item>& list) {
        auto count = static_cast<quint32>(list.size());
        Transfer(count);
        if (isReading_) list.clear();
        for (quint32 i = 0; i < count && !Failed(); ++i) {
            if (isReading_) list.emplace_back();
            list[i].Transfer(*this);
            // The innermost list lets go of the damaged item; those around it keep what is left.
            if (isReading_ && Failed() && !std::exchange(isCut_, true)) list.pop_back();
        }
    }

    QDataStream& stream_;
    const bool isReading_;
    bool isCut_ = false;
};

/// A system-wide record that is one list. One object lives as long as the program does; every show that opens brings
/// its own list, and releasing the object empties it. Guarded by the engine lock.
template <class Item>
class SystemListClass : public QtFileObject {
  public:
    using QtFileObject::QtFileObject;
    void OnRelease() override { items.clear(); }

    std::vector<Item> items;

  protected:
    void ReadFromStream(QDataStream& stream, int version) override {
        if (version == recordVersion) QtFieldStream(stream, QtFieldStream::Mode::Read)(items);
    }
    void WriteToStream(QDataStream& stream) override { QtFieldStream(stream, QtFieldStream::Mode::Write)(items); }
};
