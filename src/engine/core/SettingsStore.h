#pragma once

#include <QString>
#include <QVariant>

// The settings of this console, in one INI file of the user's. Each operation reads or writes that file at once;
// nothing is cached, and a write is on disk when it returns. Any thread may call them.
// When the disk has no room for a change, the file stays as it was.
// The getters say whether the key is there; a missing key leaves 0 or false, and the caller puts its own default.

bool GetSettingUInt(const QString& key, unsigned& value);
bool GetSettingInt(const QString& key, int& value);
bool GetSettingBool(const QString& key, bool& value);
/// "true", "yes", "on" and numbers but 0; whatever else a hand has written there is off.
bool IsSwitchedOn(const QVariant& stored);
void SetSettingUInt(const QString& key, unsigned value);
void SetSettingBool(const QString& key, bool value);
/// A value of any other kind; invalid when the key is missing.
QVariant GetSetting(const QString& key);
void SetSetting(const QString& key, const QVariant& value);
/// With all keys below it, as those of an array.
void RemoveSetting(const QString& key);
void ClearSettings();

// Settings of the machine, for all its users. A user who may not change the machine's file gets a value of his own,
// which then goes before it.

QVariant GetMachineSetting(const QString& key);
/// False when the value could be stored nowhere.
bool SetMachineSetting(const QString& key, const QVariant& value);
