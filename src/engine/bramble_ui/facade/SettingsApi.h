#pragma once

#include <QByteArray>
#include <QMap>
#include <QString>
#include <functional>

#include "bramble_ui/facade/FacadeCore.h"

/// The console's settings that the touch screen owns. Getters cost nothing; a setter that changes one writes it to the
/// settings store and puts it into effect.
class SettingsApi {
  public:
    static bool slidersRunMemories();
    static void setSlidersRunMemories(bool isOn);
    static bool recordChangesOnly();
    static void setRecordChangesOnly(bool isOn);
    static int fixtureGridZoomLevel();
    static void setFixtureGridZoomLevel(int level);
    static double pinFadeTime();
    static void setPinFadeTime(double seconds);

    /// Their names by their locale codes.
    static QMap<QString, QString> languages();
    static int uiLanguageIndex();
    /// Shows with the next start.
    static void setUiLanguageIndex(int index);
    static int helpLanguageIndex();
    static void setHelpLanguageIndex(int index);

    // The universe, from 0, that a protocol gives to the console's first one; -1 switches it off.
    static int quillnetOffset();
    static void setQuillnetOffset(int offset);
    static int artnetOffset();
    static void setArtnetOffset(int offset);
    static int e131Offset();
    static void setE131Offset(int offset);
    static int securesACNOffset();
    static void setSecuresACNOffset(int offset);

    static quint8 sACNPriority();
    static void setsACNPriority(quint8 priority);
    static QByteArray securesACNKey();
    /// Until the program ends.
    static void setSecuresACNKey(const QByteArray& key);

    /// What is set of the DMX input meanwhile takes effect in one go. One by one, with the disk between them, the
    /// settings would play memories that nobody has chosen.
    static void changeDMXIn(const std::function<void()>& set);
    /// 0 is off.
    static int dmxInProtocol();
    static void setDMXInProtocol(int protocol);
    static int dmxInUniverse();
    static void setDMXInUniverse(int universe);
    static int dmxInPage();
    static void setDMXInPage(int page);
    /// Its page may have another place in the list now.
    static void followDMXInPage();
    /// The memory of the universe's first channel.
    static int dmxInOffset();
    static void setDMXInOffset(int memory);
    /// 0 faders, 1 buttons.
    static int dmxInMode();
    static void setDMXInMode(int mode);

    static bool allowEthernetAPIConnections();

    // --- For the EngineInterface alone ---

    /// Settings that are missing are written with their defaults.
    static void loadSettings();
    static QString uiLanguage();
};
