/*
 * Translates between one macro step and four form rows, in both directions. show looks up the
 * step's kind and turns its handles into list positions; refresh then names the rows, offers the
 * choices of the chosen kind and brings the values into range; appliedTo turns positions back into
 * handles. Edits come in through propertyEdited, which ends in refresh as well. The rows must be
 * in the form, from add, before the other methods are used.
 */
#include "bramble_ui/panels/common/ActionRows.h"

#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"

namespace {
constexpr int noCategory = -1;
constexpr int gone = -1;  ///< the place of what an action names and the show no longer has
// The encoder that add gives to the third row; offerEntry takes it away and offer brings it back.
constexpr int arg1Encoder = 2;
constexpr int noEncoder = -1;
constexpr int defaultPriority = 100;
constexpr const char* defaultMidiData = "0x90 0x40 0x40 ";

template <class Naming>
QStringList namesOf(int count, const Naming& name) {
    QStringList names;
    for (int index = 0; index < count; ++index) names += name(index);
    return names;
}

QStringList playlistNames() { return namesOf(PlaylistApi::playlistCount(), PlaylistApi::playlistName); }

StoredMacroClass::Argument integer(std::int32_t value) { return {value, {}}; }
// The handle is stored as a signed number; showArguments casts it back to unsigned before a
// look-up.
StoredMacroClass::Argument reference(Handle handle) { return integer(static_cast<std::int32_t>(handle.value())); }
}  // namespace

ActionRows::ActionRows(GraphicsItemEditForm& form, int firstId, Owner owner)
    : form_(form),
      category_(firstId),
      action_(firstId + 1),
      arg1_(firstId + 2),
      arg2_(firstId + 3),
      owner_(owner),
      categories_(ActionApi::actionCategories()) {
    if (owner == Owner::memory) return;
    for (ActionCategory& category : categories_) {
        // The action row holds a position in this shortened list, so the same position can mean
        // another kind for another owner.
        std::erase_if(category.kinds,
                      [](const auto& kind) { return MacroKind{kind.kindId} == MacroKind::sACNPriority; });
    }
}

void ActionRows::add(int column, int sectionOrder) {
    for (int row = 0; const QString& label : {tr("Action Type"), tr("Action"), tr("Arg 1"), tr("Arg 2")}) {
        form_.addProperty({.id = category_ + row,
                           .section = tr("Action"),
                           .sectionOrder = sectionOrder + row,
                           .label = label,
                           .value = 0,
                           .format = PanelFieldDataFormat::DateTime,
                           .minimum = 0,
                           .maximum = 0,
                           .encoder = row},
                          column);
        ++row;
    }
    const int count = static_cast<int>(categories_.size());
    form_.setPropertyOptions(category_, namesOf(count, [this](int index) { return categories_[index].name; }));
    // The range starts at -1 so that None can be chosen beside the real categories, 0 to count -
    // 1.
    form_.setPropertyRange(category_, noCategory, count - 1);
    form_.addPropertyChoice(category_, noCategory, tr("None"));
    for (const int row : {arg1_, arg2_}) form_.addPropertyChoice(row, gone, "---");
    // An empty macro selects None, which leaves the other three rows disabled.
    show({});
}

// --- What the rows offer ---

void ActionRows::propertyEdited(const QVariant& id) {
    if (id.toInt() < category_ || id.toInt() > arg2_) return;
    const AvailMacroItemClass* const kind = chosenKind();
    // The position that another kind left in the row would pass for a priority.
    if (id.toInt() <= action_ && kind != nullptr && MacroKind{kind->kindId} == MacroKind::sACNPriority)
        replaceValue(arg1_, defaultPriority);
    // Who changes one row chooses what the others show.
    for (const int row : {arg1_, arg2_}) {
        // Choosing another playlist turns a cue shown as "---" into the first entry of that
        // playlist, while the edited row itself is left alone.
        if (row != id.toInt() && number(row) == gone) replaceValue(row, 0);
    }
    refresh();
}

void ActionRows::refresh() {
    QStringList names;
    // For None, value(-1) gives an empty category, so there are no names and the action row is
    // disabled.
    for (const AvailMacroItemClass& kind : categories_.value(number(category_)).kinds) names += kind.name;
    names.isEmpty() ? form_.setPropertyEnabled(action_, false) : offer(action_, tr("Action"), names);

    // The kind is read only after offer has settled the action row: a position of 4 left from a
    // longer category becomes 0 when the new one has two kinds.
    const AvailMacroItemClass* const kind = chosenKind();
    if (kind != nullptr && !kind->descriptors.empty()) return refreshArguments(*kind);
    disable(arg1_);
    disable(arg2_);
}

