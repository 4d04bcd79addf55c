/*
 * Opens a file dialog without blocking and passes the chosen path to a callback. Both public
 * functions share `openDialog`, and the one for folders adds an answer for cancelling.
 */
#include "bramble_ui/panels/common/FileDialogs.h"

#include <QFileDialog>

#include "bramble_ui/frame/ConsoleDisplay.h"

namespace {
QFileDialog* openDialog(QObject* asker, const QString& title, const QString& folder, const QString& filter,
                        QFileDialog::FileMode mode, std::function<void(const QString&)> chosen) {
    auto* const dialog = new QFileDialog(consoleDisplay, title, folder, filter);
    dialog->setObjectName("fileDialog");
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setOption(QFileDialog::DontUseNativeDialog);
    dialog->setFileMode(mode);
    dialog->setOption(QFileDialog::ShowDirsOnly, mode == QFileDialog::Directory);
    // The dialog's parent is the console display, so the end of the asker has to be tied to it by
    // hand.
    QObject::connect(asker, &QObject::destroyed, dialog, &QObject::deleteLater);
    // With the asker as context, no answer comes after it is gone. `value(0)` gives an empty
    // string if nothing is selected.
    QObject::connect(dialog, &QDialog::accepted, asker, [=] { chosen(dialog->selectedFiles().value(0)); });
    dialog->open();
    return dialog;
}
}  // namespace

void askForFile(QObject* asker, const QString& title, const QString& folder, const QString& filter,
                std::function<void(const QString&)> chosen) {
    openDialog(asker, title, folder, filter, QFileDialog::ExistingFile, std::move(chosen));
}

void askForFolder(QObject* asker, const QString& title, const QString& folder,
                  std::function<void(const QString&)> answered) {
    // `answered` is copied here, not moved, because the rejection below needs it too.
    const QFileDialog* const dialog = openDialog(asker, title, folder, {}, QFileDialog::Directory, answered);
    QObject::connect(dialog, &QDialog::rejected, asker, [answered] { answered({}); });
}
