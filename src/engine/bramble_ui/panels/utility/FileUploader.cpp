/*
 * Puts a whole multipart form together in memory and posts it in one request. upload() reads the
 * file, draws a boundary and lays formHead(), the file's bytes and the closing boundary end to
 * end. formHead() fills the text fields from the settings, with a default for each one that is not
 * set. The reply goes to the caller, who follows its progress and deletes it.
 */
#include "bramble_ui/panels/utility/FileUploader.h"

#include <QFile>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QRandomGenerator>

#include "core/SettingsStore.h"

namespace {
// The setting is a place in this list: 2 gives "Strange Behavior". A number outside the list, such
// as 7, and a text that is no number go out as they are; without a setting it is "1".
QString commentsOf(const QVariant& reason) {
    static const QStringList reasons{"I Need Help",   "Software Crash", "Strange Behavior", "Software Hang",
                                     "No DMX output", "No Ethernet",    "Midi Not working"};
    if (!reason.isValid()) return "1";
    bool isNumber = false;
    const int number = reason.toString().toInt(&isNumber);
    return reasons.value(isNumber ? number : -1, reason.toString());
}

// The name stands between quotes in a header line, where a quote would end it and a line break
// would end the header, so these are percent-encoded: a"b.txt becomes a%22b.txt.
QByteArray quotedFileName(const QString& path) {
    const QString name = path.section(path.contains('/') ? '/' : '\\', -1);
    return name.toUtf8().replace('"', "%22").replace('\r', "%0D").replace('\n', "%0A");
}

QByteArray makeBoundary() {
    QByteArray boundary(27, '-');
    for (int draw = 0; draw < 3; ++draw) boundary += QByteArray::number(QRandomGenerator::global()->bounded(32768));
    return boundary;
}

/// All that comes before the contents of the file.
QByteArray formHead(const QByteArray& boundary, const QString& filePath, const QString& contentType) {
    const auto setting = [](const char* key, const char* otherwise) {
        const QVariant value = GetSetting(key);
        return value.isValid() ? value.toString() : otherwise;
    };
    const std::pair<const char*, QString> fields[] = {
        {"name", setting("RegisterName", "User")},
        {"email", setting("RegisterEmail", "user@tessary.invalid")},
        {"phone", setting("RegisterPhone", "")},
        {"reason", setting("RegisterReason", "1")},
        {"comments", commentsOf(GetSetting("RegisterReason"))},
    };
    const QByteArray opening = "--" + boundary + "\r\nContent-Disposition: form-data; name=\"";
    QByteArray head = opening + "file\"\r\nContent-Transfer-Encoding: 8bit\r\n\r\nfile\r\n";
    for (const auto& [name, value] : fields) head += "\r\n" + opening + name + "\"\r\n\r\n" + value.toLatin1() + "\r\n";
    return head + "\r\n" + opening + "file\"; filename=\"" + quotedFileName(filePath) +
           "\"\r\nContent-Type: " + contentType.toLatin1() + "\r\n\r\n";
}
}  // namespace

FileUploader::FileUploader(QObject* parent) : QObject(parent), network_(new QNetworkAccessManager(this)) {
    constexpr int longestSilenceMs = 60'000;
    // This limits the time without any bytes moving, not the whole transfer, so a large file on a
    // slow line may take longer.
    network_->setTransferTimeout(longestSilenceMs);
}

QNetworkReply* FileUploader::upload(const QString& filePath, const QString& url, const QString& contentType) {
    QFile file(filePath);
    if (!file.open(QIODevice::ReadOnly)) return nullptr;
    const QByteArray boundary = makeBoundary();
    const QByteArray body = formHead(boundary, filePath, contentType) + file.readAll() + "\r\n--" + boundary + "--\r\n";
    // A read that fails halfway shows only after readAll(), so this test has to follow it;
    // otherwise a truncated file would be sent.
    if (file.error() != QFile::NoError) return nullptr;

    QNetworkRequest request{QUrl(url)};
    // Cuts off the scheme and then the path, but keeps a port: host:8080/a/b gives host:8080.
    request.setRawHeader("Host", url.section("://", 1).section('/', 0, 0).toLatin1());
    request.setRawHeader("User-Agent", "Tessary");
    request.setRawHeader("Content-Type", "multipart/form-data; boundary=" + boundary);
    request.setHeader(QNetworkRequest::ContentLengthHeader, body.size());
    return network_->post(request, body);
}
