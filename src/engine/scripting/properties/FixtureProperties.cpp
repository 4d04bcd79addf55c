/*
 * Lets scripts read the properties of fixtures as text; there is no setter, so they can't change
 * any. The table maps a property name to a function that formats the patch, the patch settings,
 * the type, the live intensity or the looks and cues that use the fixture. FindAll and Find give
 * scripts the handles, and the getter in fixtureKind finds the fixture for such a handle again and
 * hands it to Read. The functions for finding and reading need fixturePool to exist, while
 * lookPool and cuePool may be null.
 */
#include <QStringList>

#include "core/Dmx.h"
#include "core/NumberText.h"
#include "playback/PlaybackItems.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "scripting/properties/ItemProperties.h"
#include "scripting/properties/ObjectProperties.h"
#include "values/ColorMixing.h"
#include "values/FixtureClass.h"

namespace {
// The order matters: FormatPatch numbers the parts 1 to 4 by their place here.
constexpr PatchPart patchParts[] = {PatchPart::Intensity, PatchPart::Second, PatchPart::Third, PatchPart::Fourth};

/// "2.17": the 17th channel of the second universe.
QString FormatOutput(int output) {
    // Outputs count from 1, hence the step down before dividing and back up after. With 512
    // channels to a universe, 529 gives 528 / 512 + 1 = 2 and 528 % 512 + 1 = 17, and 512 stays
    // "1.512".
    return QString("%1.%2").arg((output - 1) / universeSize + 1).arg((output - 1) % universeSize + 1);
}

// The text has four entries at all times, so a reader can go by position. An untyped fixture with
// only its first part patched, to 1.5, reads "Dimr:1.5,Addr2:,Addr3:,Addr4:".
QString FormatPatch(const FixtureClass& fixture) {
    const bool isTyped = fixture.GetType() != nullptr;
    QString text;
    int number = 0;
    for (const PatchPart part : patchParts) {
        ++number;
        if (!text.isEmpty()) text += ",";
        const QString kind = isTyped ? fixture.GetPartKindText(part) : number == 1 ? "Dimr" : "xxx";
        // "xxx" marks a part without a known kind. Such a part is named by its number instead,
        // followed by its patch text if the fixture has a type.
        const bool isKnown = kind != "xxx";
        text += isKnown ? kind + ":" : QString("Addr%1:").arg(number) + (isTyped ? fixture.GetPatchText(part) : "");
        QStringList outputs;
        for (const int output : fixture.GetPatchPart(part)) outputs << FormatOutput(output);
        text += outputs.join(' ');
    }
    return text;
}

QString FormatOptions(Handle handle, const AttributeOptionRecord& options) {
    enum Park : std::uint32_t { AtTop = 1, AtBottom = 2, AtValue = AttributeOptionRecord::atParkValue };
    // With several flags in the mask one of them is enough, which the test for AtTop | AtBottom
    // relies on.
    const auto has = [&](std::uint32_t flag) { return (options.flags & flag) != 0; };
    const AttributeClass* const attribute = attributePool->Find(handle);
    const ProfileClass* const profile = PtrMapClass::Find(profilePool, options.profile);
    const bool isColor = IsColorComponent(handle.attributeId());
    QString text = attribute == nullptr ? QString() : attribute->GetName() + ":";
    if (profile != nullptr) text += " Profile " + profile->name;
    if (has(options.isInverted)) text += "Inverted ";
    if (has(options.hasOffset)) text += "Offset  " + Decimal(options.offsetHigh - options.offset);
    if (has(options.hasMaximum)) text += " Maximum Limit  " + Decimal(options.maximum);
    if (has(options.hasMinimum)) text += " Minimum Limit  " + Decimal(options.minimum);
    if (has(options.parkMode)) text += " Parked ";
    if (has(AtTop | AtBottom)) text += " Default";
    // The park value of a colour component also carries its colour model, which has to come off
    // before the rest reads as a number.
    if (has(AtValue)) text += Decimal(isColor ? WithoutColorModel(options.parkValue) : options.parkValue);
    if (has(AtTop)) text += " MAX";
    if (has(AtBottom)) text += " Min";
    return text;
}

QString FormatPatchSettings(const FixtureClass& fixture) {
    const auto has = [&](std::uint32_t flag) { return (fixture.panTiltFlags & flag) != 0; };
    QStringList texts;
    if (has(fixture.invertPan)) texts << "Invert Pan ";
    if (has(fixture.invertTilt)) texts << "Invert Tilt ";
    if (has(fixture.swapPanTilt)) texts << "Swap Pan Tilt";
    for (const auto& [attribute, options] : fixture.optionRecords) {
        // An attribute that was unparked keeps an empty record.
        if (options.flags != 0) texts << FormatOptions(attribute, options);
    }
    return texts.join(", ");
}

QString FormatType(const FixtureClass& fixture) {
    const LibraryFixtureClass* const type = fixture.GetType();
    // Tells a fixture without a type, a plain dimmer, from one whose type is set but can't be
    // found, which gives empty text.
    if (!fixture.libraryType) return "Dimmer";
    return type == nullptr ? QString() : type->model + " " + type->modeName;
}

/// The looks and cues that hold values of the fixture, as "2-Main".
QStringList FindUsers(const FixtureClass& fixture) {
    QStringList users;
    const auto add = [&](const RunItemWithAttributesClass& item) {
        if (!UsesFixture(item, fixture.handle)) return;
        QString name = item.GetList()->name;
        // Commas and hyphens in the name become spaces, so the first hyphen after the number is
        // the separator: item 1500 of "Front-Wash" reads "1.5-Front Wash". The name is a copy, and
        // the list keeps its own.
        users << Decimal(item.number) + "-" + name.replace(',', ' ').replace('-', ' ');
    };
    if (lookPool != nullptr) lookPool->ForEach(add);
    if (cuePool != nullptr) cuePool->ForEach(add);
    return users;
}

int LivePercent(const FixtureClass& fixture) {
    const AttributeClass* const intensity = fixture.GetIntensityAttribute();
    const auto level = intensity == nullptr ? std::nullopt : intensity->GetBufferValue(liveBuffer, true);
    // Rounds thousandths to whole percent, with an exact half going down: 50500 gives 50 and 50501
    // gives 51. No intensity, or no live value for it, counts as 0.
    return level ? (level->value + 499) / 1000 : 0;
}

// The handle is printed as a signed number, so one with its top bit set reads as negative.
// "usedby" and "timesused" both go through all looks and cues again.
constexpr Property<FixtureClass> fixtureProperties[] = {
    {"handle", [](const FixtureClass& f) { return QString::number(static_cast<std::int32_t>(f.handle.value())); }},
    {"index", [](const FixtureClass& f) { return QString::number(f.listIndex + 1); }},
    {"intensity", [](const FixtureClass& f) { return QString::number(LivePercent(f)); }},
    {"number", [](const FixtureClass& f) { return QString::number(f.number()); }},
    {"mlhandle", [](const FixtureClass& f) { return QString::number(f.libraryType.value()); }},
    {"state",
     [](const FixtureClass& f) {
         const AttributeClass* const intensity = f.GetIntensityAttribute();
         return intensity == nullptr ? QString() : QString::number(intensity->lastFlags);
     }},
    {"patch", FormatPatch},
    {"patchsettings", FormatPatchSettings},
    {"mlname", FormatType},
    {"usedby", [](const FixtureClass& f) { return FindUsers(f).join('\t'); }},
    {"timesused", [](const FixtureClass& f) { return QString::number(FindUsers(f).size()); }},
};

std::vector<std::uint32_t> FindAll(Handle) {
    std::vector<std::uint32_t> handles;
    for (const FixtureClass* fixture : fixturePool->fixtures()) handles.push_back(fixture->handle.value());
    return handles;
}

std::uint32_t Find(Handle, std::uint32_t value, bool isByNumber) {
    // A value that has the form of a fixture handle is tried as one first, even if a number is
    // asked for. If no fixture has that handle, it still gets its chance as a number or index. 0
    // means that nothing was found.
    const bool isHandle = Handle(value).IsFixtureOrAttribute();
    const FixtureClass* fixture = isHandle ? fixturePool->Find(Handle(value)) : nullptr;
    if (fixture == nullptr) {
        fixture = isByNumber ? fixturePool->GetFixture(value) : fixturePool->GetFixtureAt(Saturate(value));
    }
    return fixture == nullptr ? 0 : fixture->handle.value();
}
}  // namespace

// Fixtures have no parent, no search by name or span, and no setter.
constinit const ObjectKind fixtureKind = {
    "fixture",
    nullptr,
    FindAll,
    nullptr,
    Find,
    nullptr,
    [](std::uint32_t fixture, const QString& name) {
        return Read(fixtureProperties, fixturePool->Find(Handle(fixture)), name);
    },
    nullptr,
    true,
};