// The first descriptor alone decides what both rows show; refresh makes sure that there is one.
// The first row is offered before the second row's choices are fetched, since those depend on its
// corrected value.
void ActionRows::refreshArguments(const AvailMacroItemClass& kind) {
    const MacroArgDescriptor& first = kind.descriptors.front();
    switch (first.type) {
        case Type::Look:
            offer(arg1_, tr("Memory Page"), namesOf(MemoryApi::memoryPageCount(), MemoryApi::memoryPageName));
            return offer(arg2_, tr("Memory"), MemoryApi::memoryNames(number(arg1_)));
        case Type::Cue:
            offer(arg1_, tr("Playlist"), playlistNames());
            return offer(arg2_, tr("Cue"), CueApi::playlistEntryNames(number(arg1_)));
        case Type::CueList:
            offer(arg1_, tr("Playlist"), playlistNames());
            return disable(arg2_);
        case Type::Number:
            offer(arg1_, tr("Room"), RoomApi::roomNames());
            return offer(arg2_, tr("Mute"), {tr("Unmuted"), tr("Muted")});
        case Type::Choice:
            offer(arg1_, first.prompt, ActionApi::choiceNames(first));
            return hasTime(kind) ? offerTime() : disable(arg2_);
        case Type::Text:
            return offerEntry(tr("Midi Data"), first.type);
        case Type::Bounded:
            return offerEntry(tr("sACN Priority"), first.type);
        case Type::Range:
        case Type::File:
            return;
    }
}

/// A value that is none of the options becomes the first, so that what is stored is what was shown.
void ActionRows::offer(int id, const QString& name, const QStringList& options) {
    const int count = static_cast<int>(options.size());
    const bool isGone = number(id) == gone;
    // Position 7 among three options becomes 0, whereas "---" stays. A text or a time left by
    // another kind counts as 0 in number, so the row holds a position from here on.
    replaceValue(id, isGone || (number(id) >= 0 && number(id) < count) ? number(id) : 0);
    form_.setPropertyName(id, name);
    form_.setPropertyOptions(id, options);
    form_.setPropertyRange(id, isGone ? gone : 0, std::max(count - 1, 0));
    // The same row may have served offerEntry or offerTime before, whose settings are undone here.
    form_.setPropertyKeypadButton(id, false);
    form_.setPropertySmpte(id, false);
    form_.setPropertyEnabled(id, true);
    if (id == arg1_) form_.setPropertyEncoder(id, arg1Encoder);
}

void ActionRows::offerEntry(const QString& name, Type type) {
    const bool isText = type == Type::Text;
    // Only a change between text and number puts in a default, so data that was entered survives
    // each refresh.
    if (isText != (form_.propertyValue(arg1_).typeId() == QMetaType::QString))
        replaceValue(arg1_, isText ? QVariant(defaultMidiData) : QVariant(defaultPriority));
    form_.setPropertyName(arg1_, name);
    form_.setPropertyOptions(arg1_, {});
    form_.setPropertyRange(arg1_, {}, {});
    form_.setPropertyDataFormat(arg1_, isText ? PanelFieldDataFormat::MidiBytes : PanelFieldDataFormat::OneTo200);
    form_.setPropertyKeypadButton(arg1_, true);
    form_.setPropertyEncoder(arg1_, noEncoder);
    form_.setPropertyEnabled(arg1_, true);
    disable(arg2_);
}

void ActionRows::offerTime() {
    // A time already in the row is kept; another type of value, such as a position, becomes zero.
    if (form_.propertyValue(arg2_).typeId() != QMetaType::QTime) replaceValue(arg2_, QTime(0, 0));
    form_.setPropertyName(arg2_, tr("Time"));
    form_.setPropertyOptions(arg2_, {});
    form_.setPropertyRange(arg2_, {}, {});
    form_.setPropertySmpte(arg2_, true);
    form_.setPropertyKeypadButton(arg2_, true);
    form_.setPropertyEnabled(arg2_, true);
}

void ActionRows::disable(int id) {
    form_.setPropertyName(id, tr("N/A"));
    form_.setPropertyKeypadButton(id, false);
    form_.setPropertyEnabled(id, false);
}

// --- From a step to the rows ---

void ActionRows::show(const StoredMacroClass& macro, bool differing) {
    // A step that the operator is putting together must not get single rows of another.
    if (isEdited()) return refresh();
    if (macro.steps.empty()) {
        form_.setPropertyValue(category_, noCategory, false, differing);
        return refresh();
    }
    const StoredMacroClass::Step& step = macro.steps.front();
    for (int category = 0; category < categories_.size(); ++category) {
        const std::vector<AvailMacroItemClass>& kinds = categories_[category].kinds;
        // The search goes on through all categories, so if a kind stands in several, the last of
        // them is shown.
        const auto kind = std::ranges::find(kinds, step.kindId, &AvailMacroItemClass::kindId);
        if (kind == kinds.end()) continue;
        form_.setPropertyValue(category_, category, false, differing);
        form_.setPropertyValue(action_, static_cast<int>(kind - kinds.begin()), false, differing);
        // No row is edited at this point, so replaceValue leaves the arguments unmarked as well.
        if (!kind->descriptors.empty() && !step.arguments.empty()) showArguments(*kind, step.arguments);
    }
    refresh();
}

