#pragma once

#include <QString>

#include "bramble_ui/facade/FacadeCore.h"

/// Opening and saving shows. Whatever fails, a show runs afterwards, and the operator hears of it by messageRaised.
class ShowApi {
  public:
    /// Made when missing.
    static QString showsFolder();
    /// In the shows folder, whatever the name holds.
    static QString pathOfShow(const QString& name);

    /// Without folder and extension; it stays when the show closes.
    static QString currentShowName();
    /// In the shows folder, unless a switch of the program or a script opened a show elsewhere.
    static QString currentShowPath();
    /// What was wrong with the file of the last opening; empty when nothing was.
    static QString showOpenError();

    static bool showDirty();

    /// Opens the file of the current name; failing that the show before, or a default show.
    static void openShow();
    /// Saves the show first when it has changes. False when that failed; the show then stays open.
    static bool closeShow();
    /// Closes the show, and opens a copy of that file in the shows folder; one of the older format is converted. A
    /// file that is damaged, or can't be copied, leaves the open show playing and all files where they are.
    static void openShowFile(const QString& path);
    /// Makes the file of a new show, without a template a default one, and opens it.
    static bool newShowFromTemplate(const QString& name, const QString& templatePath);
    static bool saveFile();
    static bool saveCurrentShowAs(const QString& name);
    /// The copy is complete before the file that has its name is moved aside.
    static bool copyShowFile(const QString& from, const QString& to);
    /// Gives the file a name with the date in it. False when it is still in the way.
    static bool moveAsideExistingFile(const QString& path);

    struct Location {
        QString name;
        double latitude = 0;
        double longitude = 0;
    };
    static Location location();
    static void setLocation(double latitude, double longitude, const QString& name);

  protected:
    /// The show that the program was started with, else the last one.
    static void openFirstShow(bool cleanStart);
    /// Takes note of a show that has opened, whoever opened it.
    static void followShow();
    /// Saves changes that have waited as long as the show allows.
    static void autoSave();
};
