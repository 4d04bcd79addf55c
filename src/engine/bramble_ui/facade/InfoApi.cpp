/*
 * Turns the state of fixtures and show into texts for display: a table for one selected light, and
 * short HTML reports. currentFixtureAttributes picks the light and has rowOf fill the rows asked
 * for, with the help of sourceTexts and lockText. buildInfoReport picks a report, whose rows
 * reportOf lays out. Both hold an EngineAccess for as long as they read engine objects.
 */
#include "bramble_ui/facade/InfoApi.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/facade/ShowApi.h"
#include "core/Dmx.h"
#include "library/LibraryFileClass.h"
#include "playback/FadeSources.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "values/BufferValue.h"
#include "values/FixtureClass.h"

namespace {
/// Of the locked lights so many have room on the screen.
constexpr int listedLocks = 14;

// An attribute with both flags reads as "Desk Lock", since park mode is tested first. Without
// options or flags the text is empty, which lockReport takes as not locked.
QString lockText(const AttributeClass& attribute) {
    const std::uint32_t flags = attribute.options == nullptr ? 0 : attribute.options->flags;
    if ((flags & AttributeOptionRecord::parkMode) != 0) return FacadeCore::tr("Desk Lock");
    return (flags & AttributeOptionRecord::hasOutputOverride) != 0 ? FacadeCore::tr("Tech Lock") : QString();
}

/// The list or page that drives a value, and the item in it.
std::pair<QString, QString> sourceTexts(const AttributeClass& attribute, Handle buffer) {
    // A held value is answered first, whatever else drives the attribute.
    if (attribute.TestManualFadeFlags(buffer, ValueFlag::Held)) return {FacadeCore::tr("Programmer"), {}};
    Handle handle;
    if (IsOnStage(buffer)) {
        if (attribute.layer == AttributeData::Layer::Input) return {FacadeCore::tr("DMX Input"), {}};
        if (attribute.layer == AttributeData::Layer::Look) handle = attribute.looks->source;
        // Comes after the look, so that where both are present the item behind the output wins.
        if (attribute.outputSource != nullptr) handle = attribute.outputSource->movement.item;
    } else if (FindBlindFade(attribute, buffer) != nullptr) {
        // The blind item is named only for an attribute that has a blind fade; for others the
        // handle stays empty and the answer is "Default".
        handle = consoleSessionState->blindItem;
    }
    const RunItemClass* const item = FindRunItem(handle);
    if (item == nullptr || item->GetList() == nullptr) return {FacadeCore::tr("Default"), {}};
    return {item->GetList()->name, DescribeSourceItem(item)};
}

// The eleven fields must keep the order of attributeHeaders, for nothing but their place ties a
// value to its heading.
CurrentFixtureAttributeDisplayData::Row rowOf(AttributeClass& attribute, Handle buffer) {
    // Replaced before anything is read, so that value, source, fade and flags all come from the
    // same buffer.
    buffer = BufferThatShows(attribute, buffer);
    const bool isHeld = attribute.TestManualFadeFlags(buffer, ValueFlag::Held);
    const bool isOnStage = IsOnStage(buffer);
    // Held and blind values have their fade under the manual source; otherwise it is the one that
    // reaches the output.
    const FadeClass* const fade =
        isHeld || !isOnStage ? attribute.FindFade(buffer, manualSource) : attribute.outputSource;
    const bool hasEffect = isOnStage && attribute.hasEffects;
    const auto [source, item] = sourceTexts(attribute, buffer);
    const auto looks = lookPool->CountLooksWithAttribute(attribute.handle);
    // A count of zero leaves the cell blank.
    const auto counted = [](int count) { return count == 0 ? QString() : QString::number(count); };
    return {{translated(attribute.GetName()), source, item, fade == nullptr ? QString() : DescribeFadeSource(*fade),
             translated(attribute.GetBufferValueText(buffer)), hasEffect ? FacadeCore::tr("Yes") : QString(),
             counted(cuePool->CountItemsWithValue(attribute.handle)), counted(looks.general), counted(looks.other),
             counted(looks.group), lockText(attribute)},
            isHeld ? LevelSource::Programmer : levelSourceOf(attribute.GetBufferFlags(buffer))};
}

/// A heading over a table of plain texts.
QString reportOf(const QString& title, const QList<std::pair<QString, QString>>& rows) {
    QString html = "<h2>" + title + "</h2><table cellspacing=2>";
    for (const auto& [name, value] : rows) {
        // Escaping makes a name such as "A<B" appear as typed. Both texts go into a single arg
        // call, so a "%2" within a name is not taken for a place to fill.
        html += QString("<tr><td>%1&nbsp;&nbsp;&nbsp;</td><td>%2</td></tr>")
                    .arg(name.toHtmlEscaped(), value.toHtmlEscaped());
    }
    return html + "</table>";
}

QString showReport() {
    int cues = 0, memories = 0, palettes = 0;
    cueListPool->ForEach([&](const CueListClass& list) { cues += list.GetItemCount(); });
    // System pages and pages with a parent are left out. The rest go by their filter: 0xFF adds to
    // the memories, any other value to the libraries and groups.
    lookPagePool->ForEach([&](const LookPageClass& page) {
        if (page.systemPage || page.parentPage || IsSystemLookPage(page.handle)) return;
        (page.filter == 0xFF ? memories : palettes) += page.GetItemCount();
    });
    return reportOf(FacadeCore::tr("Show Information"),
                    {{FacadeCore::tr("Show"), ShowApi::currentShowName()},
                     {FacadeCore::tr("File"), ShowApi::currentShowPath()},
                     {FacadeCore::tr("Lights"), QString::number(FixtureApi::fixtureCount())},
                     {FacadeCore::tr("Playlists"), QString::number(cueListPool->orderedLists.size())},
                     {FacadeCore::tr("Cues"), QString::number(cues)},
                     {FacadeCore::tr("Memories"), QString::number(memories)},
                     {FacadeCore::tr("Libraries and Groups"), QString::number(palettes)}});
}

QString lockReport(const EngineAccess& engine) {
    QList<std::pair<QString, QString>> rows;
    for (int index = 0; const FixtureClass* const fixture = engine.fixture(index); ++index) {
        // Gathers the attribute names under each lock text, so a light gives one row for each kind
        // of lock, two at most.
        QMap<QString, QStringList> namesByLock;
        for (const AttributeClass* attribute : fixture->attributes) {
            if (const QString lock = lockText(*attribute); !lock.isEmpty())
                namesByLock[lock] += translated(attribute->GetName());
        }
        for (const auto& [lock, names] : namesByLock.asKeyValueRange()) {
            rows.append({FacadeCore::tr("Light %1").arg(fixture->number()), lock + ": " + names.join(", ")});
        }
        // Exactly 14 rows let the search go on, so the dots appear only when something was cut.
        // With 13 rows and a light that adds two, the 15 are cut to 14 and the dots follow as the
        // last row.
        if (rows.size() <= listedLocks) continue;
        rows.resize(listedLocks);
        rows.emplaceBack("...", QString());
        break;
    }
    if (rows.isEmpty()) rows.emplaceBack(FacadeCore::tr("No locked lights"), QString());
    return reportOf(FacadeCore::tr("Lock Information"), rows);
}
}  // namespace

