/*
 * Gives the facade its locked way into the engine. An EngineAccess looks up playlists, fixtures,
 * pages and the selection while it holds the lock, and the free functions turn engine values,
 * families and names into what the screen shows. Operations may nest: they share a count of those
 * still open and one list of waiting deeds. Signals and log lines enter that list through
 * afterwards, and the outermost operation runs it once the lock is free.
 */
#include "bramble_ui/facade/EngineAccess.h"

#include <QCoreApplication>
#include <algorithm>
#include <cmath>

#include "bramble_ui/facade/RecordSource.h"
#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/NumberText.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/Recording.h"
#include "playback/rooms/MemoryControl.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "values/BufferValue.h"
#include "values/ColorMixing.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"

namespace {
int depth = 0;
std::vector<std::function<void()>> waitingDeeds;

// Indexed by the Family number, so the rows must keep that order: color is 1 and takes the show's
// palette list 2, position is 2 and takes list 1.
constexpr struct {
    std::uint32_t mask;
    std::size_t paletteList;  ///< among the show's
} families[Family::count] = {
    {intensityFamily, 0},
    {colorFamily, 2},
    {positionFamily, 1},
    {goboFamily | beamFamily, 3},
};

bool isFamily(int family) { return family >= 0 && family < Family::count; }
}  // namespace

EngineAccess::EngineAccess() {
    engineLock.lock();
    ++depth;
}

EngineAccess::~EngineAccess() {
    // The lock goes first, because a deed may emit a signal whose slot starts an operation of its
    // own. The list is emptied before its deeds run: with the count at 0, such an operation is
    // itself the outermost, and it fills and runs a fresh list without disturbing this loop.
    engineLock.unlock();
    if (--depth > 0) return;
    for (const auto& deed : std::exchange(waitingDeeds, {})) deed();
}

EngineAccess::operator bool() const { return engineReady; }

CueListClass* EngineAccess::playlist(int index) const { return *this ? cueListPool->GetListByIndex(index) : nullptr; }

CueListClass* EngineAccess::editablePlaylist(int index) const {
    CueListClass* const list = playlist(index);
    return list == nullptr || list->editLock ? nullptr : list;
}

FixtureClass* EngineAccess::fixture(int index) const { return *this ? fixturePool->GetFixtureAt(index) : nullptr; }

LookPageClass* EngineAccess::palettePage(int family) const {
    if (!*this || !isFamily(family)) return nullptr;
    for (const ButtonWingPage& entry : showSettings->paletteLists[families[family].paletteList]) {
        LookPageClass* const page = lookPagePool->Find(entry.lookPage);
        // The first page that is neither free nor a system page wins; entries whose page can't be
        // found are passed over.
        if (page != nullptr && !page->isFree && !page->systemPage) return page;
    }
    return nullptr;
}

Handle EngineAccess::itemOf(const RecordSource& source) const {
    const CueListClass* const list = source.kind == RecordSource::cue ? playlist(source.list) : nullptr;
    if (list != nullptr) return list->GetItemHandle(source.item);
    const bool isMemory = source.kind == RecordSource::memory;
    const LookClass* const look = isMemory ? MemoryControl::FindMemory(source.list, source.item) : nullptr;
    return look == nullptr ? Handle() : look->handle;
}

std::vector<FixtureClass*> EngineAccess::selectedFixtures() const {
    return *this ? GetSelectedFixtures(buffer()) : std::vector<FixtureClass*>();
}

SessionClass& EngineAccess::session() const { return *ConsoleSession(); }

Handle EngineAccess::buffer() const { return session().state.GetOutputBuffer(); }

void EngineAccess::afterwards(std::function<void()> deed) const { waitingDeeds.push_back(std::move(deed)); }

void EngineAccess::announce(void (FacadeCore::*signal)()) const {
    // facadeCore is read when the deed runs, not when it is queued, so it must still be set then.
    afterwards([signal] { (facadeCore->*signal)(); });
}

void EngineAccess::log(LogCode code, const QString& text) const {
    // The text is captured by copy, as the caller's string may be gone when the deed runs.
    afterwards([=] { engineLog.Write(text, code); });
}

