#include "show/backup/XferRequests.h"

#include <QFile>

#include "core/Bytes.h"
#include "core/EngineState.h"
#include "lua/TelnetSessionClass.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"
#include "show/backup/TrackingStateClass.h"

namespace {
constexpr QByteArrayView frameStart = "!StArT";
constexpr QByteArrayView frameEnd = "!FiNiSh";
constexpr qsizetype spareBytes = 16;

QByteArray EndOfFrame(QByteArrayView contents) { return FormatCrc(contents).append('\0').append(frameEnd); }

/// As the stand-by console is to store the show; its length must fit into a byte.
QByteArray NameOfCopy(const QString& showPath) {
    QString stem = FileNameOfPath(showPath);
    if (stem.contains('.')) stem.truncate(stem.lastIndexOf('.'));
    const auto name = [&] { return QString(stem + "_tracking_backup" + BackupFileExtension()).toUtf8(); };
    while (name().size() > 0xFF) stem.chop(1);
    return name();
}

/// Empty when the file cannot be read.
QByteArray FrameFile(const QString& path, const QByteArray& name) {
    const std::int32_t modified = FileModifiedTime(path);
    QFile file(path);
    if (modified == 0 || !file.open(QIODevice::ReadOnly)) return {};
    const QByteArray contents = file.readAll();
    ByteWriter frame;
    frame.Put(frameStart);
    frame.Little(static_cast<std::uint8_t>(name.size()));
    frame.Put(name);
    frame.Little(static_cast<std::uint64_t>(contents.size()));
    frame.Little(modified);
    frame.Zeros(spareBytes);
    frame.Put(contents);
    frame.Put(EndOfFrame(contents));
    return frame.bytes();
}

QByteArray Answer(const TelnetSessionClass& session, std::string_view request) {
    if (!engineReady) return {};
    if (request == "state:tracking") return TrackingStateClass::BuildTrackingState();
    if (request == "state:saved") return TrackingStateClass::BuildSavedState(session.xferHandles);
    if (request == "show:current") return FrameFile(currentShowPath, NameOfCopy(currentShowPath));
    return {};
}
}  // namespace

void HandleXfer(TelnetSessionClass& session, std::string_view request) {
    const QByteArray answer = Answer(session, request);
    session.Send({answer.data(), static_cast<std::size_t>(answer.size())});
}

ReceivedFile::ReceivedFile(QByteArrayView bytes) {
    if (!frameStart.startsWith(bytes.first(std::min(bytes.size(), frameStart.size())))) {
        state = State::Damaged;
        return;
    }
    ByteReader frame(bytes);
    frame.Skip(frameStart.size());
    name = QString::fromUtf8(frame.Take(frame.Little<std::uint8_t>()));
    const auto size = frame.Little<std::uint32_t>();
    frame.Skip(2 * sizeof(std::uint32_t) + spareBytes);
    contents = frame.Take(size);
    const QByteArrayView end = frame.Take(EndOfFrame({}).size());
    if (frame.Failed()) return;
    frameSize = frame.Position();
    state = end == EndOfFrame(contents) ? State::Whole : State::Damaged;
}
