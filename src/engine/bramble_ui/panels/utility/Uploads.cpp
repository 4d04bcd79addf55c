/*
 * Sends the open show to another console over HTTP. sendShowToConsole hands uploadShowToConsole to
 * the device selector as the action for the chosen row; it saves the show if needed and starts the
 * upload. From there the network reply leads: its signals move the progress notice, close it and
 * report a failure.
 */
#include "bramble_ui/panels/utility/Uploads.h"

#include <QCoreApplication>
#include <QFile>
#include <QNetworkReply>

#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/panels/utility/FileUploader.h"
#include "bramble_ui/panels/utility/PanelUtility_NetworkDeviceSelector.h"
#include "bramble_ui/prompts/Prompt.h"
#include "core/LogFileClass.h"

namespace {
struct Uploads {
    Q_DECLARE_TR_FUNCTIONS(Uploads)
};

/// It ends with the touch screen, and so do its uploads.
FileUploader& uploader() {
    // The QPointer turns null when the prompt deletes its child, so the next upload makes a new
    // uploader.
    static QPointer<FileUploader> uploader;
    if (uploader == nullptr) uploader = new FileUploader(&prompt());
    return *uploader;
}

void reportFailure(const QString& reason, bool wasRefused = false) {
    engineLog.Write("Upload Error: " + reason, LogCode::Software);
    prompt().showMessage(
        wasRefused
            ? Uploads::tr(
                  "Connection Refused.\nCheck SETUP|SYSTEM|ADVANCED and set Web Access to YES on receiving device.")
            : Uploads::tr("Upload Error: %1").arg(reason));
}

void upload(const QString& path, const QString& url, const QString& waitText) {
    engineLog.Write("Uploading file:" + path + " To: " + url, LogCode::Software);
    QNetworkReply* const reply = uploader().upload(path, url, "application/x-gzip");
    if (reply == nullptr) return reportFailure(Uploads::tr("%1 cannot be read.").arg(path));
    // A time-out ends a reply with the same error as the operator's Cancel.
    const auto isCancelled = std::make_shared<bool>(false);
    // abort makes the reply finish, so a cancelled upload is also tidied up in the finished
    // handler below.
    const Prompt::Notice notice = prompt().showProgress(reply, waitText, [reply, isCancelled] {
        *isCancelled = true;
        reply->abort();
    });
    QObject::connect(reply, &QNetworkReply::uploadProgress, &uploader(), [notice](qint64 sent, qint64 total) {
        // Qt gives a total of -1 when the size is unknown, and that must not become a fraction.
        if (total > 0) prompt().setProgress(notice, static_cast<double>(sent) / static_cast<double>(total));
    });
    QObject::connect(reply, &QNetworkReply::finished, &uploader(), [=] {
        prompt().close(notice);
        // Deleted later, because the reply is still emitting this signal.
        reply->deleteLater();
        if (reply->error() == QNetworkReply::NoError || *isCancelled) return;
        reportFailure(reply->errorString(), reply->error() == QNetworkReply::ConnectionRefusedError);
    });
}
}  // namespace

void sendShowToConsole(QObject* asker) { PanelUtility_NetworkDeviceSelector::choose(asker, uploadShowToConsole); }

void uploadShowToConsole(const QString& row) {
    // A show that can't be saved isn't sent, since its file would lack the latest changes.
    if (ShowApi::showDirty() && !ShowApi::saveFile()) return;
    upload(ShowApi::currentShowPath(), "http://" + row.section(',', 0, 0) + "/upload.php",
           Uploads::tr("Sending show. Please wait."));
}
