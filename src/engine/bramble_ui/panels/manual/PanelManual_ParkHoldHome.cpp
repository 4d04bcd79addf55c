/*
 * Builds columns of buttons that lock, invert, default, release and knock out the selected
 * fixtures, and keeps the toggles in step with one of those fixtures. build() makes the items and
 * connections once and ends in setFamily(), which retitles, recolours and shows or hides them. The
 * handlers read family_ when a button is pressed and so act on the family in sight.
 * refreshButtonStates() runs from setFamily(), activate() and the timer. As these methods use the
 * buttons unchecked, build() has to come before them.
 */
#include "bramble_ui/panels/manual/PanelManual_ParkHoldHome.h"

#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/panels/manual/ToolKeys.h"
#include "bramble_ui/widgets/Resources.h"

namespace {
constexpr int columnCount = 5;
constexpr qreal buttonHeight = 70, rowPitch = 80;

struct FamilyRow {
    const char* name;
    const char* knockoutIcon;
    const char* homeIcon;
};

// Indexed by family, so the rows must follow the order of the Family values. The macro marks the
// names for translation without translating them; setFamily() does that through tr(), which needs
// the context given here to be the class name.
constexpr FamilyRow familyRows[Family::count] = {
    {QT_TRANSLATE_NOOP("PanelManual_ParkHoldHome", "Intensity"), ":/images/icons/knockout_int.png",
     ":/images/icons/home_all.png"},
    {QT_TRANSLATE_NOOP("PanelManual_ParkHoldHome", "Color"), ":/images/icons/knockout_col.png",
     ":/images/icons/home_color.png"},
    {QT_TRANSLATE_NOOP("PanelManual_ParkHoldHome", "Position"), ":/images/icons/knockout_pos.png",
     ":/images/icons/home_position.png"},
    {QT_TRANSLATE_NOOP("PanelManual_ParkHoldHome", "Shape"), ":/images/icons/knockout_shape.png",
     ":/images/icons/home_shape.png"},
};

/// With a face, so that a lock that is on shows from afar.
class FacedIconButton : public GraphicsItemIconButton {
  public:
    using GraphicsItemIconButton::GraphicsItemIconButton;

    // The face has to be painted first, or it would cover the icon.
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override {
        GraphicsItemRoundedRect::paint(painter, option, widget);
        GraphicsItemIconButton::paint(painter, option, widget);
    }
};
}  // namespace

PanelManual_ParkHoldHome::PanelManual_ParkHoldHome(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setHintControlId(1002);
    changeHintControlMode(0);
}

void PanelManual_ParkHoldHome::build() {
    // The columns come before the buttons, which become their children. Two of them share place 1:
    // setFamily() shows one for intensity and the other for position, so they are not seen
    // together. Columns without a title here get theirs from setFamily().
    columns_ = {.deskLock = addColumn(0),
                .deskLockLight = addColumn(1, tr("Desk Lock") + '\n' + tr("Light")),
                .invert = addColumn(1, tr("Pan / Tilt Invert")),
                .techLock = addColumn(2),
                .defaults = addColumn(3),
                .release = addColumn(4)};

    const QString lockIcon = ":/images/icons/desk_lock_locked.png";
    buttons_.deskLock = addToggle(columns_.deskLock, 0, tr("Desk Lock"), lockIcon,
                                  [this](bool locks) { ProgrammerApi::deskLockSelectedFixtures(locks, family_); });
    buttons_.deskLockLight = addToggle(columns_.deskLockLight, 0, tr("Desk Lock Light"), lockIcon, [this](bool locks) {
        ProgrammerApi::deskLockSelectedFixtures(locks, Family::all);
        // A lock on all families can alter the Desk Lock toggle as well, so the states are read
        // again at once.
        activate({});
    });
    // The first argument selects the axis: true for pan, false for tilt.
    buttons_.invertPan = addToggle(columns_.invert, 0, tr("Invert Pan"), ":/images/icons/invert_pan.png",
                                   [](bool inverts) { ProgrammerApi::invertSelectedFixtures(true, inverts); });
    buttons_.invertTilt = addToggle(columns_.invert, 1, tr("Invert Tilt"), ":/images/icons/invert_tilt.png",
                                    [](bool inverts) { ProgrammerApi::invertSelectedFixtures(false, inverts); });
    buttons_.techLock =
        addToggle(columns_.techLock, 0, tr("Tech Lock"), ":/images/icons/tech_lock_unlocked.png",
                  [this](bool locks) { ProgrammerApi::techLockSelectedFixtures(locks, familyOrAll()); });

    buttons_.home = addButton(columns_.defaults, 0, tr("Default"));
    auto* const release = addButton(columns_.release, 0, tr("Release"), ":/images/icons/release.png");
    buttons_.knockout = addButton(columns_.release, 1, tr("Knockout"));
    buttons_.knockoutLight = addButton(columns_.release, 2, tr("Knockout Light"), ":/images/icons/knockout_light.png");
    const auto onPress = [this](GraphicsButton* button, auto deed) {
        connect(button, &GraphicsButton::buttonDown, this, deed);
    };
    // setFamily() lets in as many families as there are dark colours, which may be more than
    // Family::count. Those beyond it are sent home as Family::all.
    onPress(buttons_.home,
            [this] { ProgrammerApi::homeSelectedFixtures(family_ < Family::count ? family_ : Family::all); });
    onPress(release, [this] { ProgrammerApi::releaseFamily(familyOrAll(), true); });
    // Knockout keeps to the one family even on the intensity page, where Release takes them all;
    // Knockout Light is the one that covers every family.
    onPress(buttons_.knockout, [this] { ProgrammerApi::knockoutFamily(family_); });
    onPress(buttons_.knockoutLight, [] { ProgrammerApi::knockoutFamily(Family::all); });
    // Comes last because it touches all the columns and several buttons. It also supplies the
    // icons that Default and Knockout were made without.
    setFamily(Family::intensity);
}

