#include "show/ShowRecords.h"

#include <algorithm>
#include <memory>

#include "core/EngineLock.h"
#include "core/LogFileClass.h"
#include "effects/EffectsClass.h"
#include "library/ProfileClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "records/ShowFileStream.h"
#include "show/ShowFileClass.h"
#include "show/ShowFiles.h"
#include "show/ShowHeaderClass.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"
#include "values/FixtureClass.h"

namespace {
/// What saving and reading do with the records of one class.
struct RecordKind {
    const char* const tag;
    const HandleKind handles;  ///< None where the handle means nothing
    /// Writes the class's objects; false when one could not be written.
    bool (*write)(ShowFileStream& stream);
    /// The object of the open show that a record is read into.
    FileObjectClass* (*place)(Handle handle);
    /// An object that belongs to no show, for records that are only looked at.
    std::unique_ptr<FileObjectClass> (*makeLoose)();

    /// The handle can be one of the class's objects.
    bool Fits(Handle handle) const {
        if (handles == HandleKind::None) return true;
        const std::uint32_t number = handle.fixtureNumber();
        return handle.kind() == handles &&
               (handles != HandleKind::Fixture || (number != 0 && handle == Handle::Fixture(number)));
    }
};

template <class Pool>
FileObjectClass* Place(Pool& pool, Handle handle) {
    return pool.AllocateAfresh(handle);
}
FileObjectClass* Place(MapFixturesClass& pool, Handle handle) { return pool.AllocateFixture(handle); }

/// The row of a class whose objects live in a pool.
template <auto& pool, auto writeRecord = &FileObjectClass::WriteRecord>
constexpr RecordKind InPool(const char* tag, HandleKind handles) {
    using Pool = std::remove_reference_t<decltype(*pool)>;
    return {tag, handles,
            [](ShowFileStream& stream) {
                bool isComplete = true;
                pool->ForEach([&](typename Pool::Object& object) {
                    if (!object.isFree) isComplete &= std::invoke(writeRecord, object, stream).isEmpty();
                });
                return isComplete;
            },
            [](Handle handle) { return Place(*pool, handle); },
            []() -> std::unique_ptr<FileObjectClass> { return std::make_unique<typename Pool::Object>(); }};
}

/// Effects of the programmer end with it; those of cues and looks are kept while their owner lists them.
QString WriteIfOwned(EffectsClass& effect, ShowFileStream& stream) {
    return effect.IsListed() ? effect.WriteRecord(stream) : "";
}

QString WriteIfOfShow(ProfileClass& profile, ShowFileStream& stream) {
    return profile.handle < firstShowProfile ? "" : profile.WriteRecord(stream);
}

constexpr RecordKind outputRecord = {
    "!OUT", HandleKind::None, [](ShowFileStream& stream) { return outputDevices->WriteRecord(stream).isEmpty(); },
    [](Handle) -> FileObjectClass* {
        outputDevices->OnRelease();
        return outputDevices.get();
    },
    []() -> std::unique_ptr<FileObjectClass> { return std::make_unique<StreamingDevicesClass>(); }};

// In the order of their records in a file.
constexpr RecordKind recordKinds[] = {
    InPool<effectPool, WriteIfOwned>("!EFX", HandleKind::Effect),
    InPool<cuePool, &RunItemClass::WriteIfCurrent>("!CUE", HandleKind::Cue),
    InPool<cueListPool>("!CUL", HandleKind::CueList),
    InPool<lookPool, &RunItemClass::WriteIfCurrent>("!LOK", HandleKind::Look),
    InPool<lookPagePool>("!LKP", HandleKind::LookPage),
    InPool<timeEventPool>("!TEV", HandleKind::TimeEvent),
    InPool<timeEventPagePool>("!TEP", HandleKind::TimeEventPage),
    InPool<variablePool>("!VAR", HandleKind::Variable),
    InPool<variablePagePool>("!VRP", HandleKind::VariablePage),
    InPool<fixturePool>("!CHN", HandleKind::Fixture),
    outputRecord,
    InPool<profilePool, WriteIfOfShow>("!PRF", HandleKind::Profile),
};

template <class Rows, class Class>
auto FindTag(Rows& rows, const QByteArray& tag, const char* const Class::*tagOf) {
    return std::ranges::find_if(
        rows, [&](const char* candidate) { return tag == candidate; }, tagOf);
}

/// Reads a show file record by record.
class ShowReader {
  public:
    ShowReader(const QString& path, const QByteArray& contents, ShowReadMode mode, ShowObjectList* list,
               const ImportPlace& importPlace)
        : path_(path), stream_(contents), mode_(mode), list_(list), importPlace_(importPlace) {}

