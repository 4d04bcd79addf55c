#pragma once

#include <QString>

#include "bramble_ui/facade/FacadeCore.h"

struct NextShow;

/// Opening and saving shows. Whatever fails, a show runs afterwards, and the operator hears of it by messageRaised.
class ShowApi {
  public:
    /// Made when missing.
    static QString showsFolder();
    /// In the shows folder, whatever the name holds.
    static QString pathOfShow(const QString& name);

    /// Without folder and extension; it stays when the show closes.
    static QString currentShowName();
    /// The file that the engine has open; for a show without one, the file that its first save makes.
    static QString currentShowPath();
    /// What was wrong with the file of the last opening; empty when nothing was.
    static QString showOpenError();

    static bool showDirty();
    /// The last save of the changes has failed; the operator was told where they are.
    static bool isSaveFailing();

    /// Opens the file of the open show again, or of the one that closeShow has closed.
    static void openShow(bool keepsPlayback = false);
    /// Saves them, or puts them where there is room. False when no place took them.
    static bool keepChanges();
    /// Keeps the changes first. False when that failed; the show then stays open.
    static bool closeShow();
    /// Opens a copy of that file in the shows folder; one of the older format is converted. A file that is damaged, or
    /// can't be copied, leaves the open show playing and all files where they are.
    static void openShowFile(const QString& path);
    /// Makes the file of a new show, without a template a default one, and opens it.
    static bool newShowFromTemplate(const QString& name, const QString& templatePath);
    /// Doesn't wait for the disk.
    static void startSave();
    static bool saveFile();
    /// A show that has the name is moved aside.
    static bool saveCurrentShowAs(const QString& name);
    /// The copy is complete before the file that has its name is moved aside.
    static bool copyShowFile(const QString& from, const QString& to);

    /// What the opening of the first show had to say, for the screen that came after it.
    static QString takeStartMessage();

    struct Location {
        QString name;
        double latitude = 0;
        double longitude = 0;
    };
    static Location location();
    /// What the console sets by itself is no change of the show.
    static void setLocation(double latitude, double longitude, const QString& name, bool isChange = true);

    // --- For the EngineInterface alone ---

    /// The show that the program was started with, else the last one.
    static void openFirstShow(bool cleanStart);
    /// Takes note of a show that has opened, whoever opened it. Where that was the operator, its playlists come under
    /// the faders of their sides.
    static void followShow(bool takesFaders = false);
    /// Saves when the tick has written a checkpoint.
    static void autoSave();

  private:
    static bool changeShow(const NextShow& next);
};
