/*
 * Turns recorded values and the fixtures of a look or cue into text for scripts. FormatRecorded
 * joins the name from NameOf with the text from FormatValue, which has to find out first whether
 * the value is a number or refers to a look or cue.
 */
#include "scripting/properties/ItemProperties.h"

#include <set>

#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "values/FixtureClass.h"

namespace {
QString FormatValue(AttributeClass& attribute, std::int32_t value, bool withWholePageName) {
    constexpr qsizetype shortName = 3;
    // A value may be the handle of a look or cue, so both pools are asked before it is read as a
    // level.
    const Handle item(static_cast<std::uint32_t>(value));
    if (const LookClass* const look = PtrMapClass::Find(lookPool, item)) {
        const LookPageClass* const page = look->GetPage();
        const QString name = page == nullptr ? QString() : page->name;
        // With a page "Gobos", look 2000 labelled "Star" reads "Gob. 2 - Star"; names of up to
        // three letters stay whole.
        const bool isShort = name.size() > shortName && !withWholePageName;
        return (isShort ? name.left(shortName) + "." : name) + " " + QString::number(look->number / 1000) +
               (look->label.isEmpty() ? "" : " - " + look->label);
    }
    if (const CueClass* const cue = PtrMapClass::Find(cuePool, item)) {
        const CueListClass* const list = cue->GetCueList();
        return (list == nullptr ? QString() : list->name) + ":" + QString::number(cue->number);
    }
    return attribute.IsIntensity() ? QString::number(value / 1000) : attribute.GetValueText(value, true);
}
}  // namespace

QString FormatFixtures(const RunItemWithAttributesClass& item) {
    // Keeps a fixture from being listed twice, as both loops may come across it.
    std::set<const FixtureClass*> listed;
    QStringList numbers;
    const auto add = [&](const FixtureClass* fixture) {
        if (fixture != nullptr && listed.insert(fixture).second) numbers << QString::number(fixture->number());
    };
    for (const Handle fixture : item.intensityOrder) add(fixturePool->GetFixture(fixture.fixtureNumber()));
    // Fixtures without a place in the intensity order follow in the order of the pool.
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        if (!listed.contains(fixture) && item.HasFixture(fixture->handle)) add(fixture);
    }
    return numbers.join(',');
}

QString NameOf(const AttributeClass& attribute) {
    return QString("%1:%2").arg(attribute.handle.fixtureNumber()).arg(attribute.GetName());
}

QString FormatRecorded(AttributeClass& attribute, std::int32_t value, bool withWholePageName) {
    return NameOf(attribute) + "@" + FormatValue(attribute, value, withWholePageName);
}