// A column is a passive button that serves as a backdrop. It takes a fifth of the width less a gap
// of 4: in a region 1000 wide, column 2 starts at 400 and is 196 wide.
GraphicsButton* PanelManual_ParkHoldHome::addColumn(int column, const QString& title) {
    const qreal width = mainRegion()->width() / columnCount;
    auto* const label =
        new GraphicsButton(QRectF(column * width, 0, width - 4, mainRegion()->height() - 4), mainRegion());
    label->setMode(GraphicsButton::Mode::Passive);
    label->setGlossVisible(false);
    label->setPenUp(QPen(theme().controlLook.border, theme().penWidth));
    label->setTopCenterText(title);
    return label;
}

// Being a child of its column, the button is hidden along with it and is placed relative to it.
// Row 0 starts 75 above the middle: at a height of 600 the rows start at 225, 305 and 385, with
// gaps of 10 between them.
GraphicsButton* PanelManual_ParkHoldHome::addButton(GraphicsButton* column, int row, const QString& name,
                                                    const QString& icon) {
    const QRectF place(1, mainRegion()->height() / 2 - 75 + row * rowPitch, column->width() - 2, buttonHeight);
    auto* const button = new FacedIconButton(place, column, name, {}, name);
    button->setPenUp(column->pen());
    button->setPenDown(column->pen());
    if (!icon.isEmpty()) button->setPixmap(ui::icon(icon));
    return button;
}

// Going down calls toggled with true, coming up with false. Both connections hold their own copy
// of the function, since the argument may be gone by the time of a press.
GraphicsButton* PanelManual_ParkHoldHome::addToggle(GraphicsButton* column, int row, const QString& name,
                                                    const QString& icon, const std::function<void(bool)>& toggled) {
    GraphicsButton* const button = addButton(column, row, name, icon);
    button->setMode(GraphicsButton::Mode::Toggle);
    connect(button, &GraphicsButton::buttonDown, this, [toggled] { toggled(true); });
    connect(button, &GraphicsButton::buttonUp, this, [toggled] { toggled(false); });
    return button;
}

void PanelManual_ParkHoldHome::setFamily(int family) {
    // Ignores a family that has no dark colour and keeps the one before it.
    if (family < 0 || family >= std::ssize(theme().familyDarkColors)) return;
    family_ = family;
    QString name;
    // A family from Family::count on has a colour but no row: its name stays empty and the two
    // icons stay as they were.
    if (family < Family::count) {
        name = tr(familyRows[family].name);
        buttons_.knockout->setPixmap(ui::icon(familyRows[family].knockoutIcon));
        buttons_.home->setPixmap(ui::icon(familyRows[family].homeIcon));
    }
    for (GraphicsButton* column : {columns_.deskLock, columns_.deskLockLight, columns_.invert, columns_.techLock,
                                   columns_.defaults, columns_.release}) {
        column->setBrushUp(theme().familyDarkColors[family]);
    }
    columns_.deskLock->setTopCenterText(tr("Desk Lock") + '\n' + name);
    columns_.techLock->setTopCenterText(tr("Tech Lock") + '\n' + name);
    columns_.defaults->setTopCenterText(tr("Default") + '\n' + name);
    columns_.release->setTopCenterText(tr("Release") + '\n' + name);

    const bool isIntensity = family == Family::intensity;
    columns_.deskLockLight->setVisible(isIntensity);
    buttons_.knockoutLight->setVisible(isIntensity);
    // Hiding the column takes both invert buttons with it.
    columns_.invert->setVisible(family == Family::position);
    changeHintControlMode(isIntensity ? 1 : 0);
    // Has to follow the change of family_, which decides both the fixture that is looked up and
    // the locks that are read.
    refreshButtonStates();
}

void PanelManual_ParkHoldHome::activate(QVariant context) {
    BasePanel::activate(context);
    refreshButtonStates();
    lightToolEncoders(false);
    logFamilyTool("Advanced");
}

void PanelManual_ParkHoldHome::refreshButtonStates() {
    const int fixture = SelectionApi::selectedFixtureIndexWith(family_);  // without one, nothing is locked
    buttons_.deskLock->setDown(ProgrammerApi::isFixtureDeskLocked(fixture, family_), true);
    buttons_.deskLockLight->setDown(ProgrammerApi::isFixtureDeskLocked(fixture, Family::all), true);
    // Asks with familyOrAll(), as the handler of this toggle does, so that it shows the very lock
    // a press would change.
    buttons_.techLock->setDown(ProgrammerApi::isFixtureTechLocked(fixture, familyOrAll()), true);
    buttons_.invertPan->setDown(ProgrammerApi::isFixtureInverted(fixture, true), true);
    buttons_.invertTilt->setDown(ProgrammerApi::isFixtureInverted(fixture, false), true);
}

// Widens intensity to all families and leaves the others alone. Tech lock and release go through
// here; desk lock and knockout use family_ itself.
int PanelManual_ParkHoldHome::familyOrAll() const { return family_ == Family::intensity ? Family::all : family_; }
