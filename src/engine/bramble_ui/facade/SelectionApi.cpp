/*
 * Changes which lights are selected in the session's buffer and tells the screen about it. A
 * command that selects first ends a value still being typed, then puts a finished selection away
 * among the recent ones, and only then sets or clears the lights' flags, because both earlier
 * steps need the old selection. It leaves followSelection to run afterwards, which compares the
 * engine with the state last announced and sends signals for what differs. The same pass rebuilds
 * the encoder banks and tool codes, so their getters only read what it stored. While attributes
 * are being copied, newly selected lights also take on the values of the source light.
 */
#include "bramble_ui/facade/SelectionApi.h"

#include <QRandomGenerator>
#include <algorithm>

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "programming/SessionClass.h"
#include "programming/line/EnablePredicates.h"
#include "values/FixtureClass.h"
#include "values/FixtureCopy.h"
#include "values/FixtureSelection.h"
#include "values/IntensityCommands.h"
#include "values/Programmer.h"
#include "values/SelectionFilter.h"
#include "values/SelectionText.h"

namespace {
/// The selection as the screen was told of it.
struct Announced {
    std::array<int, 2> stamps{};  ///< of the selection and the patch
    // An empty handle here makes the next followSelection treat the selection as new, which is how
    // determineActiveAttributes forces a rebuild.
    Handle buffer;
    // Kept in the order of selection, so the same lights in another order count as a new
    // selection.
    QList<int> fixtures;
    std::vector<QString> recent;
    std::array<QList<EncoderBank>, Family::count> banks;
    QList<int> toolCodes;
} announced;

bool isSelected(const FixtureClass& fixture, Handle buffer) {
    return fixture.TestSelectFlags(buffer, ValueFlag::Selected);
}

/// The types of some fixtures, each once.
std::vector<const LibraryFixtureClass*> typesOf(std::span<FixtureClass* const> fixtures) {
    // The order of first appearance is kept, because findGroupType turns a place in this list into
    // a group id. Fixtures of types A, B, none, A give A, B.
    std::vector<const LibraryFixtureClass*> types;
    for (const FixtureClass* fixture : fixtures) {
        const LibraryFixtureClass* const type = fixture->boundType;
        if (type != nullptr && std::ranges::find(types, type) == types.end()) types.push_back(type);
    }
    return types;
}

// --- What a selection offers ---

/// A group of more attributes than there are encoders goes on in further banks.
void addToBank(int family, const QString& group, std::uint32_t id, const QString& label) {
    // Zero marks a free encoder place below, so an attribute with the id 0 could not be told from
    // an empty one.
    const int attribute = static_cast<int>(id);
    QList<EncoderBank>& banks = announced.banks[family];
    // Part 1 bears the plain group name, the next ones "Color (2)", "Color (3)" and so on. The
    // loop ends at the first bank that holds the attribute or has a place free, so it relies on a
    // new bank starting with free places.
    for (int part = 1;; ++part) {
        const QString name = part == 1 ? group : group + QString(" (%1)").arg(part);
        auto bank = std::ranges::find(banks, name, &EncoderBank::name);
        // The id of a new bank has the family from bit 24 up and its number within the family,
        // counted from 1, below: the third bank of family 2 gets 33554432 + 3 = 33554435.
        if (bank == banks.end())
            bank = banks.insert(banks.end(), {family << 24 | static_cast<int>(banks.size() + 1), name});
        // Places fill from the front, so an attribute that the bank already holds is met before
        // any free place and is not entered twice.
        const auto place =
            std::ranges::find_if(bank->attributes, [&](int held) { return held == attribute || held == 0; });
        if (place == bank->attributes.end()) continue;
        // When the place already held this attribute, the exchange writes the same id again and
        // the label of the type that came first stays.
        if (std::exchange(*place, attribute) == 0) bank->labels[place - bank->attributes.begin()] = label;
        return;
    }
}

void addToolCodes(std::uint32_t id, std::uint32_t family) {
    // Several rows can hold for one attribute: one of the gobo family offers both shape and gobo,
    // one of the beam family shape and lens.
    const std::pair<bool, int> codes[] = {
        {family == colorFamily, ToolCode::color},
        {DefinitionOf(id) == colorWheelId, ToolCode::colorWheel},
        {id == lastColorId, ToolCode::colorMix},
        {id == panId || id == tiltId, ToolCode::position},
        {family == goboFamily || family == beamFamily, ToolCode::shape},
        {family == goboFamily, ToolCode::gobo},
        {family == beamFamily, ToolCode::lens},
    };
    // Codes are appended in the order in which they are first met, each once, however many
    // attributes offer it.
    for (const auto& [isOffered, code] : codes) {
        if (isOffered && !announced.toolCodes.contains(code)) announced.toolCodes.append(code);
    }
}

/// As the type's encoder pages have them, which put first what is turned most; those on no page follow.
std::vector<std::uint32_t> inPageOrder(const LibraryFixtureClass& type, std::vector<std::uint32_t> ids) {
    std::vector<std::uint32_t> paged;
    for (const auto& [key, page] : type.encoderPages) std::ranges::copy(page.attributeIds, std::back_inserter(paged));
    // The sort key is the position of the id in the paged list. An id on no page gets the end
    // position, so it goes last, and the stable sort keeps such ids in their old order: 5, 7, 9
    // with pages holding 9, 5 becomes 9, 5, 7.
    std::ranges::stable_sort(ids, {}, [&](std::uint32_t id) { return std::ranges::find(paged, id); });
    return ids;
}

// Builds the offers anew from all the types in the selection. Types whose groups share a name and
// family share banks, so a mixed selection shows the union of their attributes.
void collectOffers(const std::vector<FixtureClass*>& selected) {
    announced.banks = {};
    announced.toolCodes.clear();
    // The old offers are cleared before this return, so an empty selection offers no banks and no
    // tools.
    if (selected.empty()) return;
    announced.toolCodes = {ToolCode::intensity, ToolCode::anySelection};
    // Intensity goes in first to get the first place of its family, and is offered even if no type
    // lists it. The loop below skips it for that reason.
    addToBank(Family::intensity, FacadeCore::tr("Intensity"), intensityId, FacadeCore::tr("Intensity"));
    for (const LibraryFixtureClass* type : typesOf(selected)) {
        for (const auto& [key, group] : type->groups) {
            for (const std::uint32_t id : inPageOrder(*type, group.attributeIds)) {
                const LibraryTypeAttribute* const attribute = type->FindAttribute(id);
                // A type may list an attribute in a group without having it among its fixture
                // attributes; such a one gets no encoder.
                const bool isPlaced = std::ranges::count(type->fixtureAttributes, id) > 0;
                if (attribute == nullptr || !isPlaced || id == intensityId) continue;
                // A second wheel or a prism's rotation is of no family of the engine's, but stands with its like.
                const std::uint32_t own = AttributeFamilyOfId(id);
                const std::uint32_t family = own == controlFamily ? group.family : own;
                addToBank(familyOfMask(family), translated(group.name), id, translated(attribute->name));
                addToolCodes(id, family);
            }
        }
    }
}

// --- Selecting ---

/// What was typed without its Enter is for the lights that were selected then, and not for those that are touched next.
void endTypedValue(const EngineAccess& engine) {
    CmdLineClass& line = engine.session().GetProgrammer().commandLine;
    // A line that ends in anything else stays open, so lights can be touched while another command
    // is being typed.
    if (EndsInFixtureValue(line)) line.EndEntry();
}

/// What selecting anything begins with.
void beginSelecting(const EngineAccess& engine) {
    // storePreviousSelection clears the finished flag, so only the first touch after a finished
    // selection starts afresh and later ones add to it.
    if (engine.session().GetProgrammer().isSelectionFinished) SelectionApi::storePreviousSelection(true);
}

/// The fixture gets the attributes that are being copied.
void pasteOnto(const EngineAccess& engine, const FixtureClass& target) {
    // setFixtureSelected calls this whether or not copying is active, so finding no source has to
    // mean doing nothing. The source is looked up at each paste and gives the values that it has
    // at that moment.
    const FixtureClass* const source = fixturePool->GetFixture(facadeState.show.copySource.fixtureNumber());
    if (source != nullptr && source != &target) CopyFixtureValues(engine.buffer(), *source, target);
}

/// The next one that the grid has not fenced off, from the last selected or else from the first of all.
void selectNeighbour(int step) {
    const EngineAccess engine;
    const int count = FixtureApi::fixtureCount();
    const std::vector<FixtureClass*> selected = engine.selectedFixtures();
    // With nothing selected, stepping back also starts at the front: -1 + 1 gives index 0.
    if (selected.empty()) step = 1;
    int next = selected.empty() ? -1 : indexOfFixture(*selected.back());
    // Each light is tried at most once, the starting one last. If the fence leaves none, the
    // selection stays as it was, and with no fixtures the division below is never reached.
    for (int tried = 0; tried < count; ++tried) {
        // Adding the count keeps the remainder from going negative: from index 0 of 10, a step of
        // -1 gives (0 - 1 + 10) % 10 = 9.
        next = (next + step + count) % count;
        const FixtureClass& fixture = *engine.fixture(next);
        if (!isWithinFence(fixture)) continue;
        endTypedValue(engine);
        beginSelecting(engine);
        // Needed even after beginSelecting, which leaves an unfinished selection standing. It must
        // come second, or there would be nothing left to store.
        DeselectAllFixtures(engine.buffer());
        SelectionApi::setFixtureSelected(next, true);
        return engine.log(LogCode::Select, QString("Light %1 selected").arg(fixture.number()));
    }
}

// --- Groups ---

const LookClass* findUserGroup(const EngineAccess& engine, int group) {
    constexpr int most = 1'000'000;
    const LookPageClass* const page = engine.palettePage(Family::intensity);
    // User groups have ids from 0 up, while the built-in, type and recent ones are looked for by
    // other means. The range is checked before the id is turned into a look number.
    const bool isThere = page != nullptr && group >= 0 && group < most;
    return isThere ? page->FindItemByNumber(MemoryControl::LookNumberOf(group)) : nullptr;
}

const LibraryFixtureClass* findGroupType(const EngineAccess& engine, int group) {
    // Type groups count downwards: firstType is the first type, firstType - 1 the second, and they
    // end above firstRecent. An id therefore stands for a place in typesOf, and can mean another
    // type once the patch changes.
    if (!engine || group > GroupId::firstType || group <= GroupId::firstRecent) return nullptr;
    const std::vector<const LibraryFixtureClass*> types = typesOf(fixturePool->fixtures());
    const auto index = static_cast<std::size_t>(GroupId::firstType - group);
    return index < types.size() ? types[index] : nullptr;
}

QString findRecentSelection(const EngineAccess& engine, int group) {
    const std::vector<QString>& recent = engine.session().state.recentSelections;
    // Recent ids also count downwards, so firstRecent - 2 is index 2. The difference is taken in
    // 64 bits because a very low group number would overflow an int.
    const qint64 index = qint64{GroupId::firstRecent} - group;
    return index >= 0 && index < std::ssize(recent) ? recent[static_cast<std::size_t>(index)] : QString();
}

template <class Test>
void selectWhere(Handle buffer, const Test& isWanted) {
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        // Each fixture is tested before its own flag is written, which lets a test ask for the
        // current selection, as inverting does.
        isWanted(*fixture) ? fixture->Select(buffer) : fixture->Deselect(buffer);
    }
}

