#include "bramble_ui/widgets/Resources.h"

#include <QAudioDevice>
#include <QFontDatabase>
#include <QGuiApplication>
#include <QMediaDevices>
#include <QSoundEffect>

#include "core/LogFileClass.h"

namespace {
QPixmap loadIcon(const QString& path, QSize size) {
    QImage picture;
    if (!size.isEmpty()) picture.load(QString(path).replace(".png", "@2x.png"));
    if (picture.isNull() && !picture.load(path)) {
        engineLog.Write("Missing picture " + path, LogCode::Software);
        return {};
    }
    const qreal ratio = size.isEmpty() ? 1 : qGuiApp->devicePixelRatio();
    if (!size.isEmpty()) picture = picture.scaled(size * ratio, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    picture.setDevicePixelRatio(ratio);
    return QPixmap::fromImage(picture);
}

QString registerFont(const char* path) {
    return QFontDatabase::applicationFontFamilies(QFontDatabase::addApplicationFont(path)).value(0);
}
}  // namespace

QPixmap ui::icon(const QString& path, QSize size) {
    if (path.isEmpty()) return {};
    static std::map<std::tuple<QString, int, int>, QPixmap> icons;
    // No pixmap may outlive the application.
    if (icons.empty()) qAddPostRoutine([] { icons.clear(); });
    const auto [entry, isNew] = icons.try_emplace({path, size.width(), size.height()});
    if (isNew) entry->second = loadIcon(path, size);
    return entry->second;
}

QString ui::fontFamily(Typeface typeface) {
    static const std::array families = {registerFont(":/fonts/Varela-Regular.ttf"),
                                        registerFont(":/fonts/PatrickHand-Regular.ttf"),
                                        registerFont(":/fonts/Marker Felt.ttf")};
    return families[static_cast<std::size_t>(typeface)];
}

void ui::playClick(int encoder, bool isLow) {
    // Nobody sits before a screen that isn't there, and asking for the audio devices takes its time.
    static const bool canSound =
        QGuiApplication::platformName() != "offscreen" && !QMediaDevices::defaultAudioOutput().isNull();
    constexpr int encoderCount = 4;
    if (!canSound || encoder < 0 || encoder >= encoderCount) return;
    // Two voices for each sound: a fast turn clicks again before the last click has died.
    static std::array<QSoundEffect*, 2> voices[encoderCount][2];
    for (QSoundEffect*& voice : voices[encoder][isLow]) {
        if (voice == nullptr) {
            voice = new QSoundEffect(qApp);
            voice->setSource(QString("qrc:/sounds/WAV/Click%1%2.wav").arg(QChar('A' + encoder), isLow ? "Low" : ""));
        }
        if (!voice->isPlaying()) return voice->play();
    }
}
