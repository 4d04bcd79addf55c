#pragma once

#include <map>
#include <utility>

#include "playback/undo/UndoRecordClass.h"

/// What each session can undo in the open show. An operation that closes the show can't be undone.
struct UndoHistory {
    UndoHistory() = default;
    ~UndoHistory();
    UndoHistory(const UndoHistory&) = delete;
    UndoHistory& operator=(const UndoHistory&) = delete;

    std::map<std::pair<Handle, LastEdit>, UndoRecordClass> records;
};