/// These work on the selection that there is. False for other groups.
bool changeSelection(const EngineAccess& engine, int group) {
    const Handle buffer = engine.buffer();
    std::vector<FixtureClass*> selected = engine.selectedFixtures();
    switch (group) {
        case GroupId::even:
        case GroupId::odd:
            selectWhere(buffer, [&](const FixtureClass& fixture) {
                // Parity goes by the fixture number, not its index. With 1, 2, 3 and 4 selected,
                // odd leaves 1 and 3; with nothing selected it takes every odd fixture of the
                // pool.
                const bool isOdd = fixture.number() % 2 == 1;
                return isOdd == (group == GroupId::odd) && (selected.empty() || isSelected(fixture, buffer));
            });
            return true;
        case GroupId::invert:
            selectWhere(buffer, [&](const FixtureClass& fixture) { return !isSelected(fixture, buffer); });
            return true;
        case GroupId::randomize:
            std::ranges::shuffle(selected, *QRandomGenerator::global());
            // Everything is deselected first so that selecting again builds up the shuffled order.
            DeselectAllFixtures(buffer);
            for (FixtureClass* fixture : selected) fixture->Select(buffer);
            return true;
        case GroupId::remDim:
            for (const FixtureClass* fixture : fixturePool->fixtures()) {
                // Only lights outside the selection that give light are set to 0; the selection
                // itself stays as it is.
                if (isSelected(*fixture, buffer) || fixture->GetIntensityLevel(buffer) == 0) continue;
                SetIntensity(engine.session().state, *fixture, 0, LevelMode::Absolute);
            }
            return true;
        default:
            return false;
    }
}

