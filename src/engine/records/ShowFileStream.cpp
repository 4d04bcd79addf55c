/*
 * Moves the fields of records into the bytes of a show file and back, and moves whole files
 * between disk and memory. ReadShowFile delivers plain contents for a reading stream, while
 * CompressShowFile packs finished contents as gzip. Lists and texts put a count or length first,
 * and the same Transfer function handles both directions, so the two can't drift apart. Nothing is
 * thrown: failures of the reader and the refusals collected in isRefused_ both show in Failed(),
 * and a refusal is not taken back.
 */
#include "records/ShowFileStream.h"

#include <zlib.h>

#include <QFile>
#include <QStringDecoder>
#include <algorithm>
#include <limits>

namespace {
constexpr char plainStart[] = "!KRD";
constexpr qsizetype largestContents = qsizetype(1) << 29;  // a thousand times a large show
constexpr std::uint64_t mostRangeValues = 1 << 20;         // more than there are fixtures, and quickly walked
constexpr int gzipFormat = 15 + 16;                        // the largest window, with a gzip header
constexpr int compressionLevel = 3;

/// The runs of a list ascend without overlapping, as everything that walks them expects.
bool AreSoundRanges(const RowTableClass& table) {
    // The first two cells of a row are a start and a length; others are not looked at. Runs may
    // touch: (5, 3) ends before 8, so (8, 2) may follow, but (7, 1) is refused. An empty table is
    // sound.
    const std::vector<RowTableClass::Cell>& cells = table.cells();
    std::uint64_t next = 0;
    std::uint64_t values = 0;
    for (std::size_t row = 0; row < cells.size(); row += static_cast<std::size_t>(table.rowWidth())) {
        const RowTableClass::Cell first = cells[row];
        const RowTableClass::Cell count = cells[row + 1];
        if (count == 0 || first < next) return false;
        next = std::uint64_t(first) + count;
        values += count;
    }
    // The end is exclusive, so a run may include 0xFFFFFFFF and end at 2^32, which only the 64-bit
    // sum can hold.
    return next <= std::uint64_t(1) << 32 && values <= mostRangeValues;
}

/// The longest start of a text that fits, cut between characters.
QByteArrayView CutText(const QByteArray& utf8, qsizetype size) {
    // utf8[size] is the first byte left out. While it continues a character, the cut moves back:
    // if a three-byte character starts at 65533, a limit of 65535 becomes 65533. The view points
    // into utf8, which must outlive it.
    if (utf8.size() <= size) return utf8;
    while (size > 0 && (static_cast<quint8>(utf8[size]) & 0xC0) == 0x80) --size;
    return QByteArrayView(utf8).first(size);
}
}  // namespace

QString TextFromFile(QByteArrayView bytes) {
    // Stateless makes a character that is cut off at the end an error instead of the start of a
    // next call.
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    // Decoding happens on conversion to QString, so hasError() means nothing before this line.
    const QString text = utf8(bytes);
    return utf8.hasError() ? QString::fromLatin1(bytes) : text;
}

QString ShowFileStream::ErrorFor(const QString& object) const {
    if (!Failed()) return {};
    return (isReading_ ? "Error reading " : "Error writing ") + object;
}

void ShowFileStream::Transfer(Handle& handle) {
    std::uint32_t value = handle.value();
    Transfer(value);
    handle = Handle(value);
}

void ShowFileStream::Transfer(QString& text) {
    if (isReading_) {
        text = TextFromFile(reader_.Take(reader_.Little<std::uint16_t>()));
        return;
    }
    const QByteArray utf8 = text.toUtf8();
    const QByteArrayView stored = CutText(utf8, std::numeric_limits<std::uint16_t>::max());
    writer_.Little(static_cast<std::uint16_t>(stored.size()));
    writer_.Put(stored);
}

void ShowFileStream::Transfer(const Zeros& zeros) {
    if (isReading_) {
        reader_.Skip(zeros.count);
    } else {
        writer_.Zeros(zeros.count);
    }
}

void ShowFileStream::Transfer(const Blob& blob) {
    if (!isReading_) {
        // The length -1 marks a null array, 0 an empty one.
        writer_.Little(blob.bytes.isNull() ? -1 : static_cast<std::int32_t>(blob.bytes.size()));
        writer_.Put(blob.bytes);
        return;
    }
    const auto size = reader_.Little<std::int32_t>();
    blob.bytes = size == -1 ? QByteArray() : reader_.Take(size).toByteArray();
    // An empty view need not become a non-null array; without this, an empty blob could be written
    // back as -1.
    if (size == 0) blob.bytes = QByteArray("");
}

void ShowFileStream::Transfer(const KeyList& list) {
    // Counts cells, not rows.
    auto count = static_cast<std::int32_t>(list.table.cells().size());
    Transfer(count);
    TransferCells(list.table, count);
}

