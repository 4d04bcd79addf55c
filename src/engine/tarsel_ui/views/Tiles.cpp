#include "tarsel_ui/views/Tiles.h"

#include <QGridLayout>
#include <QPushButton>
#include <QSlider>
#include <QSplitter>
#include <QToolBar>

#include "tarsel_ui/session/EngineConnection.h"
#include "tarsel_ui/views/CueDelegates.h"

namespace {
struct ConsoleButton {
    const char* label = nullptr;
    int keyCode = 0;
    int columns = 1;
};
// clang-format off
constexpr ConsoleButton keyRows[9][8] = {
    {{"HELP", 0x14120020}, {"TOOLS", 0x14120013}, {}, {"S1", 0x14120043}, {"S2", 0x14120044}, {"S3", 0x14120045},
     {"S4", 0x14120046}, {"LOAD", 0x14300007}},
    {{"MOVE", 0x14300008}, {"COPY", 0x14300009}, {}, {"S5", 0x14120047}, {"S6", 0x14120048}, {"S7", 0x14120049},
     {"S8", 0x1412004A}, {"UP%", 0x14120025}},
    {{"DELETE", 0x1412001C}, {"VIEW", 0x14120014}, {}, {"S9", 0x1412004B}, {"S10", 0x1412004C}, {"S11", 0x1412004D},
     {"S12", 0x1412004E}, {"DOWN%", 0x14120026}},
    {},
    {{"RECORD", 0x1430001F}, {"UNDO", 0x1412001E}, {}, {"EDIT", 0x14120023}, {"PREV", 0x14300013},
     {"NEXT", 0x14300014}, {"THRU", 0x1412000C}, {"FULL", 0x14300015}},
    {{"UPDATE", 0x14120021}, {"LOOK", 0x14120016}, {}, {"7", 0x14120007}, {"8", 0x14120008}, {"9", 0x14120009},
     {"-", 0x1412000B}, {"OFF", 0x14120010}},
    {{"TIME", 0x14300027}, {"CUE", 0x14300012}, {}, {"4", 0x14120004}, {"5", 0x14120005}, {"6", 0x14120006},
     {"+", 0x1412000D}, {"ON", 0x1430000B}},
    {{"GOTO", 0x14310008}, {"GROUP", 0x14120019}, {}, {"1", 0x14120001}, {"2", 0x14120002}, {"3", 0x14120003},
     {"@", 0x1412000F}, {"REMDIM", 0x14300024}},
    {{"SHIFT", 0x1412001B}, {"ALT", 0x1412001D}, {}, {"CLR", 0x1412000A}, {"0", 0x14120000}, {".", 0x14120011},
     {"ENTER", 0x14120012, 2}},
};
// clang-format on

QListView* makeList(QAbstractItemDelegate* delegate) {
    auto* const view = new QListView;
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
                const int row = lists->currentIndex().row();
                if (row >= first && row <= last) lists->selectionModel()->clear();
            });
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
    cueList_ = list == nullptr ? Handle() : list->key;
    const std::shared_ptr<CueListProxy> before = std::exchange(cues_, session_.cuesOf(cueList_));
    cueView_->setModel(cues_.get());
}

CommandLineWidget::CommandLineWidget(const UISession& session) {
    setStyleSheet(" CommandLineWidget{ font-size: 16px; font-weight: bold; }");
    setMaximumHeight(60);
    setTextFormat(Qt::PlainText);  // it shows the names of the show's objects
    setText(session.commandLine());
    connect(&session, &UISession::commandLineChanged, this, &QLabel::setText);
}

CommandTile::CommandTile(const UISession& session) {
    auto* const layout = new QGridLayout(this);
    layout->addWidget(new CommandLineWidget(session), 0, 0, 1, 8);
    for (int row = 0; row < std::ssize(keyRows); ++row) {
        for (int column = 0; column < std::ssize(keyRows[row]); ++column) {
            const ConsoleButton& key = keyRows[row][column];
            if (key.label == nullptr) continue;
            auto* const button = new QPushButton(key.label);
            button->setMinimumSize(std::max(40, button->fontMetrics().horizontalAdvance(key.label) + 14), 40);
            button->setStyleSheet(
                "QPushButton { color: black; background-color: gray; border-style: outset; border-color: white; } "
                "QPushButton:pressed { color: gray; background-color: black; }");
            connect(button, &QPushButton::pressed, [&key] { EngineConnection::sendKey(key.keyCode, true); });
            connect(button, &QPushButton::released, [&key] { EngineConnection::sendKey(key.keyCode, false); });
            layout->addWidget(button, row + 1, column, 1, key.columns);
        }
    }
}

SliderTile::SliderTile(int count) {
    auto* const layout = new QGridLayout(this);
    for (int column = 0; column < count; ++column) layout->addWidget(new QSlider, 0, column);
}