/// In the order in which they were recorded.
void selectFixturesOf(const LookClass& look, Handle buffer) {
    std::vector<std::uint32_t> numbers;
    std::ranges::transform(look.intensityOrder, std::back_inserter(numbers), &Handle::fixtureNumber);
    // The recorded order may lack some fixtures of the look, so all of them follow it. Numbers can
    // thus come twice, and the second Select must leave the order alone.
    std::ranges::copy(look.fixtures.cells(), std::back_inserter(numbers));
    for (const std::uint32_t number : numbers) {
        // A look can name fixtures that are no longer in the pool; those are passed over.
        if (FixtureClass* const fixture = fixturePool->GetFixture(number)) fixture->Select(buffer);
    }
}

void addToSelection(const EngineAccess& engine, int group) {
    const Handle buffer = engine.buffer();
    const QString recent = findRecentSelection(engine, group);  // before another one takes its place
    beginSelecting(engine);
    if (const LookClass* const look = findUserGroup(engine, group)) return selectFixturesOf(*look, buffer);
    if (!recent.isEmpty()) return SelectFixturesFromText(buffer, recent);
    if (group == GroupId::lit) return FilterSelection(buffer, SelectionFilter::Lit);
    if (group == GroupId::captured) return FilterSelection(buffer, SelectionFilter::Captured);
    // For an id that is neither a type nor the group of all, this is null and the loop selects
    // nothing.
    const LibraryFixtureClass* const type = findGroupType(engine, group);
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        if (group == GroupId::all || (type != nullptr && fixture->boundType == type)) fixture->Select(buffer);
    }
}

