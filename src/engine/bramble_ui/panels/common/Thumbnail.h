#pragma once

#include <QPixmap>

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"
#include "bramble_ui/widgets/UiTheme.h"

/// The size of the picture that a button of an aerial view shows.
inline QSize thumbnailSize(const GraphicsItemRoundedRect& button) { return (button.rect().size() * 0.75).toSize(); }

/// Black, and as sharp as the screen.
inline QPixmap blankThumbnail(QSize size) {
    const qreal density = consoleDisplay->devicePixelRatioF();
    QPixmap picture(size * density);
    picture.setDevicePixelRatio(density);
    picture.fill(theme().backgroundColor);
    return picture;
}