bool isStored(const EngineAccess& engine, const RecordResult& result) {
    constexpr struct {
        RecordResult::Outcome outcome;
        const char* reason;
    } refusals[] = {
        {RecordResult::Outcome::NothingToStore, QT_TRANSLATE_NOOP("FacadeCore", "There is nothing to store.")},
        {RecordResult::Outcome::Locked, QT_TRANSLATE_NOOP("FacadeCore", "This playlist or page is locked.")},
        {RecordResult::Outcome::NoPlace, QT_TRANSLATE_NOOP("FacadeCore", "There is no place to record to.")},
        {RecordResult::Outcome::Gone, QT_TRANSLATE_NOOP("FacadeCore", "This item was deleted meanwhile.")},
    };
    for (const auto& [outcome, reason] : refusals) {
        if (outcome != result.outcome) continue;
        // The log keeps the English reason, while the operator gets the translated one.
        engine.log(LogCode::Record, QString("Not recorded: ") + reason);
        engine.afterwards([text = FacadeCore::tr(reason)] { emit facadeCore->messageRaised(text); });
    }
    // A typed Update no longer means the cue or memory that was recorded by keys before this one.
    const bool isForStage = std::ranges::any_of(
        result.items, [](Handle item) { return HasAllFamilies(FindRunItem(item)->GetList()->filter); });
    if (isForStage) engine.session().live.recordedItem = {};
    return bool(result);
}

int indexOfFixture(const FixtureClass& fixture) {
    // A binary search, which needs the pool sorted by number: among fixtures 1, 5 and 9, number 5
    // gives index 1.
    const auto all = fixturePool->fixtures();
    return static_cast<int>(std::ranges::lower_bound(all, fixture.number(), {}, &FixtureClass::number) - all.begin());
}

bool isWithinFence(const FixtureClass& fixture) {
    const Handle room = facadeState.show.fenceRoom;
    return !room || Handle(static_cast<std::uint32_t>(fixture.room)) == room;
}

int targetValueOf(const AttributeClass& attribute, Handle buffer) {
    buffer = BufferThatShows(attribute, buffer);
    // A value held by hand is heading for the end value of its manual fade; otherwise the
    // attribute itself is asked for its target.
    const FadeClass* const manual = attribute.FindFade(buffer, manualSource);
    const bool isHeld = manual != nullptr && attribute.TestManualFadeFlags(buffer, ValueFlag::Held);
    return isHeld ? manual->GetEndValue() : attribute.GetTargetValue(buffer);
}

std::optional<ColorTriple> targetRgbOf(const FixtureClass& fixture, Handle buffer) {
    const ColorAttributes components = GetColorAttributes(fixture);
    if (!components) return {};
    const ColorTriple own{targetValueOf(*components.a, buffer), targetValueOf(*components.b, buffer),
                          targetValueOf(*components.c, buffer)};
    // The first component carries the tag of the colour model in its bits, so it picks the
    // conversion for all three. The tag is taken off before clamping, or it would count as part of
    // the level.
    const auto [red, green, blue] = ConvertColorModel(ColorModel(own.a & colorModelMask), ColorModel::Rgb, own);
    const auto level = [](int component) { return std::clamp(WithoutColorModel(component), 0, fullLevel); };
    return ColorTriple{level(red), level(green), level(blue)};
}

std::uint32_t familyMask(int family) { return isFamily(family) ? families[family].mask : allFamilies; }

int familyOfMask(std::uint32_t mask) {
    for (int family = 0; family < Family::count; ++family) {
        // The first family that shares a bit wins, so a mask of color and beam gives color; one
        // that shares none falls to intensity.
        if ((families[family].mask & mask) != 0) return family;
    }
    return Family::intensity;
}

int toThousandths(double value) {
    // Times 1000 this is 2,000,000,000, which still fits a 32-bit int: 2.5 gives 2500, and
    // infinity gives 2,000,000,000. NaN is caught first because clamp would let it through.
    constexpr double limit = 2'000'000;
    return std::isnan(value) ? 0 : static_cast<int>(std::lround(std::clamp(value, -limit, limit) * 1000));
}

QString nameOf(const LookPageClass& page) {
    constexpr const char* names[] = {QT_TRANSLATE_NOOP("FacadeCore", "Group"), QT_TRANSLATE_NOOP("FacadeCore", "Color"),
                                     QT_TRANSLATE_NOOP("FacadeCore", "Colour"),
                                     QT_TRANSLATE_NOOP("FacadeCore", "Position"),
                                     QT_TRANSLATE_NOOP("FacadeCore", "Shape")};
    // Only an exact match is translated, so a page with a name of its own keeps it.
    const auto name = std::ranges::find_if(names, [&](const char* each) { return page.name == each; });
    return name == std::end(names) ? page.name : FacadeCore::tr(*name);
}

QString translated(const QString& engineName) { return QCoreApplication::translate("Library", engineName.toUtf8()); }

QString nameOf(const LookClass& look) {
    if (!look.label.isEmpty()) return look.label;
    const QString number = FormatThousandths(look.number);
    const LookPageClass* const page = look.GetPage();
    // A look without a page, or on a page whose filter is 0xFF, counts as a memory.
    const bool isMemory = page == nullptr || page->filter == 0xFF;
    return isMemory ? FacadeCore::tr("Memory %1").arg(number) : nameOf(*page) + ' ' + number;
}
