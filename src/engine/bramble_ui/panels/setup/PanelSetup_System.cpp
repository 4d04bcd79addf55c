/*
 * Loads the console's and the show's general settings into a form of four columns and writes them
 * back on Apply. The location is the involved part: three indexes for continent, region and city,
 * and a pair of coordinates, each of which follows edits of the other. Choosing a place fills in
 * its coordinates, while typing a coordinate sets the three indexes to 0. Edits stay in the form
 * until Apply, and the edited flags decide whether the number of lights and the location are
 * written at all.
 */
#include "bramble_ui/panels/setup/PanelSetup_System.h"

#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/PatchApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/prompts/Prompt.h"
#include "core/Edition.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/SettingKeys.h"

namespace {
// The rows of continent, region and city must keep consecutive ids in this order, because the code
// reaches a level's row as continentRow + level and isPathRow() tests the range.
constexpr int slidersRow = 2, lightsRow = 3, nameRow = 4, changesOnlyRow = 6, continentRow = 7, regionRow = 8,
              cityRow = 9, latitudeRow = 10, longitudeRow = 11, languageRow = 17, helpRow = 18;
constexpr int levelCount = 3;  // the rows from the continent's on
// Its parts stand in, level by level, for parts of a stored location that the table does not have.
// They are looked up by name, so they must be spelt as in the table.
constexpr char defaultLocation[] = "North America:Canada - Alberta:Calgary";

bool isPathRow(const QVariant& id) { return id.toInt() >= continentRow && id.toInt() <= cityRow; }
}  // namespace

void PanelSetup_System::build() {
    setFooterHeight(iconButtonSize);
    SetupFormPage::build();
    offerApplyAlone("System Apply");
    // An emptied keypad answers with the least, as a real number. Nobody means to give up all lights but one so.
    fields()->convert = [](const QVariant& id, const QVariant& typed) {
        return id == lightsRow && typed.typeId() == QMetaType::Double ? QVariant() : typed;
    };
    const QStringList noYes{tr("No"), tr("Yes")}, languages = SettingsApi::languages().values();
    const QString location = tr("Location");

    // With editionFlag set this row is not built, and applyButton() leaves its setting alone.
    if (!editionFlag) addChoice(0, slidersRow, tr("Sliders"), tr("Sliders Always Run Memories"), 2, noYes);
    addRow(0, {.id = lightsRow,
               .label = tr("Number of Lights"),
               .value = 100,
               .format = PanelFieldDataFormat::OneTo2500,
               .minimum = 1,
               .maximum = 680,
               .encoder = 3,
               .entryButton = true});
    addRow(0, {.id = nameRow, .label = tr("Console Name"), .value = QString(), .entryButton = true});
    // Both language rows hold an index into the same list, and Apply passes on that index.
    addChoice(1, languageRow, {}, tr("User Interface"), 0, languages);
    addChoice(1, helpRow, {}, tr("Help"), 1, languages);
    // These three start without options: what a level offers depends on the levels above it, so
    // showPath() fills them in.
    addChoice(2, continentRow, location, tr("Continent"), 0, {});
    addChoice(2, regionRow, location, tr("Region"), 1, {});
    addChoice(2, cityRow, location, tr("City"), 2, {});
    const auto addAngle = [&](int row, const QString& label, PanelFieldDataFormat format) {
        addRow(2,
               {.id = row, .section = location, .label = label, .value = 0.0, .format = format, .entryButton = true});
        form()->setPropertyRange(row, PanelFieldDataFormatMinimum(format), PanelFieldDataFormatMaximum(format));
    };
    addAngle(latitudeRow, tr("Latitude"), PanelFieldDataFormat::Latitude);
    addAngle(longitudeRow, tr("Longitude"), PanelFieldDataFormat::Longitude);
    addChoice(3, changesOnlyRow, tr("Record"), tr("Record Changes Only"), 0, noYes);
    for (int column = 0; const QString& title : {tr("General"), tr("Language"), tr("Astronomical"), tr("Advanced")}) {
        form()->setColumnTitle(column++, title);
    }
}

