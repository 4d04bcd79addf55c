/*
 * Builds the form rows for a cue's times, follow and link, fills them from a playlist entry and
 * writes them back. `add` has to run first, because the other methods address rows by the ids it
 * creates. Showing goes from CueApi through `valuesOf` into the form; `store` goes the other way,
 * row by row. A negative fade stands for "no fade of its own" throughout, and `store` replaces it
 * with the cue's fade when its delay is in use.
 */
#include "bramble_ui/panels/common/CueRows.h"

#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"

namespace {
// Lies below 0, the least real time, so that `store` can tell it by its sign.
constexpr double notSet = -1;
constexpr double longestTime = 999;
// Seconds, for an entry that has no base times to read.
constexpr double newCueFade = 5;

/// The times of one kind of attributes; the row of the delay follows that of the fade.
constexpr struct {
    CueRows::Id fade;
    ItemFadetime::Column column;
} familyTimes[] = {
    {CueRows::colorFade, ItemFadetime::color},
    {CueRows::positionFade, ItemFadetime::position},
    {CueRows::shapeFade, ItemFadetime::shape},
};

// The follow time counts in one follow mode alone, so its row is locked in the others.
void enableFollowTime(GraphicsItemEditForm& form) {
    form.setPropertyEnabled(CueRows::followTime, form.propertyValue(CueRows::followMode) == int{FollowMode::inTime});
}

// The name comes separately because a new cue has no entry to read it from; it replaces the one
// that `valuesOf` found.
void show(GraphicsItemEditForm& form, int playlist, int entry, const QString& name) {
    const QStringList names = CueApi::playlistEntryNames(playlist);
    form.setPropertyOptions(CueRows::link, names);
    // Five names give the range -1 to 4. An empty playlist would give a maximum of -1, which is
    // raised to 0.
    form.setPropertyRange(CueRows::link, -1, std::max(static_cast<int>(names.size()) - 1, 0));

    QMap<int, QVariant> values = CueRows::valuesOf(playlist, entry);
    values[CueRows::name] = name;
    for (const auto& [row, value] : values.asKeyValueRange()) form.setPropertyValue(row, value);
    // Has to follow the loop, since it reads the follow mode that was just put in.
    enableFollowTime(form);
}
}  // namespace

void CueRows::add(GraphicsItemEditForm& form, PanelFieldDataFormat optionalFade) {
    // `least` decides more than the minimum: it is also the starting value, and `notSet` there
    // makes the time optional, with its own format and an extra choice. Other times run from 0 to
    // 999.
    const auto addTime = [&](int column, Id id, const QString& section, int encoder, const QString& label,
                             double least = 0) {
        form.addProperty({.id = id,
                          .section = section,
                          .sectionOrder = encoder + 1,
                          .label = label,
                          .value = least,
                          .format = least == notSet ? optionalFade : PanelFieldDataFormat::Seconds,
                          .minimum = least,
                          .maximum = longestTime,
                          .encoder = encoder,
                          .entryButton = true,
                          .timeFormat = true},
                         column);
        // Gives -1 a text, so that the operator doesn't see it as a negative time.
        if (least == notSet) form.addPropertyChoice(id, notSet, "---");
    };
    form.addProperty({.id = name, .label = tr("Name"), .value = tr("Cue"), .entryButton = true});
    addTime(0, fade, tr("Time"), 0, tr("Fade"));
    addTime(0, delay, tr("Time"), 1, tr("Delay"));
    addTime(0, downFade, tr("Down Time"), 2, tr("Down Fade"), notSet);
    addTime(0, downDelay, tr("Down Time"), 3, tr("Down Delay"));

    const QStringList followModes{tr("Wait for Go"), tr("Follow On After Fade"), tr("Follow On In Time"),
                                  tr("Follow On Immediate")};
    // The position in this list is stored as the follow mode and compared with FollowMode::inTime,
    // so the order of the texts must match the numbers of FollowMode.
    form.addProperty({.id = followMode,
                      .section = tr("Follow"),
                      .sectionOrder = 1,
                      .label = tr("Follow"),
                      .value = 0,
                      .minimum = 0,
                      .maximum = 3,
                      .encoder = 0,
                      .options = followModes},
                     1);
    addTime(1, followTime, tr("Follow"), 1, tr("Follow Time"));
    // The maximum of 0 is provisional: `show` sets the range and the names once the playlist is
    // known.
    form.addProperty({.id = link,
                      .section = tr("Link"),
                      .sectionOrder = 3,
                      .label = tr("Link"),
                      .value = -1,
                      .minimum = -1,
                      .maximum = 0,
                      .encoder = 2},
                     1);
    form.addPropertyChoice(link, -1, tr("Next Cue"));

    addTime(2, positionFade, tr("Position Timing"), 0, tr("Position Fade"), notSet);
    addTime(2, positionDelay, tr("Position Timing"), 1, tr("Position Delay"));
    addTime(2, colorFade, tr("Color Timing"), 2, tr("Color Fade"), notSet);
    addTime(2, colorDelay, tr("Color Timing"), 3, tr("Color Delay"));
    addTime(3, shapeFade, tr("Shape Timing"), 0, tr("Shape Fade"), notSet);
    addTime(3, shapeDelay, tr("Shape Timing"), 1, tr("Shape Delay"));

    // The titles go to columns 0 to 3 in turn and must keep step with the column numbers passed
    // above.
    for (int column = 0;
         const QString& title : {tr("Basic Properties"), tr("Follow"), tr("Pos/Col Times"), tr("Shape Times")}) {
        form.setColumnTitle(column++, title);
    }
    // Runs after an edit of any row, not just of the follow mode. The form is sender and context
    // at once, so the captured reference can't outlive it.
    QObject::connect(&form, &GraphicsItemEditForm::propertyEdited, &form, [&form] { enableFollowTime(form); });
}

