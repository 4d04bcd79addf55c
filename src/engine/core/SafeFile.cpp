#include "core/SafeFile.h"

#include <QSaveFile>

bool ReplaceFile(const QString& path, QByteArrayView contents) {
    QSaveFile file(path);
    return file.open(QIODevice::WriteOnly) && file.write(contents.data(), contents.size()) == contents.size() &&
           file.commit();
}
