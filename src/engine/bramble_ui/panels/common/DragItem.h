#pragma once

#include <QString>
#include <optional>

#include "bramble_ui/facade/RecordSource.h"

class QMimeData;

/// A memory or a cue on its way from one widget to another, which carry it as the text "kind:name:list:item".
struct DragItem {
    static constexpr char memoryKind[] = "memory";

    /// Nothing unless the text has exactly these four fields, so nothing for a name with a colon.
    static std::optional<DragItem> read(const QMimeData* data);

    RecordSource source;
    QString name;
};