/// A group selects nothing that the grid has fenced off.
void finishGroup(const EngineAccess& engine, const std::vector<FixtureClass*>& selectedBefore) {
    for (FixtureClass* fixture : engine.selectedFixtures()) {
        if (!isWithinFence(*fixture)) {
            fixture->Deselect(engine.buffer());
        } else if (SelectionApi::isCopyAttributesActive() && std::ranges::count(selectedBefore, fixture) == 0) {
            // Lights that were selected before the group was touched are left out, so that only
            // the newly added ones are overwritten.
            pasteOnto(engine, *fixture);
        }
    }
    engine.afterwards(SelectionApi::followSelection);
}

template <class IsWanted>
int firstSelectedOrFirst(const IsWanted& isWanted) {
    // Gives the lowest selected index that passes the test, else the lowest selected index, or -1
    // when nothing is selected.
    const EngineAccess engine;
    const QList<int> fixtures = SelectionApi::selectedFixtures();
    const auto found = std::ranges::find_if(fixtures, [&](int index) { return isWanted(*engine.fixture(index)); });
    return found == fixtures.end() ? fixtures.value(0, -1) : *found;
}
}  // namespace

int SelectionApi::selectedFixtureCount() { return static_cast<int>(selectedFixturesInOrder().size()); }

int SelectionApi::selectedFixtureIndexWith(int family) {
    return firstSelectedOrFirst([family](const FixtureClass& fixture) {
        return std::ranges::any_of(fixture.attributes, [family](const AttributeClass* attribute) {
            return (attribute->family & familyMask(family)) != 0;
        });
    });
}

int SelectionApi::selectedFixtureIndexWithColorMix() {
    return firstSelectedOrFirst([](const FixtureClass& fixture) { return fixture.hasColorMix; });
}

QList<int> SelectionApi::selectedFixtures() {
    QList<int> fixtures = selectedFixturesInOrder();
    std::ranges::sort(fixtures);
    return fixtures;
}

QList<int> SelectionApi::selectedFixturesInOrder() {
    const EngineAccess engine;
    QList<int> fixtures;
    for (const FixtureClass* fixture : engine.selectedFixtures()) fixtures.append(indexOfFixture(*fixture));
    return fixtures;
}

bool SelectionApi::isFixtureSelected(int index) {
    const EngineAccess engine;
    const FixtureClass* const fixture = engine.fixture(index);
    return fixture != nullptr && isSelected(*fixture, engine.buffer());
}

