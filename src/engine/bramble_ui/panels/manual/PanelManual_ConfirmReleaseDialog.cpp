/*
 * Puts a question with three buttons before the user and answers with a signal. Touches and
 * console keys meet in buttonDown. OK only emits releaseConfirmed and leaves the release to
 * whoever listens, whereas "Rel. All" asks a second question and then calls the release itself
 * before it emits the same signal.
 */
#include "bramble_ui/panels/manual/PanelManual_ConfirmReleaseDialog.h"

#include <QGraphicsSimpleTextItem>

#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/panels/manual/ToolKeys.h"
#include "bramble_ui/prompts/Prompt.h"
#include "core/LogFileClass.h"

PanelManual_ConfirmReleaseDialog::PanelManual_ConfirmReleaseDialog(BasePanel* rootPanel, const QRectF& rect,
                                                                   QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setRightWidth(iconButtonSize);
}

void PanelManual_ConfirmReleaseDialog::build() {
    auto* const question = new QGraphicsSimpleTextItem(tr("Release all active Cues and Memories?"), mainRegion());
    question->setFont(theme().font22px);
    question->setBrush(theme().valueColor);
    // An item is placed by its origin, so the text's own centre is subtracted: a region centred on
    // x 300 and a text centred on 100 give x 200.
    question->setPos(mainRegion()->rect().center() - question->boundingRect().center());

    const qreal bottom = rightRegion()->height() - iconButtonSize;
    addIconButton(this, rightRegion(), {0, bottom}, {":/images/icons/ok.png", tr("OK"), "done", "Release OK"});
    addIconButton(this, rightRegion(), {0, bottom - iconButtonSize},
                  {":/images/icons/cancel.png", tr("Cancel"), "cancel", "Release Cancel"});
    // An empty position is the top corner, which keeps this button apart from OK and Cancel,
    // stacked at the bottom.
    addIconButton(this, rightRegion(), {}, {":/images/icons/advanced.png", tr("Rel. All"), "panic", "Release All"});
}

void PanelManual_ConfirmReleaseDialog::activate(QVariant context) {
    BasePanel::activate(context);
    consoleDisplay->setKeyLight(ConsoleKey::release, theme().ledRed, Blink::steady);
    lightToolEncoders(false);
    engineLog.Write("Confirm release dialog", LogCode::Control);
}

void PanelManual_ConfirmReleaseDialog::buttonDown(QVariant value) {
    // The edit key stands in for OK, and the release key, lit by activate, for Cancel.
    if (sameId(value, "done") || sameId(value, ConsoleKey::edit)) emit releaseConfirmed();
    if (sameId(value, "cancel") || sameId(value, ConsoleKey::release)) emit releaseCancelled();
    if (sameId(value, "panic")) askForPanicRelease();
}

void PanelManual_ConfirmReleaseDialog::askForPanicRelease() {
    const QStringList lines{tr("Release All will turn everything off."), tr("It may get dark."), tr("Are you sure?")};
    prompt().askYesNo(this, lines.join('\n'), [this] {
        // The release goes first, so listeners are told only after it has been called for.
        ProgrammerApi::panicRelease();
        emit releaseConfirmed();
    });
}
