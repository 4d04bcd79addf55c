/*
 * Lets the operator pick a light type from two views that lie over the same main region, the
 * library's lists and a grid of favourites, with one of them hidden at a time. Whichever view is
 * in front answers chosenType(), and Apply, Add and Remove all act on that answer. The library
 * view reports only row numbers, so manufacturers_ and types_ are kept in the order of its rows to
 * turn a row back into a record. Opening a show file loads both views again.
 */
#include "bramble_ui/panels/manual/PanelManual_FixtureTypeTool.h"

#include "bramble_ui/panels/manual/ToolKeys.h"
#include "bramble_ui/widgets/GraphicsItemLibraryTool.h"

namespace {
constexpr int manufacturerEncoder = 1;
constexpr int typeEncoder = 2;
}  // namespace

// --- The favourites ---

PanelManual_FavoriteFixtureTypeTool::PanelManual_FavoriteFixtureTypeTool(BasePanel* owner, QGraphicsItem* region)
    : BaseGridPanel(owner->rootPanel(), region->boundingRect(), region, 6, 2) {
    mainRegion()->setId("FavoriteFixtureTypeTool:Main");
    mainRegion()->setBrush(theme().groupDark);
    // The cells are made once, 6 x 2 = 12 of them. Later refreshes only fill, show or hide them.
    while (cells_.size() < rows() * columns()) {
        cells_ += new GraphicsButton({}, mainRegion());
        cells_.last()->setMode(GraphicsButton::Mode::Radio);
        BaseGridPanel::appendItem(cells_.last());
    }
    BaseGridPanel::relayout();
}

// Cells past the end of the list go through the same steps as the others: value() gives them a
// default Handle, and they are hidden. With 5 favourites, cells 0 to 4 are shown and 5 to 11 are
// hidden.
void PanelManual_FavoriteFixtureTypeTool::refreshFavorites() {
    const QList<Handle> favorites = PatchApi::favoriteFixtureTypes();
    for (qsizetype index = 0; index < cells_.size(); ++index) {
        GraphicsButton& cell = *cells_[index];
        const std::optional<EngineFixtureType> type = PatchApi::fixtureTypeRecord(favorites.value(index));
        // The cell may stand for another type from now on, so a choice made earlier must not carry
        // over to it.
        cell.setDown(false, true);
        cell.setVisible(index < favorites.size());
        // The handle travels as a plain number in the button's value, and chosenType() builds it
        // back from there.
        cell.setButtonValue(favorites.value(index).value());
        cell.setText(type ? type->name : QString());
        cell.setTopLeftText(type ? type->manufacturerName : QString());
        cell.setBottomLeftText(type ? type->mode : QString());
        cell.setBottomRightText(type ? tr("%1 DMX").arg(type->channelCount) : QString());
    }
}

// Returns a default Handle while no cell is down.
Handle PanelManual_FavoriteFixtureTypeTool::chosenType() const {
    const auto chosen = std::ranges::find_if(cells_, &GraphicsButton::isDown);
    return chosen == cells_.end() ? Handle() : Handle((*chosen)->buttonValue().toUInt());
}

// --- The tool ---

PanelManual_FixtureTypeTool::PanelManual_FixtureTypeTool(BasePanel* rootPanel, const QRectF& rect,
                                                         QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setHintControlId(4);
    setHintControlMode(0);
    setRightWidth(iconButtonSize);
    mainRegion()->setId("FixtureTypeTool:Main");
}

// The order matters: loadLibrary() fills the lists and the favourites and switches the Add and
// Remove keys, so it can run only after all of these exist.
void PanelManual_FixtureTypeTool::build() {
    libraryTool_ = new GraphicsItemLibraryTool(mainRegion()->rect(), mainRegion());
    connect(libraryTool_, &GraphicsItemLibraryTool::manufacturerSelected, this,
            &PanelManual_FixtureTypeTool::refreshFixtureTypes);
    connect(libraryTool_, &GraphicsItemLibraryTool::fixtureSelected, this,
            &PanelManual_FixtureTypeTool::refreshFavoriteButtons);
    favorites_ = new PanelManual_FavoriteFixtureTypeTool(this, mainRegion());
    favorites_->hide();

    // Places count from the top, negative ones from the bottom.
    const auto add = [this](int place, const QString& icon, const QString& text, const char* value, const char* name) {
        // With a region 600 high and keys of 60, place 1 lies at 60 and place -1 at -60 + 600 =
        // 540, flush with the bottom edge.
        const qreal y = place * iconButtonSize + (place < 0 ? rightRegion()->height() : 0);
        return addIconButton(this, rightRegion(), {0, y}, {icon, text, value, QString("Fixture Type ") + name});
    };
    add(0, ":/images/icons/star.png", tr("Favorites"), "favorites", "Favorites")->setMode(GraphicsButton::Mode::Radio);
    GraphicsButton* const all = add(1, ":/images/icons/patch_type.png", tr("All"), "all", "All");
    all->setMode(GraphicsButton::Mode::Radio);
    // Matches the favourites being hidden above, so that the pair of keys and the view agree from
    // the start.
    all->setDown(true, true);
    // Add and Remove share one place. refreshFavoriteButtons() shows exactly one of them.
    addFavorite_ = add(-3, ":/images/icons/star_add.png", tr("Add Favorite"), "add", "Add Favorite");
    removeFavorite_ = add(-3, ":/images/icons/star_remove.png", tr("Remove Favorite"), "remove", "Remove Favorite");
    add(-2, ":/images/icons/cancel.png", tr("Cancel"), "cancel", "Cancel");
    add(-1, ":/images/icons/ok.png", tr("Apply"), "apply", "Apply");

    connect(facadeCore, &FacadeCore::showFileOpened, this, &PanelManual_FixtureTypeTool::loadLibrary);
    loadLibrary();
}

