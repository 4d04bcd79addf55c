#include "core/SettingsStore.h"

#include <QSettings>

namespace {
class Store : public QSettings {
  public:
    explicit Store(QSettings::Scope scope = QSettings::UserScope)
        : QSettings(QSettings::IniFormat, scope, "Meridax", "2.0") {
        setFallbacksEnabled(false);
    }
    /// The value is on the disk afterwards; one that is there already costs no writing.
    bool Put(const QString& key, const QVariant& newValue) {
        if (contains(key) && value(key).toString() == newValue.toString()) return true;
        setValue(key, newValue);
        sync();
        return status() == QSettings::NoError;
    }
};
}  // namespace

bool GetSettingUInt(const QString& key, unsigned& value) {
    const Store store;
    value = store.value(key).toUInt();
    return store.contains(key);
}

bool GetSettingInt(const QString& key, int& value) {
    const Store store;
    value = store.value(key).toInt();
    return store.contains(key);
}

bool GetSettingBool(const QString& key, bool& value) {
    const Store store;
    value = store.value(key).toBool();
    return store.contains(key);
}

void SetSettingUInt(const QString& key, unsigned value) { Store().Put(key, value); }

void SetSettingBool(const QString& key, bool value) { Store().Put(key, value); }

QVariant GetSetting(const QString& key) { return Store().value(key); }

void SetSetting(const QString& key, const QVariant& value) { Store().Put(key, value); }

void RemoveSetting(const QString& key) { Store().remove(key); }

QVariant GetMachineSetting(const QString& key) {
    const Store own;
    return own.contains(key) ? own.value(key) : Store(QSettings::SystemScope).value(key);
}

bool SetMachineSetting(const QString& key, const QVariant& value) {
    if (!Store(QSettings::SystemScope).Put(key, value)) return Store().Put(key, value);
    RemoveSetting(key);
    return true;
}