bool SelectionApi::setFixtureSelected(int index, bool selects, bool notify) {
    const EngineAccess engine;
    FixtureClass* const fixture = engine.fixture(index);
    if (fixture == nullptr) return false;
    endTypedValue(engine);
    // While copying, each touch stores the selection but keeps it. This also clears the finished
    // flag, so beginSelecting below does not drop the lights that already got their copy.
    if (isCopyAttributesActive()) storePreviousSelection(false);
    if (selects && notify) beginSelecting(engine);
    const bool hasChanged = selects ? fixture->Select(engine.buffer()) : fixture->Deselect(engine.buffer());
    // A light that was selected already is not pasted onto again.
    if (hasChanged && selects) pasteOnto(engine, *fixture);
    if (notify) engine.afterwards(followSelection);
    return hasChanged;
}

void SelectionApi::storePreviousSelection(bool deselect) {
    // The first few stay where they are, under the operator's finger.
    constexpr int steadyPlaces = 5;
    const EngineAccess engine;
    if (!engine) return;
    SessionClass& session = engine.session();
    session.GetProgrammer().isSelectionFinished = false;
    const std::vector<QString>& recent = session.state.recentSelections;
    const auto found = std::ranges::find(recent, FormatSelectionAsText(engine.buffer()));
    // A selection already among the first five is not remembered again, so those places don't
    // shift: found at index 4 it stays, found at index 5 it is stored anew.
    if (found == recent.end() || found - recent.begin() >= steadyPlaces) RememberSelection(session.state);
    if (deselect) DeselectAllFixtures(engine.buffer());
    engine.afterwards(followSelection);
}

void SelectionApi::extendSelection(int first, int last) {
    const EngineAccess engine;
    // The first light decides for the whole range: if it is selected all get selected, otherwise
    // all get deselected.
    const bool selects = isFixtureSelected(first);
    // The walk goes from first to last in either direction, so the selection order follows it:
    // from 7 to 4 it takes 7, 6, 5, 4 and stops at 3.
    const int step = last < first ? -1 : 1;
    // The first one too: after a change of values it would be left behind with the old selection.
    for (int each = first; each != last + step; each += step) {
        const FixtureClass* const fixture = engine.fixture(each);
        if (fixture != nullptr && isWithinFence(*fixture)) setFixtureSelected(each, selects);
    }
}

void SelectionApi::selectNextFixture() { selectNeighbour(1); }

void SelectionApi::selectPreviousFixture() { selectNeighbour(-1); }

// --- Groups ---

void SelectionApi::selectGroup(int group) {
    const EngineAccess engine;
    if (!engine || !groupExists(group)) return;
    endTypedValue(engine);
    // Taken before anything changes, since finishGroup needs it to tell which lights are new.
    const std::vector<FixtureClass*> before = engine.selectedFixtures();
    if (group == GroupId::none) {
        storePreviousSelection(true);
    } else if (!changeSelection(engine, group)) {
        addToSelection(engine, group);
    }
    finishGroup(engine, before);
}

void SelectionApi::selectFixturesOfLook(Handle handle) {
    const EngineAccess engine;
    const LookClass* const look = PtrMapClass::Find(lookPool, handle);
    // Leaves before the typed value is ended, so an unknown handle changes nothing at all.
    if (look == nullptr) return;
    endTypedValue(engine);
    const std::vector<FixtureClass*> before = engine.selectedFixtures();
    beginSelecting(engine);
    selectFixturesOf(*look, engine.buffer());
    finishGroup(engine, before);
}

QString SelectionApi::groupName(int group) {
    const EngineAccess engine;
    if (const LookClass* const look = findUserGroup(engine, group)) return nameOf(*look);
    if (const LibraryFixtureClass* const type = findGroupType(engine, group)) return type->model;
    // These ids lie below those of the types, so this test has to come first. The stored selection
    // text serves as the name.
    if (group <= GroupId::firstRecent) return findRecentSelection(engine, group);
    if (group <= GroupId::firstType) return FacadeCore::tr("No Type");
    const QStringList names{FacadeCore::tr("None"), FacadeCore::tr("All"), FacadeCore::tr("Even"),
                            FacadeCore::tr("Odd")};
    // The names stand in the order of the ids going down from none: none - 1 is the second. Any id
    // without an entry gets an empty name.
    return names.value(qsizetype{GroupId::none} - group);
}

