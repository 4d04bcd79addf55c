#pragma once

#include <QStringList>
#include <memory>

#include "records/ShowSettings.h"
#include "show/ShowHeaderClass.h"

/// The open show: its settings, and all its objects through their pools and the output devices, which are made for it
/// and deleted with it. Guarded by the engine lock.
class ShowFileClass {
  public:
    /// An empty show without pools, to be filled by one of the next two.
    ShowFileClass();
    ~ShowFileClass();
    ShowFileClass(const ShowFileClass&) = delete;
    ShowFileClass& operator=(const ShowFileClass&) = delete;

    /// Makes it a new show.
    void CreateContent();
    /// Takes over the first record of a file, and makes the pools ready for the records that follow.
    void TakeHeader(ShowHeaderClass&& header);
    /// The first record for a file of this show.
    ShowHeaderClass MakeHeader() const;

    ShowSettings settings;
    std::array<std::int16_t, 3> fileVersion = {};  ///< of the program that wrote the file
    std::int32_t earlierSaveTime = 0;              ///< of the save before the one that wrote the file

    // What becomes of its files.
    QStringList checkpoints;        ///< those that it wrote itself; one left by a crash is not its own
    bool keepsCheckpoints = false;  ///< they hold what no save took, so they stay when it closes
    bool hasBackup = false;         ///< the file as it was when the show opened is kept beside it
    bool isLastShow = false;        ///< the next start opens it
    bool isCopyOfMain = false;      ///< fetched by a stand-by from its main console

  private:
    static void CreatePools(const ShowHeaderClass& counters);
    static void DeletePools();
};

/// Null while no show is open.
inline std::unique_ptr<ShowFileClass> openShow;
