/*
 * Lays out a grid of operation buttons, each of which opens a chooser with the variants of that
 * operation. A chosen variant runs as a chain of callbacks: a name or a file is asked for, some
 * variants ask for a yes, and then the work is done. Creating, opening and saving go through
 * workBehind(), which keeps a wait notice up and refreshes the name of the current show. Import
 * and deletion use two popups that are built once and stay hidden until needed.
 */
#include "bramble_ui/panels/setup/PanelSetup_ShowFile.h"

#include <QTimer>

#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/facade/ShowFolderApi.h"
#include "bramble_ui/panels/common/FileDialogs.h"
#include "bramble_ui/panels/utility/PanelUtility_FileChooser.h"
#include "bramble_ui/panels/utility/PanelUtility_ShowImportSelectItems.h"
#include "bramble_ui/panels/utility/Uploads.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"

void PanelSetup_ShowFile::build() {
    currentShowLabel_ = new QGraphicsSimpleTextItem(mainRegion());
    currentShowLabel_->setBrush(theme().valueColor);
    currentShowLabel_->setFont(theme().font18px);

    // Without a template file on disk the path is empty, which is also what New Default Show
    // passes, so both choices then make the same show.
    const auto fromTemplate = [this] {
        const QString path = ShowFolderApi::defaultTemplatePath();
        createShow(QFile::exists(path) ? path : QString());
    };
    addOperation("NewShow", tr("Create New Show"),
                 {{"NewBlankShow", tr("New Default Show"), [this] { createShow({}); }},
                  {"TemplateInternal", tr("New Show From Template"), fromTemplate}});
    addOperation("OpenShow", tr("Open Show"),
                 {{"OpenShowInternal", tr("Open Show"), [this] { openShow(); }},
                  {"OpenBackupInternal", tr("Open Backup"), [this] { openShow(); }},
                  {}});
    addOperation("ImportfromShow", tr("Import from Show"),
                 {{"ImportInternal", tr("Import from Show"), [this] { importFromShow(); }}, {}});
    addOperation(
        "SaveShowAs", tr("Save Current Show As"),
        {{"SaveShowInternal", tr("Save Show with New Name"), [this] { saveUnderNewName(); }},
         {"CopyTemplateInternal", tr("Save Show as Template"), [this] { saveBehind(ShowFolderApi::saveAsTemplate); }},
         {"SendToNetwork", tr("Send to Network Device"), [this] { sendShowToConsole(this); }}});
    addOperation("CreateArchiveCopy", tr("Create Archive Copy"),
                 {{"ArchiveInternal", tr("Create Archive Copy Internal"), [this] { createArchiveCopy(); }}});
    addOperation("DeleteShow", tr("Delete A Show"),
                 {{"DeleteShow", tr("Delete Show"), [this] { chooseShowToDelete(); }},
                  {"DeleteAll", tr("Delete EVERYTHING Except Current Show"), [this] { deleteEverything(); }}});

    fileChooser_ = new PanelUtility_FileChooser(nullptr, rect(), this);
    importItems_ = new PanelUtility_ShowImportSelectItems(rootPanel(), rect(), this);
    // Both are hidden at once, because encoderTick() goes by their visibility to decide who gets
    // the ticks.
    for (BasePanel* const popup : std::initializer_list<BasePanel*>{fileChooser_, importItems_}) {
        popup->build();
        popup->hide();
    }
    // The chooser's one outcome is deletion; opening and importing ask for their file through
    // askForFile() instead.
    connect(fileChooser_, &PanelUtility_FileChooser::fileChosen, this, &PanelSetup_ShowFile::deleteShow);
    connect(fileChooser_, &PanelUtility_FileChooser::operationCancelled, this, [this] { fileChooser_->hide(); });
}

/// Three to a column. It acts on the release, or the finger would go on into the chooser.
void PanelSetup_ShowFile::addOperation(const QString& value, const QString& caption,
                                       std::vector<PanelUtility_LocationChooser::Choice> choices) {
    // Filled column by column: the fifth operation has count 4 and lands in column 1, row 1. The
    // columns start at 5% and 50% of the width, so the six operations of build() fill the grid,
    // and a seventh would start at 95% and run off the edge.
    const int column = operationCount_ / 3, row = operationCount_ % 3;
    ++operationCount_;
    const QRectF cell((0.05 + 0.45 * column) * mainWidth(), mainHeight() / 2 - 180 + 60 * row, 0.45 * mainWidth(), 60);
    // One pixel off each side leaves a gap of two between neighbours.
    auto* const button = new GraphicsButton(cell.adjusted(1, 1, -1, -1), mainRegion(), caption, value);
    auto* const chooser = new PanelUtility_LocationChooser(this, std::move(choices));
    chooser->build();
    connect(button, &GraphicsButton::buttonUp, chooser, [chooser] { chooser->show(); });
}

void PanelSetup_ShowFile::activate(QVariant) {
    lightEncoders(0);
    engineLog.Write("Enter PanelSetup_ShowFile ", LogCode::Setup);
    showName();
}

void PanelSetup_ShowFile::showName() {
    const QString text = tr("Current Show") + ": " + ShowApi::currentShowName();
    // Cutting in the middle keeps both the beginning and the end of a long name readable.
    currentShowLabel_->setText(
        QFontMetricsF(currentShowLabel_->font()).elidedText(text, Qt::ElideMiddle, mainWidth() - iconButtonSize));
}

void PanelSetup_ShowFile::encoderTick(QVariant encoder, int ticks) {
    // The file chooser has the first claim on the ticks. With neither popup up they are dropped,
    // as the panel itself has nothing to turn.
    if (fileChooser_->isVisible()) return fileChooser_->encoderTick(encoder, ticks);
    if (importItems_->isVisible()) importItems_->encoderTick(encoder, ticks);
}