// Needs at least one descriptor and one argument, which show checks. Handles are looked up anew,
// so a cue that has moved within the show appears at its present place, and one that isn't found
// shows "---".
void ActionRows::showArguments(const AvailMacroItemClass& kind,
                               const std::vector<StoredMacroClass::Argument>& arguments) {
    const int first = arguments.front().value;
    const Handle object(static_cast<std::uint32_t>(first));
    const auto showBoth = [this](const QVariant& value1, const QVariant& value2) {
        replaceValue(arg1_, value1);
        replaceValue(arg2_, value2);
    };
    const auto showGone = [&] { showBoth(gone, gone); };
    switch (kind.descriptors.front().type) {
        case Type::Look:
            if (const auto place = MemoryApi::findMemoryByHandle(object))
                return showBoth(place->page, MemoryApi::memoryLookIndex(place->page, place->memory));
            return showGone();
        case Type::Cue:
            if (const auto place = CueApi::findPlaylistEntryByHandle(object))
                return showBoth(place->playlist, place->entry);
            return showGone();
        case Type::CueList:
            if (const int playlist = PlaylistApi::findPlaylistByHandle(object); playlist >= 0)
                return showBoth(playlist, 0);
            return showGone();
        case Type::Text:
            return showBoth(arguments.front().text, 0);
        case Type::Number:
            // A step that has only the room shows 0, Unmuted.
            return showBoth(first, arguments.size() > 1 ? arguments[1].value : 0);
        default:
            // appliedTo puts the time last, in milliseconds since midnight: 90000 shows as
            // 0:01:30.
            return showBoth(first,
                            hasTime(kind) ? QVariant(QTime(0, 0).addMSecs(arguments.back().value)) : QVariant(0));
    }
}

// --- From the rows to a step ---

bool ActionRows::isEdited() const {
    return std::ranges::any_of(std::array{category_, action_, arg1_, arg2_},
                               [this](int id) { return form_.isPropertyEdited(id); });
}

// The macro is taken by value, so the caller's own stays as it was, and what isn't a step comes
// through unchanged.
StoredMacroClass ActionRows::appliedTo(StoredMacroClass macro) const {
    macro.steps.clear();
    const AvailMacroItemClass* const kind = chosenKind();
    if (kind == nullptr) return macro;
    StoredMacroClass::Step& step = macro.steps.emplace_back();
    step.kindId = kind->kindId;
    for (const MacroArgDescriptor& descriptor : kind->descriptors)
        std::ranges::move(argumentsFor(descriptor.type), std::back_inserter(step.arguments));
    // The time is added beyond the descriptors' own arguments and must come after them, since
    // showArguments reads it from the back. For a time event it is 0.
    if (MacroKind{kind->kindId} == MacroKind::ResetInternalTimecode)
        step.arguments.push_back(
            integer(hasTime(*kind) ? form_.propertyValue(arg2_).toTime().msecsSinceStartOfDay() : 0));
    return macro;
}

/// Every descriptor begins anew with the first row: stored steps have it so, and their kinds skip the repeats.
std::vector<StoredMacroClass::Argument> ActionRows::argumentsFor(Type type) const {
    const int first = number(arg1_);
    const int second = number(arg2_);
    switch (type) {
        case Type::Text:
            return {{0, form_.propertyValue(arg1_).toString()}};
        case Type::CueList:
            return {reference(PlaylistApi::playlistHandle(first))};
        case Type::Cue:
            return {reference(CueApi::playlistEntryHandle(first, second))};
        case Type::Look:
            // The second row holds a position in the page's list of names; memoryIndexAt turns it
            // into the memory's index, the reverse of memoryLookIndex in showArguments.
            return {reference(MemoryApi::memoryHandle(first, MemoryApi::memoryIndexAt(first, second)))};
        case Type::Number:
            return {integer(first), integer(second)};
        case Type::File:
            return {};
        default:
            return {integer(first)};
    }
}

// --- The rows' values ---

const AvailMacroItemClass* ActionRows::chosenKind() const {
    // The pointer returned leads into categories_ and must not outlive this object.
    const int category = number(category_);
    if (category < 0 || category >= categories_.size()) return nullptr;
    const std::vector<AvailMacroItemClass>& kinds = categories_[category].kinds;
    // A negative position becomes a huge unsigned number, so the one comparison below rejects it
    // too.
    const auto action = static_cast<std::size_t>(number(action_));
    return action < kinds.size() ? &kinds[action] : nullptr;
}

bool ActionRows::hasTime(const AvailMacroItemClass& kind) const {
    // The same test decides whether the time is offered, shown and stored, so the three agree.
    return MacroKind{kind.kindId} == MacroKind::ResetInternalTimecode && owner_ != Owner::timeEvent;
}

int ActionRows::number(int id) const {
    const QVariant value = form_.propertyValue(id);
    return value.typeId() == QMetaType::Int ? value.toInt() : 0;
}

void ActionRows::replaceValue(int id, const QVariant& value) {
    // Both marks are read from the row and written back; without such a row nothing happens.
    if (const EditableProperty* const row = form_.findProperty(id))
        form_.setPropertyValue(id, value, row->edited, row->differing);
}