QStringList InfoApi::attributeHeaders() {
    return {FacadeCore::tr("Attribute"),
            FacadeCore::tr("Source"),
            FacadeCore::tr("Source Item"),
            FacadeCore::tr("Library"),
            FacadeCore::tr("Value"),
            FacadeCore::tr("Effect"),
            FacadeCore::tr("Recorded Cues"),
            FacadeCore::tr("Recorded Memories"),
            FacadeCore::tr("Recorded Libraries"),
            FacadeCore::tr("Recorded Groups"),
            FacadeCore::tr("Lock")};
}

std::optional<CurrentFixtureAttributeDisplayData> InfoApi::currentFixtureAttributes(int position, int first,
                                                                                    int count) {
    const EngineAccess engine;
    const QList<int> selection = SelectionApi::selectedFixtures();
    // In a selection of lights 4 and 9, position 1 gives 9 and position 5 falls back to 4. An
    // empty selection gives -1, and a light that isn't found ends the call with nothing.
    const int index = selection.value(position, selection.value(0, -1));
    const FixtureClass* const fixture = engine.fixture(index);
    if (fixture == nullptr) return {};

    CurrentFixtureAttributeDisplayData data{.number = QString::number(fixture->number()), .label = fixture->name};
    if (const LibraryFixtureClass* const type = fixture->GetType()) {
        const LibraryManufacturer* const maker =
            fixtureLibrary->FindManufacturer(static_cast<quint32>(type->manufacturerId));
        if (maker != nullptr) data.manufacturer = maker->name;
        data.type = type->model + '\n' + type->modeName;
    }
    QStringList addresses;
    for (const int address : FixtureApi::fixtureAddressList(index)) {
        // Addresses count from 1, so one is taken off before dividing. The last address of the
        // first universe thus stays in universe 1, and the next one reads 2.1.
        addresses += QString("%1.%2").arg((address - 1) / universeSize + 1).arg((address - 1) % universeSize + 1);
    }
    data.addresses = addresses.join(' ');
    // The list gets its full length at once, so that a row's index is the attribute's index even
    // while most rows are unfilled.
    data.rows.resize(std::ssize(fixture->attributes));
    // The end is reckoned from `first` as given: -2 with a count of 5 fills rows 0 to 2, if the
    // light has that many.
    for (int row = std::max(first, 0); row < std::min<qsizetype>(first + count, data.rows.size()); ++row) {
        data.rows[row] = rowOf(*fixture->attributes[static_cast<std::size_t>(row)], engine.buffer());
    }
    return data;
}

QString InfoApi::buildInfoReport(Report report) {
    const EngineAccess engine;
    if (!engine) return {};
    switch (report) {
        case lights:
            return reportOf(FacadeCore::tr("Light Information"), {{FacadeCore::tr("No selected lights"), {}}});
        case show:
            return showReport();
        case locks:
            return lockReport(engine);
        case media:
            return reportOf(FacadeCore::tr("Media Information"), {{FacadeCore::tr("No media"), {}}});
    }
    return {};
}
