#pragma once

#include <QPixmap>
#include <QString>

/// The pictures, fonts and sounds that are compiled into the program. For the GUI thread; each is loaded once.
namespace ui {

/// A picture of resources/icons.tsv, by its path with or without the slash behind the colon. With a size it is fitted
/// into so many logical pixels, sharp on the screen's own; without, it has the table's size and a pixel ratio of 1.
/// A missing one is a null pixmap and one line in the log.
QPixmap icon(const QString& path, QSize size = {});

enum class Typeface { Text, Handwriting, Marker };
/// The first call registers all three with the application.
QString fontFamily(Typeface typeface);

/// The click of encoder 0 to 3; the low one is for a turn to the left. Silent without an audio device.
void playClick(int encoder, bool isLow);

}  // namespace ui