void ShowFileStream::Transfer(const RowTable& rows) {
    auto count = static_cast<std::int32_t>(rows.table.cells().size());
    Transfer(count);
    // An empty table is stored without layout words, so reading them would eat into the next
    // field.
    if (count > 0) {
        std::int32_t headerCells = rows.table.headerCells();
        std::int32_t payloadWidth = rows.table.PayloadWidth();
        Transfer(headerCells);
        Transfer(payloadWidth);
        // When writing, these compare equal. When reading, a file with another layout is refused,
        // as its cells would fall into the wrong columns.
        isRefused_ |= headerCells != rows.table.headerCells() || payloadWidth != rows.table.PayloadWidth();
    }
    TransferCells(rows.table, count);
}

void ShowFileStream::Transfer(const RangeList& ranges) {
    auto count = static_cast<std::int32_t>(ranges.table.cells().size());
    Transfer(count);
    if (count > 0) {
        std::int32_t payloadWidth = ranges.table.PayloadWidth();
        Transfer(payloadWidth);
        isRefused_ |= payloadWidth != ranges.table.PayloadWidth();
    }
    TransferCells(ranges.table, count);
    // Unsound runs fail a write too, though their bytes are already out; the table is only emptied
    // when reading.
    if (AreSoundRanges(ranges.table)) return;
    if (isReading_) ranges.table.Clear();
    isRefused_ = true;
}

void ShowFileStream::TransferCells(RowTableClass& table, std::int32_t count) {
    constexpr qsizetype cellSize = sizeof(RowTableClass::Cell);
    if (!isReading_) {
        // Cells go out as memory holds them, which relies on a little-endian machine.
        writer_.Put(QByteArrayView(reinterpret_cast<const char*>(table.cells().data()), count * cellSize));
        return;
    }
    table.Clear();
    if (count <= 0 || Failed()) return;
    const QByteArrayView bytes = reader_.Take(count * cellSize);
    if (bytes.isEmpty()) return;
    // Sized by the bytes that were really there, so a wrong count reserves nothing.
    std::vector<RowTableClass::Cell> cells(static_cast<std::size_t>(bytes.size() / cellSize));
    std::memcpy(cells.data(), bytes.data(), static_cast<std::size_t>(bytes.size()));
    isRefused_ |= !table.SetCells(std::move(cells));
}

bool ShowFileStream::SkipToTag(QByteArrayView tag) {
    const qsizetype at = reader_.Ahead().indexOf(tag);
    reader_.Skip(at < 0 ? reader_.Remaining() : at + tag.size());
    return at >= 0;
}

ShowFileContents ReadShowFile(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || file.size() < ShowFileStream::tagSize) return {};
    // Peeking leaves the position at 0, so the contents keep their opening tag.
    if (file.peek(ShowFileStream::tagSize) == plainStart) {
        const QByteArray bytes = file.read(std::min<qint64>(file.size(), largestContents));
        return {bytes, file.atEnd()};
    }
    file.close();
    const gzFile gz = gzopen(QFile::encodeName(path).constData(), "rb");
    if (gz == nullptr) return {};
    gzbuffer(gz, 1 << 18);
    ShowFileContents contents;
    QByteArray chunk(1 << 20, Qt::Uninitialized);
    int read = 0;
    // Reading comes before the size test, so read ends as 0 at the end of the data, negative on an
    // error, and positive when the limit stopped the loop. That last chunk is dropped, and only 0
    // can count as whole.
    while ((read = gzread(gz, chunk.data(), static_cast<unsigned>(chunk.size()))) > 0 &&
           contents.bytes.size() < largestContents) {
        contents.bytes.append(chunk.constData(), read);
    }
    // Only closing tells a file that was cut off from a whole one.
    contents.isWhole = gzclose(gz) == Z_OK && read == 0;
    return contents;
}

QByteArray CompressShowFile(const QByteArray& contents) {
    // The limit also keeps the sizes within zlib's 32-bit counters.
    if (contents.size() >= largestContents) return {};  // it could not be read again
    z_stream stream{};
    if (deflateInit2(&stream, compressionLevel, Z_DEFLATED, gzipFormat, 9, Z_DEFAULT_STRATEGY) != Z_OK) return {};
    // Room for the worst case lets a single deflate call finish the stream.
    QByteArray compressed(static_cast<qsizetype>(deflateBound(&stream, static_cast<uLong>(contents.size()))),
                          Qt::Uninitialized);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(contents.constData()));
    stream.avail_in = static_cast<uInt>(contents.size());
    stream.next_out = reinterpret_cast<Bytef*>(compressed.data());
    stream.avail_out = static_cast<uInt>(compressed.size());
    const int result = deflate(&stream, Z_FINISH);
    compressed.truncate(static_cast<qsizetype>(stream.total_out));
    deflateEnd(&stream);
    return result == Z_STREAM_END ? compressed : QByteArray();
}
