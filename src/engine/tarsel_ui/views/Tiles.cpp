/*
 * Builds the parts that the widget windows are made of. In the playback widget the selected cue
 * list decides which cues are shown and which handle the action keys send. The command tile lays
 * out its buttons from a table and sends press and release apart, so a key can be held. What is
 * shown comes from the session's models and signals, while keys go straight to EngineConnection.
 */
#include "tarsel_ui/views/Tiles.h"

#include <QGridLayout>
#include <QPainter>
#include <QPushButton>
#include <QSlider>
#include <QSplitter>
#include <QToolBar>

#include "programming/keys/KeyCode.h"
#include "tarsel_ui/session/EngineConnection.h"
#include "tarsel_ui/views/CueDelegates.h"

namespace {
// An entry without a label is a gap in the block of keys; only ENTER spans more than one column.
struct ConsoleButton {
    const char* label = nullptr;
    Key code = Key::None;
    int columns = 1;
};
// clang-format off
constexpr ConsoleButton keyRows[9][8] = {
    {{"HELP", Key::Help}, {"TOOLS", Key::Tool}, {}, {"S1", Key::UpperSoftKey1}, {"S2", Key::UpperSoftKey1 + 1},
     {"S3", Key::UpperSoftKey1 + 2}, {"S4", Key::UpperSoftKey1 + 3}, {"LOAD", Key::Load}},
    {{"MOVE", Key::Move}, {"COPY", Key::Copy}, {}, {"S5", Key::UpperSoftKey1 + 4}, {"S6", Key::UpperSoftKey1 + 5},
     {"S7", Key::UpperSoftKey1 + 6}, {"S8", Key::UpperSoftKey1 + 7}, {"UP%", Key::Up}},
    {{"DELETE", Key::Delete}, {"VIEW", Key::View}, {}, {"S9", Key::UpperSoftKey1 + 8}, {"S10", Key::UpperSoftKey1 + 9},
     {"S11", Key::UpperSoftKey1 + 10}, {"S12", Key::UpperSoftKey1 + 11}, {"DOWN%", Key::Down}},
    {},
    {{"RECORD", Key::Record}, {"UNDO", Key::Undo}, {}, {"EDIT", Key::Edit}, {"PREV", Key::Previous},
     {"NEXT", Key::Next}, {"THRU", Key::Thru}, {"FULL", Key::AtFull}},
    {{"UPDATE", Key::Update}, {"LOOK", Key::Look}, {}, {"7", Key::Digit0 + 7}, {"8", Key::Digit0 + 8},
     {"9", Key::Digit0 + 9}, {"-", Key::Minus}, {"OFF", Key::AtZero}},
    {{"TIME", Key::Time}, {"CUE", Key::Cue}, {}, {"4", Key::Digit0 + 4}, {"5", Key::Digit0 + 5}, {"6", Key::Digit0 + 6},
     {"+", Key::Plus}, {"ON", Key::On}},
    {{"GOTO", Key::Goto}, {"GROUP", Key::Group}, {}, {"1", Key::Digit0 + 1}, {"2", Key::Digit0 + 2},
     {"3", Key::Digit0 + 3}, {"@", Key::At}, {"REMDIM", Key::RemDim}},
    {{"SHIFT", Key::Shift}, {"ALT", Key::SecondModifier}, {}, {"CLR", Key::Clear}, {"0", Key::Digit0},
     {".", Key::Point}, {"ENTER", Key::Enter, 2}},
};
// clang-format on

QListView* makeList(QAbstractItemDelegate* delegate) {
    auto* const view = new QListView;
    // The view does not own a delegate it is given; as its child the delegate goes with it.
    delegate->setParent(view);
    view->setItemDelegate(delegate);
    return view;
}
}  // namespace