void PanelSetup_System::activate(QVariant) {
    engineLog.Write("Enter PanelSetup_System ", LogCode::Setup);
    // An edit under way outlasts leaving the panel and coming back; loading here would overwrite
    // it.
    if (isBeingEdited()) return;
    const QVariant name = GetSetting(SettingKeys::consoleName.name);
    // The product name stands in for an invalid setting only. A name stored as empty is shown as
    // empty.
    form()->setPropertyValue(nameRow, name.isValid() ? name.toString() : ProductDisplayName());
    form()->setPropertyValue(slidersRow, static_cast<int>(SettingsApi::slidersRunMemories()));
    form()->setPropertyValue(changesOnlyRow, static_cast<int>(SettingsApi::recordChangesOnly()));
    form()->setPropertyValue(lightsRow, FixtureApi::fixtureCount());
    form()->setPropertyValue(languageRow, SettingsApi::uiLanguageIndex());
    form()->setPropertyValue(helpRow, SettingsApi::helpLanguageIndex());
    loadLocation();
}

void PanelSetup_System::applyButton() {
    if (!editionFlag) SettingsApi::setSlidersRunMemories(number(slidersRow) != 0);
    // A show's lights need not be numbered from 1 on: only the operator's wish renumbers them.
    if (form()->isPropertyEdited(lightsRow) && number(lightsRow) != FixtureApi::fixtureCount()) applyNumberOfLights();
    WriteSetting(SettingKeys::consoleName, form()->propertyValue(nameRow).toString());
    SettingsApi::setUiLanguageIndex(number(languageRow));
    SettingsApi::setHelpLanguageIndex(number(helpRow));
    applyLocation();
    SettingsApi::setRecordChangesOnly(number(changesOnlyRow) != 0);
    // Must come last: the number of lights and the location are written only while their rows
    // still carry the flag.
    form()->clearEditedFlags();
}

void PanelSetup_System::applyNumberOfLights() {
    const int lights = number(lightsRow);
    // Compares with the number of the last light, not with the count, since numbers may have gaps.
    // With lights 1, 2 and 10, asking for 12 deletes nothing and goes ahead at once, while asking
    // for 5 would lose light 10 and brings up the question.
    if (lights >= FixtureApi::fixtureNumber(FixtureApi::fixtureCount() - 1)) return PatchApi::setNumberOfLights(lights);
    const QString question =
        tr("Are you sure you want to delete all lights above %1? They lose their addresses and types.\n"
           "This can not be undone.");
    // Runs after either answer, so the row ends up with the count that the show really has.
    // applyButton() goes on with the other settings whatever the answer is.
    const auto showNumber = [this] { form()->setPropertyValue(lightsRow, FixtureApi::fixtureCount()); };
    const auto change = [lights, showNumber] {
        PatchApi::setNumberOfLights(lights);
        showNumber();
    };
    prompt().askYesNo(this, question.arg(lights), change, showNumber);
}

// --- The location ---

LocationTable::Path PanelSetup_System::shownPath() const {
    return {number(continentRow), number(regionRow), number(cityRow)};
}

void PanelSetup_System::showPath(const LocationTable::Path& path, bool isEdited) {
    for (int level = 0; level < levelCount; ++level) {
        // The options go in before the value, because the index counts in the new list: another
        // continent has other regions.
        setOptions(continentRow + level, locations_.names(path, level));
        form()->setPropertyValue(continentRow + level, path[level], isEdited);
    }
}

void PanelSetup_System::showCoordinates(LocationTable::Coordinates place, bool isEdited) {
    form()->setPropertyValue(latitudeRow, place.latitude, isEdited);
    form()->setPropertyValue(longitudeRow, place.longitude, isEdited);
}

