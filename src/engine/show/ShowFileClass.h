#pragma once

#include <memory>

#include "records/ShowSettings.h"

/// The open show: its settings and, through the pools that live as long as it does, all its objects. Guarded by the
/// engine lock.
class ShowFileClass {
  public:
    ShowFileClass();
    ~ShowFileClass();
    ShowFileClass(const ShowFileClass&) = delete;
    ShowFileClass& operator=(const ShowFileClass&) = delete;

    ShowSettings settings;
};

/// Null while no show is open.
inline std::unique_ptr<ShowFileClass> openShow;