PlaybackWidget::PlaybackWidget(UISession& session) : session_(session), cueView_(makeList(new CueDelegate)) {
    QListView* const lists = makeList(new CueListDelegate);
    // When the chosen list goes, the keys must not pass to its neighbour unasked; the view itself hears of it later.
    connect(&session.cueLists, &QAbstractItemModel::rowsAboutToBeRemoved, lists,
            [lists](const QModelIndex&, int first, int last) {
                // The rows are still in place at this moment, so the current row can be compared
                // with the range that is about to go.
                const int row = lists->currentIndex().row();
                if (row >= first && row <= last) lists->selectionModel()->clear();
            });
    // Follows the connection above because Qt calls slots in the order they were connected, and
    // the view connects its own here. It also makes a new selection model, so the connection to
    // that one has to come later.
    lists->setModel(&session.cueLists);
    // Not the view's cursor, which the keyboard focus alone puts on the first row.
    connect(lists->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            [this, lists] { changeCurrentCueList(lists->selectionModel()->selectedIndexes().value(0)); });
    auto* const splitter = new QSplitter(Qt::Vertical);
    splitter->addWidget(lists);
    splitter->addWidget(cueView_);
    splitter->setStretchFactor(1, 2);

    auto* const keys = new QToolBar(tr("Cue List Actions"));
    const auto addKey = [&](const QString& text, const char* icon, void (*play)(Handle)) {
        // The function is fixed for each action, but cueList_ is read at the time of the press, so
        // the keys follow the selection.
        keys->addAction(QIcon(icon), text, this, [this, play] { play(cueList_); });
    };
    addKey(tr("GO"), ":/icons/images/play64x64.png", EngineConnection::cueListGo);
    addKey(tr("STOP/BACK"), ":/icons/images/stop64x64.png", EngineConnection::cueListStop);
    addKey(tr("RELEASE"), ":/icons/images/pause64x64.png", EngineConnection::cueListRelease);

    auto* const layout = new QGridLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(splitter, 0, 0);
    layout->addWidget(keys, 1, 0);
}

void PlaybackWidget::changeCurrentCueList(const QModelIndex& current) {
    const CueListRecord* const list = CueListMapProxy::recordAt(current);
    // Without a record the handle becomes empty, so the keys no longer act on the list chosen
    // before.
    cueList_ = list == nullptr ? Handle() : list->key;
    // Keeps the old model alive until the view has changed over. Assigning to cues_ directly could
    // destroy it while the view still shows it.
    const std::shared_ptr<CueListProxy> before = std::exchange(cues_, session_.cuesOf(cueList_));
    cueView_->setModel(cues_.get());
}

CommandLineWidget::CommandLineWidget(const UISession& session) {
    setStyleSheet(" CommandLineWidget{ font-size: 16px; font-weight: bold; }");
    setFixedHeight(60);            // three rows, for a command with its question behind what is edited blind
    setTextFormat(Qt::PlainText);  // it shows the names of the show's objects
    // The session signals only changes, so the present text has to be fetched once.
    setText(session.commandLine());
    connect(&session, &UISession::commandLineChanged, this, &QLabel::setText);
}

void CommandLineWidget::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    // Three rows offer three widths, of which 2.8 are used and the rest is left for early line
    // breaks: a width of 500 gives room for 1400 pixels of text.
    const int room = contentsRect().width() * 14 / 5;  // the rows end with whole words
    // Shortening in the middle keeps both the beginning and the end in sight.
    const QString shown = fontMetrics().elidedText(text(), Qt::ElideMiddle, room);
    painter.drawText(contentsRect(), Qt::AlignLeft | Qt::AlignVCenter | Qt::TextWordWrap, shown);
}

CommandTile::CommandTile(const UISession& session) {
    auto* const layout = new QGridLayout(this);
    auto* const commandLine = new CommandLineWidget(session);
    commandLine->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);  // the keys keep their places
    layout->addWidget(commandLine, 0, 0, 1, 8);
    for (int row = 0; row < std::ssize(keyRows); ++row) {
        for (int column = 0; column < std::ssize(keyRows[row]); ++column) {
            const ConsoleButton& key = keyRows[row][column];
            // The column stays free in the layout, which separates the groups of keys; the row
            // without any keys parts the upper block from the lower in the table.
            if (key.label == nullptr) continue;
            auto* const button = new QPushButton(key.label);
            // At least 40 pixels wide, and wider where the label with 14 pixels of margin needs
            // it.
            button->setMinimumSize(std::max(40, button->fontMetrics().horizontalAdvance(key.label) + 14), 40);
            button->setStyleSheet(
                "QPushButton { color: black; background-color: gray; border-style: outset; border-color: white; } "
                "QPushButton:pressed { color: gray; background-color: black; }");
            // The reference points into the constant table, which lasts as long as the program, so
            // it may outlive this loop.
            connect(button, &QPushButton::pressed, [&key] { EngineConnection::sendKey(key.code, true); });
            connect(button, &QPushButton::released, [&key] { EngineConnection::sendKey(key.code, false); });
            // The command line takes row 0 of the layout, so the rows of keys start at 1.
            layout->addWidget(button, row + 1, column, 1, key.columns);
        }
    }
}

SliderTile::SliderTile(int count) {
    auto* const layout = new QGridLayout(this);
    // The layout makes each slider a child of the tile, which deletes it in the end.
    for (int column = 0; column < count; ++column) layout->addWidget(new QSlider, 0, column);
}
