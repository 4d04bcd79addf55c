#pragma once

#include <QObject>

class QNetworkAccessManager;
class QNetworkReply;

/// Posts a file to a web server as a multipart form, with the user's registration from the settings. The form is put
/// together by hand: the receivers expect exactly this framing.
class FileUploader : public QObject {
  public:
    explicit FileUploader(QObject* parent);

    /// Null when the file cannot be read; nothing is sent then.
    QNetworkReply* upload(const QString& filePath, const QString& url, const QString& contentType);

  private:
    QNetworkAccessManager* const network_;
};
