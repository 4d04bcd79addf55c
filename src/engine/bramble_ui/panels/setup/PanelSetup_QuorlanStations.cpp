/*
 * Manages the network stations of the show through four views: the assigned list, the discovered
 * list, an editor and the domain page. showView is the one way from view to view and also the way
 * to refresh: it reloads the lists, limits the highlight, shows what belongs to the view and
 * updates the identify signal. Buttons and encoders change the data through RoomApi and then call
 * it. The editor works on edited_, a copy of the station it was opened with.
 */
#include "bramble_ui/panels/setup/PanelSetup_QuorlanStations.h"

#include <QRegularExpression>

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/panels/common/HtmlList.h"
#include "bramble_ui/panels/setup/PanelSetup_DomainPassword.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"

namespace {
constexpr int nameRow = 0, roomRow = 1, pageRow = 2, buttonOffsetRow = 3, sliderOffsetRow = 4, masterRow = 5;
constexpr int shownLines = 8;

QString heading(int level, const QString& text) {
    // Both values go into one arg call, so a "%1" inside the text is left as it is. The text is
    // escaped because a show or domain name may contain HTML characters.
    return QString("<H%1><center>%2</center></H%1>").arg(QString::number(level), text.toHtmlEscaped());
}

QString describe(const NetworkStationData& station) {
    // A count of zero leaves no trace: 6 buttons and 2 faders give "6B2F", 6 buttons alone give
    // "6B".
    const auto count = [](int number, char letter) {
        return number == 0 ? QString() : QString::number(number) + letter;
    };
    // A global station shows its page and its first button and slider, counted from 1: offsets 0
    // and 4 read "1:5". Otherwise the room's name is shown, and a room index outside the list
    // gives the fallback text.
    const QString place =
        station.room == NetworkStationData::global
            ? PanelSetup_QuorlanStations::tr("Global ") + MemoryApi::memoryPageName(station.page) +
                  QString(" %1:%2").arg(station.buttonOffset + 1).arg(station.sliderOffset + 1)
            : RoomApi::roomNames().value(station.room, PanelSetup_QuorlanStations::tr("UNKNOWN ROOM"));
    return station.name + " " + count(station.buttonCount(), 'B') + count(station.faderCount(), 'F') + " " + place +
           (station.isMuted ? " --MUTED--" : "");
}
}  // namespace

