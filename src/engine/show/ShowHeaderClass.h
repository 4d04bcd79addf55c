#pragma once

#include <vector>

#include "records/FileObjectClass.h"
#include "records/ShowSettings.h"

/// The first record of a show file: the show's settings, the order of its lists and pages, and how far its pools have
/// given out their handles. It is made for one writing or reading; the open show keeps what it read.
class ShowHeaderClass : public FileObjectClass {
  public:
    /// The path is that of the file it is read from.
    explicit ShowHeaderClass(const QString& path = {}) : FileObjectClass("!KRD", 0), path_(path) {}

    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    struct Pool {
        std::int32_t count = 0;
        Handle nextHandle;
    };
    struct ListPool : Pool {
        std::vector<Handle> order;
    };

    ShowSettings settings;
    ListPool cueLists, lookPages, timeEventPages, variablePages;
    Pool cues, looks, effects, timeEvents, variables;

    /// Of the program that wrote the file: major, minor and build number of its file format.
    std::array<std::int16_t, 3> fileVersion = ownFileVersion;

    static constexpr std::array<std::int16_t, 3> ownFileVersion = {1, 2003, 1};

  private:
    bool TransferUpToVersion(ShowFileStream& stream);
    bool TransferRest(ShowFileStream& stream);
    QString CheckFileVersion() const;
    void ReplaceOldValues();

    QString path_;
};
