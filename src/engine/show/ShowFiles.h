#pragma once

#include <QString>
#include <atomic>
#include <set>
#include <vector>

#include "core/Handle.h"

// The show as a file. At most one show is open; opening or making one closes the one before. Every thread may call
// these. They take the engine lock, but not while they wait for a disk: a caller that holds it waits with it.
// Error texts are empty on success.

/// The full path of the open show's file; empty for a show that was never saved. Guarded by the engine lock.
inline QString currentShowPath;
/// Moves with every show that opens and every save, for two of them may bear the same second. Guarded likewise.
inline int showFileEdition = 0;

// The bare change of shows, which gives up what is unsaved. Whoever works for an operator calls ChangeShow.
void NewShow();
/// A damaged file leaves the open show as it is.
QString OpenShow(const QString& path);
void CloseShow();

// --- Saving, in ShowSaving.cpp ---

/// Saves under the show's own path, or under another that becomes its own; a file that has that name is kept under
/// another. A failure leaves the old file as it was, and reaches the operator. The show still counts as modified; its
/// changes go into a checkpoint beside it, or in the home folder. `reason` then gets what the system said.
QString SaveShow(const QString& path = {}, QString* reason = nullptr);
/// The same for a show that may have no file yet, and gets one.
QString SaveShowInFile();
/// And without waiting. Of automatic saves only the first that fails is told.
void StartSave(bool isAutomatic = false, const QString& path = {});
/// For a show that opens: what somebody puts in its file's place from now on is kept under another name.
void NoteShowFile(const QString& path);
/// Before the open show goes: saves its changes. The engine alone, which leaves saving to its operator, and a stand-by
/// that follows write them into a checkpoint that stays. False when no place took them; the problem is empty when the
/// show has them, or its operator knows where they are.
bool KeepOpenShow(QString* problem);

/// Keeps the unsaved changes in a file beside the show until it is saved, and adds a numbered copy. This only copies
/// the show into memory, the rest happens beside the engine. Returns the path of the file; empty when no show runs.
QString WriteCheckpoint();
/// Called by every tick: writes a checkpoint when the oldest change that no numbered copy holds has waited for one as
/// long as the show allows, whether it was saved meanwhile or not.
void KeepCheckpoints();
/// A checkpoint was due, and the touch screen is to save.
inline std::atomic<bool> isSaveDue = false;

// --- Looking into other shows ---

// Groups of the import dialog that are no lists or pages of the file.
inline constexpr Handle patchImportGroup(0x01002101);
inline constexpr Handle profileImportGroup(0x01002102);
inline constexpr Handle stationImportGroup(0x01002103);
inline constexpr Handle roomImportGroup(0x01002104);

/// What the open show could take over from a file, in the order in which the import dialog shows it.
struct ShowImportList {
    std::vector<Handle> handles;
    /// The first character is the kind of the entry, 1 for a group and 2 for an item.
    std::vector<QString> texts;
    /// The looks among them whose page and number the open show has too.
    std::set<Handle> known;
};
QString BuildShowImportList(const QString& path, ShowImportList& list);

/// What becomes of imported looks and profiles that the open show has already.
enum class ImportMode {
    Merge,     ///< looks go to the page of the same name and replace the values there; profiles replace theirs
    NewPages,  ///< all are added
};
/// Takes over entries of that list; cues always go to new lists. A damaged file changes nothing. `memoryPages` gets the
/// pages here that stand for the other show's, in their order there. In ShowImport.cpp.
QString ImportShowFile(const QString& path, ImportMode mode, const std::vector<Handle>& chosen,
                       std::vector<Handle>* memoryPages = nullptr);