QMap<int, QVariant> CueRows::valuesOf(int playlist, int entry) {
    const ItemFadetime base =
        CueApi::playlistEntryFadetime(playlist, entry, ItemFadetime::base).value_or(ItemFadetime{.fade = newCueFade});
    // A negative follow time is raised to 0, the least that its row allows.
    QMap<int, QVariant> values{
        {name, CueApi::playlistEntryName(playlist, entry)},
        {fade, base.fade},
        {delay, base.delay},
        {downFade, base.downFade},
        {downDelay, base.downDelay},
        {followTime, std::max(CueApi::playlistEntryFollowTime(playlist, entry), 0.0)},
        {followMode, CueApi::playlistEntryFollowMode(playlist, entry)},
        {link, CueApi::playlistEntryLinkIndex(playlist, entry)},
    };
    for (const auto& [row, column] : familyTimes) {
        // A family without times falls back to a plain ItemFadetime, not to the five seconds of
        // the base fade.
        const ItemFadetime times = CueApi::playlistEntryFadetime(playlist, entry, column).value_or(ItemFadetime());
        values[row] = times.fade;
        // Works because each delay comes right after its fade in `Id`; a row put between them
        // would break this and `store`.
        values[row + 1] = times.delay;
    }
    return values;
}

void CueRows::showCue(GraphicsItemEditForm& form, int playlist, int entry) {
    show(form, playlist, entry, CueApi::playlistEntryName(playlist, entry));
}

// No entry has the index -1, so `valuesOf` gives the values of a new cue.
void CueRows::showNewCue(GraphicsItemEditForm& form, int playlist, const QString& cueName) {
    show(form, playlist, -1, cueName);
}

void CueRows::store(const GraphicsItemEditForm& form, int playlist, int entry, Scope scope) {
    const auto seconds = [&form](int row) { return form.propertyValue(row).toDouble(); };
    const auto isDue = [&](int row) { return scope == Scope::allRows || form.isPropertyEdited(row); };
    // `row` is the fade and `row + 1` its delay. The setters are parameters because down times
    // have their own, though they share the base column.
    const auto storePair = [&](int row, int column, auto setFade, auto setDelay) {
        // With a position delay of 2, a position fade of -1 and a cue fade of 5, the position gets
        // fade 5 and delay 2. With a delay of 0 the -1 is handed on as it is.
        const bool borrowsFade = seconds(row + 1) > 0 && seconds(row) < 0;
        // A borrowed fade is written even if its row wasn't edited, as the delay needs it. For
        // another cue that holds only if the delay was edited, since the values in the form belong
        // to the shown cue.
        if (isDue(row) || (borrowsFade && (scope != Scope::editsToOtherCue || isDue(row + 1))))
            setFade(playlist, entry, column, seconds(borrowsFade ? fade : row));
        if (isDue(row + 1)) setDelay(playlist, entry, column, seconds(row + 1));
    };
    if (isDue(name)) CueApi::setCueName(playlist, entry, form.propertyValue(name).toString());
    storePair(fade, ItemFadetime::base, CueApi::setCueFadeTime, CueApi::setCueDelayTime);
    storePair(downFade, ItemFadetime::base, CueApi::setCueDownTime, CueApi::setCueDownDelayTime);
    for (const auto& [row, column] : familyTimes)
        storePair(row, column, CueApi::setCueFadeTime, CueApi::setCueDelayTime);
    if (isDue(followTime)) CueApi::setCueFollowTime(playlist, entry, seconds(followTime));
    if (isDue(followMode)) CueApi::setCueFollowMode(playlist, entry, form.propertyValue(followMode).toInt());
    if (isDue(link)) CueApi::setCueLinkIndex(playlist, entry, form.propertyValue(link).toInt());
}