void PanelSetup_ShowFile::askName(const QString& caption, const QString& initial,
                                  std::function<void(const QString&)> named) {
    prompt().askText(this, caption, initial, PanelFieldDataFormat::ShowName, [named](const QString& name) {
        // Blanks alone count as no name, but an accepted name is handed on just as it was typed.
        if (!name.trimmed().isEmpty()) return named(name);
        prompt().showMessage(tr("A name is needed, so nothing has been done."));
    });
}

void PanelSetup_ShowFile::workBehind(const QString& waitText, std::function<void()> work) {
    // showWait() runs while the lambda is being made, so the box is up before the 50 ms begin, and
    // the event loop has that time to paint it. Work called directly would block the painting.
    // With this panel as the timer's context, the work is dropped if the panel is destroyed first.
    QTimer::singleShot(50, this, [this, work, notice = prompt().showWait(waitText)] {
        work();
        prompt().close(notice);  // what the work had to say stays
        // The work may have replaced or renamed the current show.
        showName();
    });
}

void PanelSetup_ShowFile::saveBehind(std::function<void()> save) {
    workBehind(tr("Saving the show.\nPlease wait..."), std::move(save));
}

void PanelSetup_ShowFile::createShow(const QString& templatePath) {
    // Nothing is touched until both the name and the question have been answered. The lambdas copy
    // the name and the path, because the references they came from are gone by the time the timer
    // fires.
    askName(tr("Enter a new name"), tr("New Show"), [=, this](const QString& name) {
        const QString question = tr("Are you sure you want to create a new show?\nThe current show %1 will be closed.");
        prompt().askYesNo(this, question.arg(ShowApi::currentShowName()), [=, this] {
            workBehind(tr("Creating new show.\nPlease Wait..."),
                       [=] { ShowApi::newShowFromTemplate(name, templatePath); });
        });
    });
}

void PanelSetup_ShowFile::openShow() {
    const auto confirm = [=, this](const QString& path) {
        // completeBaseName() takes off the folder and the last suffix only, so "Tour.v2.tsy" is
        // asked about as "Tour.v2".
        const QString question = tr("Are you sure you want to open %1?").arg(QFileInfo(path).completeBaseName());
        prompt().askYesNo(this, question, [=, this] {
            workBehind(tr("Loading show:\n%1\nPlease wait...").arg(path), [=] { ShowApi::openShowFile(path); });
        });
    };
    askForFile(this, tr("Open a Show File"), ShowApi::showsFolder(), tr("Show Files ") + "(*.tsy *.tsb *.tsc *.krd)",
               confirm);
}

void PanelSetup_ShowFile::importFromShow() {
    // Picking a file brings nothing in by itself: it hands the path to importItems_, which also
    // gets the encoders for as long as it is visible.
    askForFile(this, tr("Import from a Show File"), ShowApi::showsFolder(), tr("Show Files ") + "(*.tsy *.tsb *.krd)",
               [this](const QString& path) {
                   importItems_->setSourceFile(path);
                   importItems_->activate({});
                   importItems_->setPanelVisible(true);
               });
}

void PanelSetup_ShowFile::saveUnderNewName() {
    askName(tr("Enter a new name"), ShowApi::currentShowName(), [this](const QString& name) {
        saveBehind([=, this] {
            // A failed save leaves the operator on this panel. The signal goes out from inside the
            // work, and workBehind() still closes the notice and calls showName() afterwards, so a
            // directly connected slot must not delete the panel on the spot.
            if (ShowFolderApi::saveUnderNewName(name)) emit exitSetup();
        });
    });
}

void PanelSetup_ShowFile::createArchiveCopy() {
    // The proposed name ends in the day and the time to the minute, so two proposals within one
    // minute are the same unless the operator changes one.
    askName(tr("Enter a name for the archive copy"),
            ShowApi::currentShowName() + QDateTime::currentDateTime().toString("_dMMMyyyy_hhmm"),
            [this](const QString& name) { saveBehind([=] { ShowFolderApi::createArchiveCopy(name); }); });
}

void PanelSetup_ShowFile::chooseShowToDelete() {
    // Set up anew at each opening, since the current show may have changed. The list starts in
    // that show's own folder, and the show itself is skipped so that it cannot be picked.
    fileChooser_->setDirectory(QFileInfo(ShowApi::currentShowPath()).path());
    fileChooser_->setSkippedFile(ShowApi::currentShowPath());
    fileChooser_->setNameFilters({"*.tsq", "*.tsy"});
    fileChooser_->activate({});
    fileChooser_->show();
}

void PanelSetup_ShowFile::deleteShow(const QString& path) {
    // Put away before the question, so that a No ends the deletion and does not lead back to the
    // list.
    fileChooser_->hide();
    const QString question =
        tr("Are you sure you want to delete %1 and all previous versions?\nThis can not be undone.");
    prompt().askYesNo(this, question.arg(QFileInfo(path).completeBaseName()),
                      [path] { ShowFolderApi::deleteShowFiles(path); });
}

void PanelSetup_ShowFile::deleteEverything() {
    const QString request = tr("type YES to delete everything");
    // The request is both the caption and the initial text, so confirming the box unaltered
    // deletes nothing.
    prompt().askText(this, request, request, PanelFieldDataFormat::Text, [](const QString& text) {
        // The whole text must be the word, in capitals or not: "Yes" passes, "yes please" does
        // not. The word is the same in every language of the interface, as it is not translated.
        if (text.compare("yes", Qt::CaseInsensitive) == 0) ShowFolderApi::deleteAllShowFiles();
    });
}
