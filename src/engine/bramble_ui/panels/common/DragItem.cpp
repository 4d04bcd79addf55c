/*
 * Turns the text of a drop back into a record source and a name.
 */
#include "bramble_ui/panels/common/DragItem.h"

#include <QMimeData>

std::optional<DragItem> DragItem::read(const QMimeData* data) {
    const QStringList fields = data->text().split(':');
    if (fields.size() != 4) return std::nullopt;
    const QString word = fields[0].toLower();
    // The beginning is enough for a cue, so "PlaylistItem2" is one too; a word not known here
    // means the programmer.
    const int kind = word == memoryKind                ? RecordSource::memory
                     : word.startsWith("playlistitem") ? RecordSource::cue
                                                       : RecordSource::programmer;
    return DragItem{{kind, fields[2].toInt(), fields[3].toInt()}, fields[1]};
}
