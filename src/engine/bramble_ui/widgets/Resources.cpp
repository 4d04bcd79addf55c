#include "bramble_ui/widgets/Resources.h"

#include <stdlib.h>
#include <unistd.h>

#include <QAudioDevice>
#include <QFontDatabase>
#include <QGuiApplication>
#include <QMediaDevices>
#include <QSoundEffect>
#include <QThread>
#include <atomic>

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

/// They have a thread of their own, for Qt waits without end for a sound device that has just been pulled out.
class Clicks : public QObject {
  public:
    static constexpr int encoderCount = 4;

    Clicks() {
        moveToThread(thread_ = new QThread);
        connect(thread_, &QThread::finished, this, &QObject::deleteLater);
        thread_->start();
        qAddPostRoutine(end);
    }
    /// Silent while the last one still waits.
    void play(int encoder, bool isLow) {
        if (isBusy_.exchange(true)) return;
        QMetaObject::invokeMethod(this, [=, this] {
            playNow(encoder, isLow);
            isBusy_ = false;
        });
    }

  private:
    void playNow(int encoder, bool isLow) {
        const QAudioDevice device = QMediaDevices::defaultAudioOutput();
        if (device.isNull()) return;
        for (QSoundEffect*& voice : voices_[encoder][isLow]) {
            if (voice != nullptr && voice->audioDevice() != device) delete std::exchange(voice, nullptr);
            if (voice == nullptr) {
                voice = new QSoundEffect(device, this);
                voice->setSource(
                    QString("qrc:/sounds/WAV/Click%1%2.wav").arg(QChar('A' + encoder), isLow ? "Low" : ""));
            }
            if (!voice->isPlaying()) return voice->play();
        }
    }
    static void end() {
        thread_->quit();
        if (thread_->wait(std::chrono::milliseconds(500))) return;
        // All is done but for the end of Qt's own objects, which would wait for the device, too.
        on_exit([](int status, void*) { _exit(status); }, nullptr);
    }

    static inline QThread* thread_ = nullptr;
    std::atomic<bool> isBusy_ = false;
    /// Two for each sound: a fast turn clicks again before the last click has died.
    std::array<QSoundEffect*, 2> voices_[encoderCount][2] = {};
};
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
    // Nobody sits before a screen that isn't there.
    static const bool hasScreen = QGuiApplication::platformName() != "offscreen";
    if (!hasScreen || encoder < 0 || encoder >= Clicks::encoderCount) return;
    static Clicks* const clicks = new Clicks;  // it goes with its thread
    clicks->play(encoder, isLow);
}