    QString Read() {
        QString error;
        for (QByteArray tag = stream_.ReadTag(); error.isEmpty(); tag = stream_.ReadTag()) {
            if (!hasHeader_ && tag != headerTag) return BadFormat();
            EngineGuard guard;  // a scan lets the tick run between two records
            std::int32_t version = 0;
            Handle handle;
            stream_(version, handle);
            error = ReadRecord(tag, version, handle);
            if (stream_.AtEnd()) break;
        }
        return error;
    }
    QString BadFormat() const { return "Bad format in show file " + path_; }

  private:
    QString ReadRecord(const QByteArray& tag, int version, Handle handle) {
        if (tag == headerTag) return hasHeader_ ? BadFormat() : ReadHeader(version);
        if (mode_ == ShowReadMode::Import) {
            if (FileObjectClass* const object = importPlace_(tag, handle))
                return object->ReadRecordBody(stream_, version);
        }
        const auto system = FindTag(systemRecords, tag, &FileObjectClass::tag);
        if (system != systemRecords.end()) return ReadSystemRecord(**system, version);
        const auto kind = FindTag(recordKinds, tag, &RecordKind::tag);
        if (kind != std::end(recordKinds)) return ReadObject(*kind, version, handle);
        SkipRecord(tag);
        return {};
    }

    QString ReadHeader(int version) {
        ShowHeaderClass header(path_);
        const QString error = header.ReadRecordBody(stream_, version);
        hasHeader_ = true;
        if (error.isEmpty() && mode_ == ShowReadMode::Full) openShow->TakeHeader(std::move(header));
        return error;
    }

    /// Damage in one of these costs the show nothing else.
    QString ReadSystemRecord(QtFileObject& object, int version) {
        if (mode_ == ShowReadMode::Full) {
            object.ReadRecordBody(stream_, version);
        } else {
            QByteArray unread;
            stream_(Blob{unread});
            stream_.ReadTag();
        }
        return {};
    }

    QString ReadObject(const RecordKind& kind, int version, Handle handle) {
        if (!kind.Fits(handle)) return BadFormat();  // in a scan too, which must refuse whatever the opening refuses
        if (mode_ != ShowReadMode::Full) {
            const std::unique_ptr<FileObjectClass> object = kind.makeLoose();
            object->handle = handle;
            return object->ReadRecordBody(stream_, version, list_);
        }
        return kind.place(handle)->ReadRecordBody(stream_, version);
    }

    /// Passes over a record of a kind that this program doesn't know.
    void SkipRecord(const QByteArray& tag) {
        if (!tag.startsWith('!')) {
            if (!wasLost_) engineLog.Write(" Found Invalid Start Marker" + TextFromFile(tag), LogCode::Software);
            wasLost_ = true;
        } else if (!stream_.SkipToTag(tag)) {
            engineLog.Write("Can't find start of closing marker on unknown type:" + TextFromFile(tag),
                            LogCode::Software);
        }
    }

    static constexpr char headerTag[] = "!KRD";
    const QString path_;
    ShowFileStream stream_;
    const ShowReadMode mode_;
    ShowObjectList* const list_;
    const ImportPlace& importPlace_;
    bool hasHeader_ = false;
    bool wasLost_ = false;  ///< the log says so once, however long the way to the next record
};
}  // namespace

QByteArray WriteShowRecords() {
    ShowFileStream stream;
    bool isComplete = openShow->MakeHeader().WriteRecord(stream).isEmpty();
    for (const RecordKind& kind : recordKinds) isComplete &= kind.write(stream);
    for (QtFileObject* object : systemRecords) isComplete &= object->WriteRecord(stream).isEmpty();
    return isComplete ? stream.written() : QByteArray();
}

QString showFileRead(const QString& path, const ShowFileContents& file, ShowReadMode mode, ShowObjectList* list,
                     const ImportPlace& importPlace) {
    if (file.bytes.isEmpty()) return "Error opening file - Size is 0 " + path;
    engineLog.Write(mode == ShowReadMode::Full   ? "Reading Show File"
                    : mode == ShowReadMode::Scan ? "Creating Show File Import List"
                                                 : "Importing Show File",
                    LogCode::Software);
    engineLog.Write("File: " + path, LogCode::Software);
    ShowReader reader(path, file.bytes, mode, list, importPlace);
    const QString error = reader.Read();
    return error.isEmpty() && !file.isWhole ? reader.BadFormat() : error;
}
