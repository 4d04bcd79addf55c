#include <QDir>
#include <QSettings>
#include <QTemporaryFile>

#include "core/SafeFile.h"
#include "core/SettingKeys.h"

namespace {
/// A file of settings. Qt reads it, but never writes it: on a full disk it would put an empty file in its place.
/// Reading doesn't wait for a change on its way to the disk, for the network's thread reads here, too.
class Store {
  public:
    explicit Store(QSettings::Scope scope = QSettings::UserScope)
        : file_(QSettings::IniFormat, scope, "Meridax", "2.0") {
        file_.setFallbacksEnabled(false);
    }
    QVariant value(const QString& key) const { return file_.value(key); }
    bool contains(const QString& key) const { return file_.contains(key); }

    /// The value is on the disk afterwards; one that is there already costs no writing.
    bool Put(const QString& key, const QVariant& newValue) {
        const std::scoped_lock guard(oneAtATime_);
        file_.sync();  // with what another thread has just changed
        if (contains(key) && IsSame(value(key), newValue)) return true;
        return Change([&](QSettings& settings) { settings.setValue(key, newValue); });
    }
    /// With all keys below it; an empty key stands for all.
    void Remove(const QString& key) {
        const std::scoped_lock guard(oneAtATime_);
        file_.sync();
        const auto isMeant = [&](const QString& own) {
            return key.isEmpty() || own == key || own.startsWith(key + '/');
        };
        if (std::ranges::any_of(file_.allKeys(), isMeant)) Change([&](QSettings& settings) { settings.remove(key); });
    }

  private:
    /// The file gives numbers and switches back as texts.
    static bool IsSame(const QVariant& stored, const QVariant& wanted) {
        return stored == wanted || (stored.typeId() == QMetaType::QString && stored.toString() == wanted.toString() &&
                                    !wanted.toString().isEmpty());
    }
    bool Change(const std::function<void(QSettings&)>& edit);

    static inline std::mutex oneAtATime_;  ///< for changes
    QSettings file_;
};

/// Makes the new file beside the old one, and puts it in its place only when it is whole.
bool Store::Change(const std::function<void(QSettings&)>& edit) {
    const QFileInfo old(file_.fileName());
    QDir().mkpath(old.path());
    QTemporaryFile reserved(old.filePath() + ".XXXXXX");  // readable by its owner alone: settings hold keys
    if (!reserved.open()) return false;
    qsizetype keys = 0;
    {
        QSettings settings(reserved.fileName(), QSettings::IniFormat);
        for (const QString& key : file_.allKeys()) settings.setValue(key, value(key));
        edit(settings);
        keys = settings.allKeys().size();
    }
    QFile written(reserved.fileName());
    if (!written.open(QIODevice::ReadWrite)) return false;
    const QByteArrayList lines = written.readAll().split('\n');
    if (std::count_if(lines.begin(), lines.end() - 1, [](const QByteArray& line) { return line.contains('='); }) !=
        keys) {
        return false;
    }
    if (file_.scope() == QSettings::SystemScope)
        written.setPermissions(written.permissions() | QFile::ReadGroup | QFile::ReadOther);
    // Qt reads a file again only when its size or time is another one.
    if (old.exists() && written.fileTime(QFile::FileModificationTime) <= old.lastModified()) {
        written.setFileTime(old.lastModified().addMSecs(1), QFile::FileModificationTime);
    }
    return MoveOver(written.fileName(), old.exists() ? old.canonicalFilePath() : old.filePath());
}
}  // namespace

// One reading each: another thread may change the file between two.

bool GetSettingUInt(const QString& key, unsigned& value) {
    const QVariant stored = GetSetting(key);
    value = stored.toUInt();
    return stored.isValid();
}

bool GetSettingInt(const QString& key, int& value) {
    const QVariant stored = GetSetting(key);
    value = stored.toInt();
    return stored.isValid();
}

bool GetSettingBool(const QString& key, bool& value) {
    const QVariant stored = GetSetting(key);
    value = IsSwitchedOn(stored);
    return stored.isValid();
}

bool IsSwitchedOn(const QVariant& stored) {
    if (stored.typeId() != QMetaType::QString) return stored.toBool();
    const QString text = stored.toString().trimmed().toLower();
    return text == "true" || text == "yes" || text == "on" || text.toDouble() != 0;
}

void SetSettingUInt(const QString& key, unsigned value) { Store().Put(key, value); }

void SetSettingBool(const QString& key, bool value) { Store().Put(key, value); }

QVariant GetSetting(const QString& key) { return Store().value(key); }

void SetSetting(const QString& key, const QVariant& value) { Store().Put(key, value); }

void RemoveSetting(const QString& key) { Store().Remove(key); }

void ClearSettings() { Store().Remove({}); }

QVariant GetMachineSetting(const QString& key) {
    const QVariant own = GetSetting(key);
    return own.isValid() ? own : Store(QSettings::SystemScope).value(key);
}

bool SetMachineSetting(const QString& key, const QVariant& value) {
    if (!Store(QSettings::SystemScope).Put(key, value)) return Store().Put(key, value);
    RemoveSetting(key);
    return true;
}
