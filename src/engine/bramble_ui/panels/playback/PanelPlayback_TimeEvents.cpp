/*
 * Lists the time events in one part of the panel and shows the selected one in a form in the
 * other. The API calls work by row, so selected_ holds the row while shown_ holds the handle of
 * the event in the form, and followShown moves the row after the handle when the list has shifted.
 * The timer reads the events again and refills the rows. Choosing, deleting and moving rows first
 * run applyEdits, then select, which loads the form. setEditMode also reloads it, so Done has to
 * call applyForm before leaving edit mode.
 */
#include "bramble_ui/panels/playback/PanelPlayback_TimeEvents.h"

#include <algorithm>

#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/TimeEventApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/panels/common/ActionRows.h"
#include "bramble_ui/panels/playback/EditorParts.h"
#include "bramble_ui/prompts/FieldEditor.h"
#include "bramble_ui/widgets/GraphicsItemList.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"

namespace {
constexpr int hintControl = 3004;
// The seven lowest bits set: 1 + 2 + 4 + 8 + 16 + 32 + 64. A new event gets this as its days.
constexpr int everyDay = 127;
constexpr int pixelsPerTick = 20;
constexpr int scrollEncoderMask = 1;
}  // namespace

PanelPlayback_TimeEvents::PanelPlayback_TimeEvents(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseSplitPanel(rootPanel, rect, 2, parentItem, false) {
    setHintControlId(hintControl);
    setRightWidth(iconButtonSize);
}

void PanelPlayback_TimeEvents::build() {
    BaseSplitPanel::build();
    list_ = new GraphicsItemList(part(0)->rect(), part(0));
    list_->setBrush(theme().playbackModeDark);
    connect(list_, &ScrollRows::itemSelected, this, &PanelPlayback_TimeEvents::choose);
    connect(list_, &ScrollRows::itemTripleClicked, this, &TimeEventApi::runTimeEventMacro);
    connect(list_, &ScrollRows::itemsDeleted, this, &PanelPlayback_TimeEvents::itemsDeleted);
    connect(list_, &ScrollRows::itemMoved, this, &PanelPlayback_TimeEvents::itemMoved);
    buildForm();
    buttons_ = DoneAndCancel(this, rightRegion(), "Time Event");
    buttons_.setVisible(false);
    connect(facadeCore, &FacadeCore::showFileOpened, this, [this] {
        // Set before setEditMode, which selects this row and so loads the form from the new show.
        // Edits that were pending for the old show are dropped.
        selected_ = 0;
        setEditMode(false);
    });
}

void PanelPlayback_TimeEvents::buildForm() {
    form_ = makeEditorForm(part(1)->rect(), part(1));
    const QStringList types = TimeEventApi::timeEventTypeNames();
    addRows(form_, {
                       {.id = name, .label = tr("Name"), .value = tr("Time Event"), .entryButton = true},
                       {.id = type,
                        .label = tr("Type"),
                        .value = 0,
                        .minimum = 0,
                        .maximum = int(types.size()) - 1,
                        .encoder = 0,
                        .options = types},
                       {.id = time,
                        .label = tr("Time"),
                        .value = QTime(),
                        .format = PanelFieldDataFormat::DateTime,
                        .encoder = 1,
                        .entryButton = true,
                        .displayMode = PropertyDisplayMode::Time},
                       {.id = days,
                        .label = tr("Days"),
                        .value = 0,
                        .format = PanelFieldDataFormat::DateTime,
                        .entryButton = true,
                        .displayMode = PropertyDisplayMode::Weekdays},
                   });
    actionRows().add(1, 1);
    form_->setColumnTitle(0, tr("Event Timing"));
    form_->setColumnTitle(1, tr("Action"));

    editor_ = new FieldEditor(form_, this);
    // A new type changes what the time row means, so followType adapts that row. Edits with other
    // ids, those of the timing rows included, are passed to the action rows.
    connect(editor_, &FieldEditor::edited, this,
            [this](const QVariant& id) { id == type ? followType() : actionRows().propertyEdited(id); });
}

// A fresh object over the same form on each call, so form_ has to exist first. What was edited
// lives in the form and is seen by the next object too.
ActionRows PanelPlayback_TimeEvents::actionRows() const { return {*form_, firstAction, ActionRows::Owner::timeEvent}; }

void PanelPlayback_TimeEvents::activate(QVariant context) {
    BaseSplitPanel::activate(context);
    // Loading the form now would replace values under the editor that is still open.
    if (editor_->isOpen()) return;
    // Brings selected_ up to date before select loads by row. If the shown event went from row 2
    // to 3 while the panel was away, select(2) would load its neighbour.
    followShown(TimeEventApi::timeEvents());
    select(selected_);
}

// --- The list ---

void PanelPlayback_TimeEvents::timerInterrupt() {
    refreshList();
    editMode_ ? editor_->lightEncoders() : lightEncoders(scrollEncoderMask);
}

void PanelPlayback_TimeEvents::refreshList() {
    const QList<TimeEventRow> events = TimeEventApi::timeEvents();
    list_->setItemCount(static_cast<int>(events.size()));
    for (int index = 0; const TimeEventRow& event : events) {
        list_->setItem(index++, event.name, TimeEventApi::timeEventText(event), statusText(event), 0, false,
                       theme().upLook.middle, theme().upLook.border);
    }
    followShown(events);
    // The first event is selected as it comes: else Done would give it the values of an empty form.
    if (!shown_ && !events.isEmpty()) select(selected_);
}

/// Events come and go by other roads too. The form keeps its event, or lets go when that was deleted.
void PanelPlayback_TimeEvents::followShown(const QList<TimeEventRow>& events) {
    const auto shown = std::ranges::find(events, shown_, &TimeEventRow::event);
    const int place = static_cast<int>(shown - events.begin());
    if (!shown_ || place == selected_) return;
    // The event stands in another row now, say 3 instead of 2 after one was added before it. Only
    // the row is corrected; the form is not loaded again, so what was typed stays.
    if (shown != events.end()) return list_->setCurrentItem(selected_ = place);
    shown_ = {};
    setEditMode(false);
}

QString PanelPlayback_TimeEvents::statusText(const TimeEventRow& event) {
    // The leading space joins the time to the phrases below; notToday does without a time.
    const QString when = ' ' + TimeEventApi::timeOfDayText(event.timeToday);
    switch (event.status) {
        case TimeEventStatus::notToday:
            return tr("No events today");
        case TimeEventStatus::next:
            return (event.isAfterMidnight ? tr("Next tomorrow at") : tr("Next today at")) + when;
        case TimeEventStatus::skippingNext:
            return tr("Skipping next at") + when;
        case TimeEventStatus::ran:
            return tr("Last today at") + when;
        case TimeEventStatus::skipped:
            return tr("Skipped last at") + when;
        case TimeEventStatus::missed:
            return tr("Missed today at") + when;
    }
    return {};
}

void PanelPlayback_TimeEvents::choose(int index) {
    // Must come first, because select loads another event over the values in the form. While
    // editing, a touch on another row therefore writes the pending edits.
    applyEdits();
    select(index);
}

void PanelPlayback_TimeEvents::select(int index) {
    // The list may not have been refilled since events were added or deleted, so its length is set
    // before the index is checked against it. Index 4 with 3 events falls back to 0.
    list_->setItemCount(TimeEventApi::timeEventCount());
    selected_ = index < list_->itemCount() ? index : 0;
    list_->setCurrentItem(selected_);
    loadForm();
}

void PanelPlayback_TimeEvents::itemsDeleted(const QList<int>& indexes) {
    if (indexes.isEmpty()) return;
    // Written while the rows still match the events, before the deletions shift them.
    applyEdits();
    // Goes from the last index to the first, so that the remaining indexes stay right. For 1 and
    // 3, deleting 1 first would bring the event from row 3 to row 2. This relies on ascending
    // indexes.
    for (auto index = indexes.rbegin(); index != indexes.rend(); ++index) {
        TimeEventApi::deleteTimeEvent(*index);
        engineLog.Write(QString("Time Event %1 deleted ").arg(*index), LogCode::UserSoftware);
    }
    // Selects the row before the first deleted one: deleting 2 and 4 selects 1, deleting 0 selects
    // 0.
    select(std::max(indexes.first() - 1, 0));
    refreshList();
    if (list_->itemCount() == 0) setEditMode(false);
}

void PanelPlayback_TimeEvents::itemMoved(int from, int to) {
    // The edits belong to the event at its old place, so they are written before the move changes
    // the rows.
    applyEdits();
    TimeEventApi::moveTimeEvent(from, to);
    engineLog.Write(QString("Time Event %1 moved to: %2").arg(from).arg(to + 1), LogCode::PlayCues);
    select(to);
    refreshList();
}

// --- Keys and encoders ---

void PanelPlayback_TimeEvents::buttonDown(QVariant value) {
    const int code = value.toInt();
    // The tests that ask for edit mode come before the plain ones, so the later Edit and Release
    // branches are reached only outside it. Edit thus opens the form and then acts as Done;
    // Release acts as Cancel before it can ask for a full release.
    if (value == DoneAndCancel::done || (code == ConsoleKey::edit && editMode_)) {
        applyForm();
        setEditMode(false);
    } else if (value == DoneAndCancel::cancel || (code == ConsoleKey::release && editMode_)) {
        setEditMode(false);
    } else if (code == ConsoleKey::edit) {
        setEditMode(true);
    } else if (code == ConsoleKey::release) {
        ProgrammerApi::confirmFullRelease();
    } else if (ConsoleKey::IsEncoder(code) && editMode_) {
        form_->openEditorForEncoder(code - ConsoleKey::encoderA);
    } else if (code == StripCode::addEvent) {
        // The new event starts at midnight with all seven day bits set. It is not put into the
        // list here; the next timer run does that through refreshList.
        TimeEventApi::addTimeEvent(tr("New Event"), QTime(0, 0), TimeEventType::atTime, everyDay);
    }
}

void PanelPlayback_TimeEvents::encoderTick(QVariant encoder, int ticks) {
    if (editMode_) return editor_->encoderTick(encoder, ticks);
    // Three ticks scroll by 60 pixels. With Shift held, the direction alone counts and the list
    // jumps to one of its ends.
    if (!consoleDisplay->shiftState()) return list_->scrollBy(ticks * pixelsPerTick);
    ticks < 0 ? list_->scrollToTop() : list_->scrollToBottom();
}

QColor PanelPlayback_TimeEvents::editKeyColor() const {
    if (TimeEventApi::timeEventCount() == 0) return theme().keyIdleColor;
    return editMode_ ? theme().keyEditingColor : theme().keyActiveColor;
}

quint32 PanelPlayback_TimeEvents::editKeyBlinkPattern() const {
    if (TimeEventApi::timeEventCount() == 0) return 0;
    return editMode_ ? Blink::even : Blink::steady;
}

// --- The form ---

void PanelPlayback_TimeEvents::setEditMode(bool on) {
    // Stays off while there are no events, so the lines below use the member and not the argument.
    editMode_ = on && TimeEventApi::timeEventCount() > 0;
    list_->setEditMode(editMode_);
    form_->setLocked(!editMode_);
    form_->clearEditedFlags();
    buttons_.setVisible(editMode_);
    // Loads the form from the stored event, which is how leaving without applyForm discards the
    // typed values.
    select(selected_);
}

void PanelPlayback_TimeEvents::loadForm() {
    const QList<TimeEventRow> events = TimeEventApi::timeEvents();
    // With no event at this row the handle becomes null and the form keeps its old content;
    // refreshList selects again once an event exists.
    shown_ = selected_ < events.size() ? events[selected_].event : Handle();
    if (!shown_) return;
    const TimeEventRow& event = events[selected_];
    form_->setTitle(event.name);
    form_->setPropertyValue(name, event.name);
    form_->setPropertyValue(time, event.time);
    form_->setPropertyValue(days, event.days);
    // Set before followType, which reads the type back from the form.
    form_->setPropertyValue(type, static_cast<int>(event.type));
    followType();
    // An event without a macro shows the rows of a default one.
    actionRows().show(TimeEventApi::timeEventMacro(selected_).value_or(StoredMacroClass()));
}

void PanelPlayback_TimeEvents::followType() {
    // A temporary event that carries just the type, so that hasOffset can be asked for a type that
    // is not stored yet.
    const TimeEventRow chosen{.type = static_cast<TimeEventType>(form_->propertyValue(type).toInt())};
    const bool isTimeOfDay = chosen.type == TimeEventType::atTime;
    // The time row is enabled for a time of day or an offset and locked for other types. The
    // twelve-hour clock is used for a time of day alone, since an offset is a duration.
    form_->setPropertyEnabled(time, isTimeOfDay || chosen.hasOffset());
    form_->setPropertyName(time, chosen.hasOffset() ? tr("Offset") : tr("Time"));
    editor_->isTwelveHour = isTimeOfDay && TimeEventApi::hasTwelveHours();
    form_->setTwelveHourClock(editor_->isTwelveHour);
}

/// Before another event comes into the form.
void PanelPlayback_TimeEvents::applyEdits() {
    if (editMode_ && form_->hasEdits()) applyForm();
    // Cleared outside edit mode too, so no flag carries over to the next event.
    form_->clearEditedFlags();
}

/// The form can't show every type and macro that an event may have; those two stay unless they were edited.
void PanelPlayback_TimeEvents::applyForm() {
    const Handle edited = shown_;
    // The setters below work by row, so the row is brought up to date with the handle first.
    followShown(TimeEventApi::timeEvents());
    if (shown_ != edited) return;
    TimeEventApi::setTimeEventDays(selected_, form_->propertyValue(days).toInt());
    // Applying the form also enables the event, and Done applies it even when nothing was edited.
    TimeEventApi::setTimeEventEnabled(selected_, true);
    TimeEventApi::setTimeEventName(selected_, form_->propertyValue(name).toString());
    TimeEventApi::setTimeEventTime(selected_, form_->propertyValue(time).toTime());
    if (form_->isPropertyEdited(type))
        TimeEventApi::setTimeEventType(selected_, static_cast<TimeEventType>(form_->propertyValue(type).toInt()));
    const ActionRows action = actionRows();
    // The action rows are applied to the macro as it is stored now, so an event without one gets
    // none here.
    if (const auto macro = TimeEventApi::timeEventMacro(selected_); macro && action.isEdited())
        TimeEventApi::setTimeEventMacro(selected_, action.appliedTo(*macro));
}