void PanelSetup_QuorlanStations::build() {
    setHeaderHeight(iconButtonSize);
    setFooterHeight(iconButtonSize);
    SetupFormPage::build();
    buildForm();
    // clang-format off
    delete_ = addFooterButton(0, {":/images/icons/delete_nsb.png", tr("Delete Station"), "DELETE", "quorlan_delete"});
    add_ = addFooterButton(1, {":/images/icons/add_nsb.png", {}, "ADD", "quorlan_add"});
    identify_ = addFooterButton(2, {":/images/icons/identify.png", tr("Identify Station"), "IDENTIFY", "quorlan_identify"});
    edit_ = addFooterButton(3, {":/images/icons/edit.png", tr("Edit Station"), "EDIT", "quorlan_edit"});
    mute_ = addFooterButton(4, {":/images/icons/mute_nsb.png", tr("Toggle Mute"), "MUTE", "quorlan_mute"});
    password_ = addFooterButton(5, {":/images/icons/domain_passwd_querty.png", tr("Enter Password"), "PASSWORD", "quorlan_password"});
    // clang-format on
    identify_->setMode(GraphicsButton::Mode::Toggle);

    list_ = new QGraphicsTextItem(mainRegion());
    list_->setTextWidth(mainWidth());
    list_->setFont(theme().font14px);
    list_->setDefaultTextColor(theme().valueColor);
    const auto addListButton = [this](qreal x, const QString& text, const QString& value) {
        const QRectF place(x, mainHeight() - iconButtonSize, iconButtonSize, iconButtonSize);
        auto* const button = new GraphicsButton(place, mainRegion(), text, value, "quorlan_" + value);
        connect(button, &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
        return button;
    };
    up_ = addListButton(0, tr("UP"), "list_up");
    down_ = addListButton(mainWidth() - iconButtonSize, tr("DOWN"), "list_down");

    // The domain page lies over the same area as the list and the form, and showView makes sure
    // that it is visible only in its own view.
    domainPage_ = new PanelSetup_DomainPassword(nullptr, mainRegion()->rect(), mainRegion());
    domainPage_->build();
    // Applying and cancelling there both end in done, so both lead back to the assigned list.
    connect(domainPage_, &PanelSetup_DomainPassword::done, this, [this] { showView(View::Assigned); });
}

void PanelSetup_QuorlanStations::buildForm() {
    using enum PanelFieldDataFormat;
    // The rows with the range 0 to 0 get their real choices or range in openEditor, because rooms,
    // page names and the number of faders can differ each time.
    const QString section = tr("Station");
    // Id, section and its order, label, value, format, range, encoder, entry button.
    addRows(form(), {
                        {nameRow, section, 0, tr("Name"), QString(), Text, {}, {}, -1, true},
                        {roomRow, section, 0, tr("Room"), 0, DateTime, 0, 0, 0, false},
                        {pageRow, section, 0, tr("Memory Page"), 0, DateTime, 0, 0, 1, false},
                        {buttonOffsetRow, section, 0, tr("Button Offset"), 1, OneTo1000, 1, 399, 2, true},
                        {sliderOffsetRow, section, 0, tr("Slider Offset"), 1, OneTo1000, 1, 399, 3, true},
                        {masterRow, section, 0, tr("Master Slider"), 0, DateTime, 0, 0, 4, false},
                    });
    form()->addPropertyChoice(masterRow, 0, tr("No Master"));
}

void PanelSetup_QuorlanStations::activate(QVariant) { showView(view_); }

void PanelSetup_QuorlanStations::deactivate() {
    identify_->setDown(false);
    // The next activate opens on the assigned list, whatever view was left.
    view_ = View::Assigned;
    SetupFormPage::deactivate();
}

// --- What is shown ---

void PanelSetup_QuorlanStations::showView(View view) {
    // Set first, because the length of the list and the helpers called below depend on it.
    view_ = view;
    assigned_ = RoomApi::networkStations();
    // The discovered stations are fetched only for their own view, so the list stays as it was
    // while another view is open.
    if (view == View::Discovered) discovered_ = RoomApi::discoveredNetworkStations();
    // Callers may move the highlight past either end. With 5 stations, index 3 and 4 ticks give 7,
    // which becomes 4. An empty list gives 0, so an index of 0 is no proof that there is a
    // station.
    highlight() = std::clamp(highlight(), 0, std::max(listLength() - 1, 0));
    setFormVisible(view == View::Editor);
    domainPage_->setPanelVisible(view == View::Domain);
    list_->setVisible(view == View::Assigned || view == View::Discovered);
    list_->setHtml(listText());
    showButtons();
    // Comes after showButtons, which may have released the identify button. The station last
    // identified is then switched off here.
    followIdentify();
}

void PanelSetup_QuorlanStations::showButtons() {
    const bool isAssigned = view_ == View::Assigned, isDiscovered = view_ == View::Discovered;
    const bool hasStation = listLength() > 0;
    // These act on an assigned station, so they vanish when there is none.
    for (GraphicsButton* const button : {delete_, edit_, mute_}) button->setVisible(isAssigned && hasStation);
    for (GraphicsButton* const button : {up_, down_}) button->setVisible(editionFlag && (isAssigned || isDiscovered));
    password_->setVisible(isAssigned || isDiscovered);
    identify_->setVisible(view_ != View::Domain && hasStation);
    // A hidden button must not stay pressed, or the identify signal would go on with no way to end
    // it.
    if (view_ == View::Domain || !hasStation) identify_->setDown(false, true);
    add_->setVisible(isAssigned || (isDiscovered && hasStation));
    // One button serves two purposes: in the assigned list it opens the discovered one, and there
    // it adds all that were found. buttonDown makes the same distinction by view.
    add_->setText(isDiscovered ? tr("Add All") : tr("Add Station"));
    add_->setPixmap(ui::icon(isDiscovered ? ":/images/icons/add_all_nsb.png" : ":/images/icons/add_nsb.png", {40, 40}));
    // The discovered list uses the form's Apply and Cancel keys though the form is hidden. Apply
    // adds the highlighted station and needs one, while Cancel is shown even for an empty list.
    if (!isDiscovered) return;
    applyKey()->setVisible(hasStation);
    cancelKey()->show();
}

QString PanelSetup_QuorlanStations::listText() const {
    const QString stored = PanelSetup_DomainPassword::storedDomain();
    const QString domain = stored.isEmpty() ? tr("Unsecured") : stored;
    if (view_ == View::Discovered) {
        // The singular and the plural are whole sentences, so that each can be translated on its
        // own.
        const QString found = discovered_.size() == 1 ? tr("Discovered %1 Station in Brindle Security Domain %2")
                                                      : tr("Discovered %1 Stations in Brindle Security Domain %2");
        return heading(3, found.arg(QString::number(discovered_.size()), domain)) +
               htmlList(discovered_, discoveredIndex_, shownLines);
    }
    QString text = heading(2, tr("Brindle Security Domain Name: ") + domain);
    // Explains why stations may be missing: without a stored domain the first hint appears, with
    // one the second, and only while its password is needed.
    if (stored.isEmpty()) {
        text += heading(3, tr("Use latest Orvanta PC Software to secure in order to see NSB stations"));
    } else if (RoomApi::needsDomainPassword()) {
        text += heading(3, tr("Enter the domain's password in order to see its stations"));
    }
    QStringList lines;
    std::ranges::transform(assigned_, std::back_inserter(lines), describe);
    return text + heading(3, tr("Assigned Stations in Showfile ") + ShowApi::currentShowName()) +
           htmlList(lines, assignedIndex_, shownLines);
}

int PanelSetup_QuorlanStations::listLength() const {
    // The editor and the domain page count the assigned stations as well, since they are opened
    // over that list.
    return static_cast<int>(view_ == View::Discovered ? discovered_.size() : assigned_.size());
}

std::optional<NetworkStationData> PanelSetup_QuorlanStations::highlightedStation() const {
    // value() allows an index outside the list, and the result is empty if the line can't be read
    // as a station.
    if (view_ == View::Discovered) return NetworkStationData::fromLine(discovered_.value(discoveredIndex_));
    return assignedIndex_ < assigned_.size() ? std::optional(assigned_[assignedIndex_]) : std::nullopt;
}

void PanelSetup_QuorlanStations::moveHighlight(int steps) {
    // Left unchecked on purpose of order: showView reloads the list first and then limits the
    // index to its new length.
    highlight() += steps;
    showView(view_);
}

void PanelSetup_QuorlanStations::followIdentify() {
    // At most one station is identified at a time, and it follows the highlight while the button
    // is down. Moving from one station to the next switches the first off and then the second on.
    // Releasing the button only switches off.
    const auto station = identify_->isDown() ? highlightedStation() : std::nullopt;
    const auto wanted = station ? std::optional(station->id) : std::nullopt;
    // showView calls this at each refresh, so an unchanged station must not be sent the command
    // again.
    if (wanted == identified_) return;
    if (identified_) RoomApi::identifyStation(*identified_, false);
    identified_ = wanted;
    if (identified_) RoomApi::identifyStation(*identified_, true);
}

// --- What is done ---

void PanelSetup_QuorlanStations::buttonDown(QVariant value) {
    SetupFormPage::buttonDown(value);
    if (value == "list_up" || value == "list_down") return moveHighlight(value == "list_up" ? -1 : 1);
    if (value == "IDENTIFY") return followIdentify();
    // Has to stand before the general "ADD" case, which would otherwise open the discovered list
    // again instead of adding its stations.
    if (value == "ADD" && view_ == View::Discovered) return addStations(discovered_);
    if (value == "ADD") {
        // The search starts at the top, not where an earlier one ended.
        discoveredIndex_ = 0;
        return showView(View::Discovered);
    }
    if (value == "PASSWORD") {
        // The domain page empties its form when it closes, so its rows are loaded before it is
        // shown.
        domainPage_->activate({});
        return showView(View::Domain);
    }
    // What follows needs a highlighted station of the assigned list. In the other views the
    // optional is empty and the value is ignored here.
    auto station = view_ == View::Assigned ? highlightedStation() : std::nullopt;
    if (!station) return;
    if (value == "EDIT") openEditor(*station);
    if (value == "DELETE") {
        RoomApi::removeNetworkStation(station->id);
        // The highlight goes to the station before the removed one: from index 2 to 1. From index
        // 0 it becomes -1, which showView brings back to 0. The call also reloads the list.
        moveHighlight(-1);
    }
    if (value == "MUTE") {
        // Only the local copy is flipped. changeNetworkStation passes it on, and showView then
        // reads the list again.
        station->isMuted = !station->isMuted;
        RoomApi::changeNetworkStation(*station);
        showView(view_);
    }
}

void PanelSetup_QuorlanStations::buttonUp(QVariant value) {
    // Identify is a toggle, so its release has to be followed too, or the station would go on
    // identifying itself.
    if (value == "IDENTIFY") followIdentify();
}

void PanelSetup_QuorlanStations::encoderTick(QVariant encoder, int ticks) {
    if (view_ == View::Editor) return SetupFormPage::encoderTick(encoder, ticks);
    if (view_ == View::Domain) return domainPage_->encoderTick(encoder, ticks);
    // In the lists, encoders 1 and 2 both move the highlight, one line for each tick.
    if (encoder == 1 || encoder == 2) moveHighlight(ticks);
}

void PanelSetup_QuorlanStations::timerInterrupt() {
    if (view_ == View::Editor) return SetupFormPage::timerInterrupt();
    // The bits 1 and 2 of the mask match the encoders that encoderTick accepts in the lists.
    view_ == View::Domain ? domainPage_->timerInterrupt() : lightEncoders(0b0110);
}

void PanelSetup_QuorlanStations::addStations(const QStringList& lines) {
    // Static, so the pattern is built once and not at every call.
    static const QRegularExpression control("[BFS]");
    for (const QString& line : lines) {
        const auto station = NetworkStationData::fromLine(line);
        // Lines that can't be read are skipped, and so are stations whose controls contain none of
        // these three letters.
        if (station && station->controls.contains(control)) RoomApi::addNetworkStation(*station);
    }
    showView(View::Assigned);
}

void PanelSetup_QuorlanStations::openEditor(const NetworkStationData& station) {
    // Kept for its id, by which applyButton finds the station again, and for its numbers of
    // buttons and faders, on which enableRows depends.
    edited_ = station;
    form()->clearEditedFlags();
    // "Global" takes the first place, so the row shows the room index plus 1: room 2 is choice 3,
    // and -1 is choice 0. applyButton subtracts the 1 again.
    setOptions(roomRow, QStringList(tr("Global")) + RoomApi::roomNames());
    setOptions(pageRow, memoryPageNames());
    // Choices and ranges are set before the values, which have to fit into them. Zero means no
    // master, and the highest is the station's last fader.
    form()->setPropertyRange(masterRow, 0, station.faderCount());
    form()->setPropertyValue(nameRow, station.name);
    form()->setPropertyValue(roomRow, station.room + 1);
    showPlace(pageRow, station.page);
    form()->setPropertyValue(buttonOffsetRow, station.buttonOffset + 1);
    form()->setPropertyValue(sliderOffsetRow, station.sliderOffset + 1);
    form()->setPropertyValue(masterRow, station.masterSlider);
    // Reads the room row and edited_, so both have to be filled by now.
    enableRows();
    showView(View::Editor);
}

/// A station in a room plays what the room's space says.
void PanelSetup_QuorlanStations::enableRows() {
    const bool isGlobal = number(roomRow) == 0;
    form()->setPropertyEnabled(pageRow, isGlobal);
    // An offset also needs controls to apply to: a global station without buttons has this row
    // disabled, and one without faders the two below.
    form()->setPropertyEnabled(buttonOffsetRow, isGlobal && edited_.buttonCount() > 0);
    for (const int row : {sliderOffsetRow, masterRow}) {
        form()->setPropertyEnabled(row, isGlobal && edited_.faderCount() > 0);
    }
}

void PanelSetup_QuorlanStations::applyButton() {
    // In the discovered list, Apply adds just the highlighted line. With the index outside the
    // list, mid gives an empty list and nothing is added.
    if (view_ == View::Discovered) return addStations(discovered_.mid(discoveredIndex_, 1));
    // As it is now: a macro may have muted it meanwhile.
    for (NetworkStationData station : RoomApi::networkStations()) {
        // Matched by id, since the position in the list may have changed. If the station has gone
        // meanwhile, nothing is written and the editor just closes.
        if (station.id != edited_.id) continue;
        station.name = form()->propertyValue(nameRow).toString();
        station.room = number(roomRow) - 1;
        station.page = number(pageRow);
        // Shown numbers count from 1 and stored ones from 0, so a typed 1 is stored as 0. The page
        // and the master slider are stored as they stand.
        station.buttonOffset = number(buttonOffsetRow) - 1;
        station.sliderOffset = number(sliderOffsetRow) - 1;
        station.masterSlider = number(masterRow);
        RoomApi::changeNetworkStation(station);
        // The name goes to two places: into the show's station entry above and to the device
        // itself here.
        RoomApi::renameQuillnetDevice(station.id, station.name);
    }
    showView(View::Assigned);
}