void PanelManual_FixtureTypeTool::activate(QVariant context) {
    BasePanel::activate(context);
    // The encoders step through the library's lists only, so they stay dark while the favourites
    // are in front.
    lightToolEncoders(!areFavoritesShown());
}

// Manufacturers are added in the order of manufacturers_, because currentManufacturer() is used as
// an index into that list. They must be complete before refreshFixtureTypes() asks which one is
// current.
void PanelManual_FixtureTypeTool::loadLibrary() {
    manufacturers_ = PatchApi::manufacturers();
    libraryTool_->clearAll();
    libraryTool_->resetPositions();
    for (const EngineManufacturer& maker : std::as_const(manufacturers_)) libraryTool_->addManufacturer(maker.name);
    libraryTool_->finishManufacturers();
    refreshFixtureTypes();
    favorites_->refreshFavorites();
    refreshFavoriteButtons();
}

// Reads the types of the current manufacturer again, together with their favourite marks. If no
// valid row is current, value() supplies a default manufacturer and its id is used for the query.
void PanelManual_FixtureTypeTool::refreshFixtureTypes() {
    const QList<Handle> favorites = PatchApi::favoriteFixtureTypes();
    types_ = PatchApi::libraryFixtureTypes(manufacturers_.value(libraryTool_->currentManufacturer()).id);
    libraryTool_->clear();
    for (const EngineFixtureType& type : std::as_const(types_)) {
        // The revision is held in thousandths: 1250 is passed on as 1.25. Rows must be added in
        // the order of types_, since chosenType() looks a row up there.
        libraryTool_->addFixtureType(type.name, type.mode, type.channelCount, type.revision / 1000.0,
                                     favorites.contains(type.handle));
    }
}

// Asks about visibility relative to this panel. isVisible() would also be false whenever the panel
// itself is hidden, even with the favourites in front.
bool PanelManual_FixtureTypeTool::areFavoritesShown() const { return favorites_->isVisibleTo(this); }

// Also serves to refresh the view that is already shown. Visibility has to change before
// refreshFavoriteButtons(), which asks which view is in front.
void PanelManual_FixtureTypeTool::showFavorites(bool shown) {
    favorites_->refreshFavorites();
    favorites_->setVisible(shown);
    libraryTool_->setVisible(!shown);
    refreshFavoriteButtons();
    lightToolEncoders(!shown);
    changeHintControlMode(shown ? 1 : 0);
}

// A row outside types_ yields the handle of a default record, so callers can get a Handle that
// names no type.
Handle PanelManual_FixtureTypeTool::chosenType() const {
    return areFavoritesShown() ? favorites_->chosenType() : types_.value(libraryTool_->currentFixture()).handle;
}

// In the favourites every cell is a favourite already, so Remove is offered there even before one
// is chosen. In the library it depends on the chosen row.
void PanelManual_FixtureTypeTool::refreshFavoriteButtons() {
    const bool canRemove = areFavoritesShown() || PatchApi::favoriteFixtureTypes().contains(chosenType());
    removeFavorite_->setVisible(canRemove);
    addFavorite_->setVisible(!canRemove);
}

void PanelManual_FixtureTypeTool::buttonDown(QVariant value) {
    const QString word = value.toString();
    // Pressing an encoder counts as Apply. fixtureTypeDone follows even when no type was chosen.
    if (word == "apply" || ConsoleKey::IsEncoder(value.toInt())) {
        PatchApi::setSelectedFixturesType(chosenType());
        emit fixtureTypeDone();
    } else if (word == "cancel") {
        emit fixtureTypeCancelled();
    } else if (word == "favorites" || word == "all") {
        showFavorites(word == "favorites");
    } else if (word == "add" || word == "remove") {
        (word == "add" ? PatchApi::addFavoriteFixtureType : PatchApi::removeFavoriteFixtureType)(chosenType());
        // The library rows carry favourite marks, so they are rebuilt after a change. Calling
        // showFavorites() with the present state then updates the grid and the keys without
        // switching views.
        refreshFixtureTypes();
        showFavorites(areFavoritesShown());
    }
}

void PanelManual_FixtureTypeTool::encoderTick(QVariant encoder, int ticks) {
    if (encoder.toInt() == manufacturerEncoder) libraryTool_->stepManufacturer(ticks);
    if (encoder.toInt() == typeEncoder) libraryTool_->stepFixtureType(ticks);
}