bool SelectionApi::groupExists(int group) {
    const EngineAccess engine;
    // The built-in groups are one unbroken run of ids going down from none to remDim.
    return (group <= GroupId::none && group >= GroupId::remDim) || findUserGroup(engine, group) != nullptr ||
           findGroupType(engine, group) != nullptr || !findRecentSelection(engine, group).isEmpty();
}

QList<int> SelectionApi::userGroupIds() {
    const EngineAccess engine;
    const LookPageClass* const page = engine.palettePage(Family::intensity);
    QList<int> ids;
    for (int position = 0; page != nullptr && position < page->GetItemCount(); ++position) {
        // A negative index marks a look that has no group id, and it is left out of the list.
        const int id = MemoryControl::MemoryIndexOf(*page->GetItem(position));
        if (id >= 0) ids.append(id);
    }
    return ids;
}

int SelectionApi::fixtureTypeGroupCount() {
    const EngineAccess engine;
    // Counts the same list that findGroupType indexes, so a count of 3 means that firstType,
    // firstType - 1 and firstType - 2 exist.
    return engine ? static_cast<int>(typesOf(fixturePool->fixtures()).size()) : 0;
}

int SelectionApi::previousGroupCount() {
    const EngineAccess engine;
    return static_cast<int>(engine.session().state.recentSelections.size());
}

// --- Copying attributes ---

int SelectionApi::startCopyAttributes() {
    const EngineAccess engine;
    const int first = selectedFixtureIndex(0);
    // Setting the source is what turns copying on. If nothing is selected, an earlier source stays
    // in force.
    if (first >= 0) facadeState.show.copySource = engine.fixture(first)->handle;
    return first;
}

bool SelectionApi::isCopyAttributesActive() { return bool(facadeState.show.copySource); }

QString SelectionApi::copyAttributesPrompt() {
    if (!isCopyAttributesActive()) return {};
    return FacadeCore::tr("Copy attributes from Light %1 to [Select lights]")
        .arg(facadeState.show.copySource.fixtureNumber());
}

void SelectionApi::cancelCopyAttributes() { facadeState.show.copySource = {}; }

// --- What the selection offers ---

QList<EncoderBank> SelectionApi::encoderBanks(int family) {
    // These are the banks of the last followSelection that rebuilt them; a family out of range
    // gets an empty list.
    return family >= 0 && family < Family::count ? announced.banks[family] : QList<EncoderBank>();
}

QList<int> SelectionApi::availableToolCodes() { return announced.toolCodes; }

void SelectionApi::determineActiveAttributes() {
    announced.buffer = {};
    followSelection();
}

void SelectionApi::followSelection() {
    const EngineAccess engine;
    const SessionState& session = engine.session().state;
    // Checked ahead of the stamps, because the recent selections can change while the selection
    // and the patch do not.
    if (announced.recent != session.recentSelections) {
        announced.recent = session.recentSelections;
        engine.announce(&FacadeCore::previousSelectionsChanged);
    }
    const std::array stamps{session.selectionStamp, int{patchStamp}};
    if (stamps == announced.stamps && announced.buffer == engine.buffer()) return;
    // The exchange stores the new stamps and hands back the old ones, of which only the patch
    // stamp is compared here.
    const bool isPatchNew = stamps[1] != std::exchange(announced.stamps, stamps)[1];
    const bool isBufferNew = std::exchange(announced.buffer, engine.buffer()) != engine.buffer();
    const QList<int> fixtures = selectedFixturesInOrder();
    // The exchange stands before the "or" so that the stored list is updated in every case.
    const bool isSelectionNew = std::exchange(announced.fixtures, fixtures) != fixtures || isBufferNew;
    // A moved stamp alone is not enough: the same lights in the same order end here, unless the
    // patch has changed under a selection that is not empty.
    if (!isSelectionNew && (!isPatchNew || fixtures.isEmpty())) return;
    // The offers must be ready before the signals go out, since whoever hears them may ask for the
    // banks at once.
    collectOffers(engine.selectedFixtures());
    // After a change of the patch alone the selection is not announced, only its attributes, as
    // the types of the selected lights may offer others now.
    if (isSelectionNew) engine.announce(&FacadeCore::fixtureSelectionChanged);
    engine.announce(&FacadeCore::activeAttributesChanged);
    engine.afterwards(ProgrammerApi::updateRecordKeyLed);
}
