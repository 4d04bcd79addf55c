/*
 * Makes the parts that list panels share: a text item as wide as the main region, lines cut to fit
 * it, and a row of four equal buttons that report to the panel's buttonDown.
 */
#include "bramble_ui/panels/utility/ListParts.h"

#include <QTextDocument>

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"

QGraphicsTextItem* addListText(BasePanel* panel) {
    auto* const text = new QGraphicsTextItem(panel->mainRegion());
    text->setTextWidth(panel->mainWidth());
    text->setFont(theme().font14px);
    text->setDefaultTextColor(theme().valueColor);
    return text;
}

// The list must have its font and width already. With a width of 400, margins of 4 and 92 for the
// other text, 300 are left.
QString elidedForList(const QGraphicsTextItem* list, const QString& text, const QString& besides) {
    const QFontMetricsF font(list->font());
    const qreal room = list->textWidth() - 2 * list->document()->documentMargin() - font.horizontalAdvance(besides);
    return font.elidedText(text, Qt::ElideMiddle, room);
}

void addChoiceFooter(BasePanel* panel) {
    // Comes first, because the buttons take their height from the footer.
    panel->setFooterHeight(60);
    auto* const footer = panel->footerRegion();
    const QSizeF size(footer->width() / 4, footer->height());
    const auto addButton = [&](int place, const QString& text, const char* value) {
        auto* const button = new GraphicsButton({QPointF(place * size.width(), 0), size}, footer, text, value);
        QObject::connect(button, &GraphicsButton::buttonDown, panel, &BasePanel::buttonDown);
        return button;
    };
    // Up and Down are made in any case and just hidden, so Cancel and OK keep their places.
    addButton(0, BasePanel::tr("Up"), "up")->setVisible(editionFlag);
    addButton(1, BasePanel::tr("Down"), "down")->setVisible(editionFlag);
    addButton(2, BasePanel::tr("Cancel"), "cancel");
    addButton(3, BasePanel::tr("OK"), "ok");
}