void PanelSetup_System::loadLocation() {
    const ShowApi::Location stored = ShowApi::location();
    // The place that a new show has from the computer's time zone is none of the table's.
    const bool isFromTable = stored.name.count(':') >= levelCount - 1;
    // A location from the table has its three names joined by two colons. A name with fewer is
    // placed by its coordinates, at the nearest entry of the table.
    LocationTable::Path path =
        isFromTable ? LocationTable::Path{} : locations_.nearest({stored.latitude, stored.longitude});
    bool isRegionKnown = true;
    // Runs from the top down, as the names of a level depend on the indexes already found above
    // it.
    for (int level = 0; isFromTable && level < levelCount; ++level) {
        const QStringList names = locations_.names(path, level);
        // Below an unknown region the stored city is not looked for, as it would be sought among
        // the cities of a substitute region. Say the continent is found but the region is not: the
        // default region is tried in that continent, then entry 0, and the city likewise falls
        // back to the default city or entry 0.
        qsizetype found = isRegionKnown ? names.indexOf(stored.name.section(':', level, level)) : -1;
        if (level == 1) isRegionKnown = found >= 0;
        if (found < 0) found = names.indexOf(QString(defaultLocation).section(':', level, level));
        path[level] = std::max(static_cast<int>(found), 0);
    }
    showPath(path, false);
    // The stored coordinates are shown, not those of the place found, so values typed by hand
    // survive loading.
    showCoordinates({stored.latitude, stored.longitude}, false);
}

void PanelSetup_System::editFormPropertyEdited(const QVariant& id, const QVariant&) {
    // Typed coordinates belong to no listed place, so all three levels go to entry 0. They are
    // marked as edited too, which is what applyLocation() looks for.
    if (id == latitudeRow || id == longitudeRow) showPath({}, true);
    if (!isPathRow(id)) return;
    LocationTable::Path path = shownPath();
    // The levels below the edited one go back to their first entry. For the region the offset is 8
    // - 7 + 1 = 2, so only the city is reset; for the city it is 3, the end, and nothing is.
    std::fill(path.begin() + (id.toInt() - continentRow) + 1, path.end(), 0);
    showPath(path, true);
    showCoordinates(locations_.coordinates(path), true);
}

void PanelSetup_System::encoderTick(QVariant encoder, int ticks) {
    const QVariant row = form()->propertyForEncoder(encoder.toInt());
    const int continent = number(continentRow);
    if (isPathRow(row) && continent == 0) {
        // While the continent is at entry 0, the first turn of any of the three encoders is spent
        // on jumping to the table's place nearest to the coordinates shown, which then take on
        // that place's values.
        const auto path = locations_.nearest(
            {form()->propertyValue(latitudeRow).toDouble(), form()->propertyValue(longitudeRow).toDouble()});
        showPath(path, true);
        showCoordinates(locations_.coordinates(path), true);
    } else if (row != continentRow || continent + ticks >= 1) {
        // A turn that would take the continent below 1 is dropped whole: from 2, one tick back
        // gives 1, but two ticks back change nothing. The encoder thus cannot reach entry 0, which
        // stands for coordinates typed by hand.
        SetupFormPage::encoderTick(encoder, ticks);
    }
}

/// Every edit of the location marks the three names.
void PanelSetup_System::applyLocation() {
    // An untouched location is not written. Otherwise a show whose place is not in the table would
    // have its name replaced by the nearest one, merely because the form displays that.
    if (!form()->isPropertyEdited(cityRow)) return;
    QStringList names;
    // The keys follow the order of the rows, and row moves on only after both its index and its
    // text have been taken.
    for (int row = continentRow; const char* key : {"TsyLocaleContinent", "TsyLocaleRegion", "TsyLocaleCity"}) {
        SetSetting(key, number(row));
        names += form()->propertyOptionText(row++).toString();
    }
    const double latitude = form()->propertyValue(latitudeRow).toDouble();
    const double longitude = form()->propertyValue(longitudeRow).toDouble();
    WriteSetting(SettingKeys::latitude, latitude);
    WriteSetting(SettingKeys::longitude, longitude);
    WriteSetting(SettingKeys::location, names.join(':'));
    // The console's settings and the show get the same values. Joined from the continent down, the
    // name has the form that loadLocation() splits again, also when the coordinates were typed and
    // the names are those of entry 0.
    ShowApi::setLocation(latitude, longitude, names.join(':'));
}
