/*
 * Builds the soft keys for patching, one function for a page, from the state of the command line,
 * the session and the library. The main pages for routing, fixtures and outputs fill fixed places
 * and also choose which page the lower row shows, following what was typed last. The lower pages
 * append a key for each choice they find, carrying its number as the value that goes with the key.
 * Pages that depend on a patched fixture get it through RequireFixture, which closes the lower row
 * if the line has none. The manufacturer is the one choice kept between two pages, in the soft
 * keys themselves.
 */
#include <algorithm>

#include "library/LibraryFileClass.h"
#include "library/ProfileClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "programming/SessionClass.h"
#include "programming/commands/PatchNumbers.h"
#include "programming/line/EnablePredicates.h"
#include "programming/softkeys/SoftKeyPages.h"
#include "values/FixtureClass.h"

// The soft keys of the patch: fixtures, outputs and routes.

namespace {
using Page = SoftKeyPage;

constexpr ScreenRequest powerPatch{0x17000206};
constexpr ScreenRequest patchOneToOne{0x17000207};
constexpr ScreenRequest editProfiles{0x1700021B};

/// The views of the patch stand at the end of each of their pages. The one where the operator is does nothing.
void SetViews(SoftKeyDraft& page, int shownView) {
    static constexpr SoftKeyRow views[] = {
        {8, u"Patch Routing", ScreenRequest::PatchRouting},
        {9, u"Patch by Output", ScreenRequest::PatchByOutput},
        {10, u"Patch by Fixture", ScreenRequest::PatchByFixture},
        {11, u"Live Display", ScreenRequest::LiveDisplay},
    };
    page.Set(views);
    // shownView is the key's place, so it has to be one of the rows above: 9 marks Patch by
    // Output. The mark goes on after Set has filled in the label.
    SoftKey& shown = page.keys[static_cast<std::size_t>(shownView)][0];
    shown.label.prepend(']');
}

/// The page of the lower row that goes with what was typed last for a fixture.
Page FindChoiceFor(const CmdLineClass& line, Page shown) {
    const TokenId last = line.GetLastTokenId();
    // Works only while the tokens of the four output groups stand side by side in the enumeration.
    if (last >= TokenId::OutputGroup1 && last <= TokenId::OutputGroup4) return Page::OutputGroups;
    if (last == TokenId::Invert) return Page::AttributeInverts;
    if (last == TokenId::Offset) return Page::AttributeOffsets;
    if (last != TokenId::AttributeProfile) return shown;
    // Until an attribute is named the row offers attributes, and afterwards the profiles for it.
    // The line found here can't be missing, since its token was the last one typed.
    const bool isNamed = line.FindLineWithToken(TokenId::AttributeProfile)->GetTokenValue(0) > 0;
    return isNamed ? Page::Profiles : Page::AttributeProfiles;
}
}  // namespace

void MakeRouting(SoftKeyDraft& page) {
    static constexpr SoftKeyRow keys[] = {
        {0, u"Add Route", Key::AddRoute},
        {1, u"Delete Route", Key::DeleteRoute},
        {4, u"~Protocol", OpensPage{Page::Protocols}},
        {5, u"~Data Source", OpensPage{Page::RouteSources}},
        {6, u"Notes", Key::RouteNotes},
    };
    page.Set(keys);
    SetViews(page, 8);
    // The outputs are chosen first. When their numbers are typed, the network follows.
    const int typed = page.line.IsEmpty() ? 0 : page.line.lines().back().GetTokenCount();
    // Only the last part of the line is counted. One token brings the data sources, three or more
    // bring the protocols, and with two the lower row stays as it was.
    if (typed == 1) page.lower = Page::RouteSources;
    if (typed > 2) page.lower = Page::Protocols;
}

void MakePatchByFixture(SoftKeyDraft& page) {
    static constexpr SoftKeyRow whileTyping[] = {
        {0, u"~Inverts", Key::Invert},
        {1, u"~Offsets", Key::Offset},
        {2, u"Swap Pan/Tilt", Key::SwapPosition},
        {3, u"~Fixture Type", OpensPage{Page::Manufacturers}},
        {5, u"~Input", OpensPage{Page::Protocols}},
        {7, u"~Profile", Key::AttributeProfile},
    };
    static constexpr SoftKeyRow idle[] = {
        {0, u"Patch 1-to-1", patchOneToOne},        {1, u"Add Fixture", Key::AddFixture},
        {2, u"Delete Fixture", Key::DeleteFixture}, {3, u"Power Patch", powerPatch},
        {7, u"Edit Profiles", editProfiles},
    };
    static constexpr SoftKeyRow always[] = {
        {4, u"~Output Group ", Key::OutputGroup},
        {6, u"~Modify Data", OpensPage{Page::ModifyFixture}},
        {Shifted(6), u"Unpatch Fixture", Key::UnpatchFixture},
    };
    const bool isTyping = !page.line.IsEmptyOrExecuted();
    // The two tables differ in length, so a span is needed to choose between them. Neither uses
    // place 4 or 6, which the next table fills, nor 8 to 11, which belong to the views.
    page.Set(isTyping ? std::span<const SoftKeyRow>(whileTyping) : idle);
    page.Set(always);
    SetViews(page, 10);
    if (isTyping) {
        page.lower = FindChoiceFor(page.line, page.lower);
    } else if (page.lower == Page::Profiles) {
        // Profiles are for an attribute named on the line, so the page closes once nothing is
        // being typed.
        page.lower = Page::Nothing;
    }
}

// --- Outputs ---

namespace {
Key ToggleFlashing(const SoftKeyPress& press) {
    press.session.flashesWhilePatching = !press.session.flashesWhilePatching;
    // Flashes that are already running are ended whichever way the switch goes.
    EndFlashes();
    return Key::None;
}

constexpr SoftKeyRow outputLevels[] = {{0, u"~Park", OpensPage{Page::Park}}, {1, u"Capture", Key::CaptureAt}};

/// Behind the fixture that outputs are patched to.
void SetFixtureChoices(SoftKeyDraft& page) {
    static const SoftKey attribute{"~Attribute", OpensPage{Page::FixtureChannels}};
    // Fixture type and attribute appear at 2 and 3 only right behind a digit, when a number has
    // just been typed. The attribute key at 8 is there in either case.
    if (page.line.GetLastTokenId() == TokenId::Digit) {
        page.Set(2, {"~Fixture Type", OpensPage{Page::Manufacturers}});
        page.Set(3, attribute);
    }
    page.Set(8, attribute);
    page.Set(9, {"Profiles", editProfiles});
    page.Set(10, {"Patch by Fixture", ScreenRequest::PatchByFixture});
    page.Set(11, {"Live Display", ScreenRequest::LiveDisplay});
}
}  // namespace

void MakeOutput(SoftKeyDraft& page) {
    const CmdLineClass& line = page.line;
    const SessionClass& session = page.session;
    const bool isInPatch = IsOutputPatchMode(line);
    const bool isTyping = !line.IsEmptyOrExecuted();
    page.Set(6, {"~Profile", OpensPage{Page::DimmerProfiles}});
    page.Set(7, {"Edit Profiles", editProfiles});
    if (isInPatch) {
        page.Set(4, {session.flashesWhilePatching ? "Flash on Patch^ff0000" : "Flash on Patch", ToggleFlashing});
    }
    // Once the line has "At", the keys concern the fixture that follows, and they take places 8 to
    // 11 that the views have otherwise.
    if (isTyping && line.HasToken(TokenId::At)) {
        SetFixtureChoices(page);
    } else {
        page.Set(outputLevels);
        page.Set(2,
                 isInPatch ? SoftKey{"Patch 1-to-1", patchOneToOne} : SoftKey{"Select Channel", Key::SelectChannels});
        page.Set(3, isTyping ? SoftKey{"Highlight", Key::HighlightOutput} : SoftKey{"Power Patch", powerPatch});
        if (isInPatch) {
            page.Set(5, {"~Input", OpensPage{Page::Protocols}});
            SetViews(page, 9);
        }
    }
    // The channels belong to the fixture on the line, so their page closes when the line is empty
    // or executed.
    if (!isTyping && page.lower == Page::FixtureChannels) page.lower = Page::Nothing;
}

void MakePark(SoftKeyDraft& page) {
    constexpr int groupCount = 4;
    for (int group = 0; group < groupCount; ++group) {
        const QString letter(QChar('A' + group));
        // The devices count park groups from 1, the keys from 0. Group C is 2 here and 3 there,
        // and its keys lie at places 2, 6 and 10. Without output devices no group shows as active.
        const bool isActive =
            outputDevices != nullptr && outputDevices->IsParkGroupActive(static_cast<std::uint32_t>(group) + 1);
        page.Set(group, {"Park Group " + letter, Key::ParkInGroupA + group});
        page.Set(groupCount + group, {"Unpark Group " + letter, Key::UnparkFromGroupA + group});
        page.Set(2 * groupCount + group, {"Park " + letter + " Active", Key::ToggleParkGroupA + group, 0, isActive});
    }
}

// --- The library ---

namespace {
Key ChooseManufacturer(const SoftKeyPress& press) {
    // MakeFixtureTypes reads this to decide which types it lists, with 0 standing for plain
    // dimmers.
    press.softKeys.manufacturer = static_cast<std::uint32_t>(press.value);
    press.softKeys.OpenPage(Page::FixtureTypes);
    return Key::None;
}
}  // namespace

void MakeManufacturers(SoftKeyDraft& page) {
    page.Append({"Dimmers", ChooseManufacturer});
    // Dimmers need no library, so they are offered even if it isn't loaded.
    if (fixtureLibrary == nullptr) return;
    for (const auto& [id, maker] : fixtureLibrary->manufacturers) {
        page.Append({maker.name, ChooseManufacturer, static_cast<std::int32_t>(id)});
    }
}

void MakeFixtureTypes(SoftKeyDraft& page) {
    const auto maker = static_cast<std::int32_t>(page.softKeys.manufacturer);
    // The dimmer key names no type from the library, and so it comes before the check for the
    // pool.
    if (maker == 0) return page.Append({"Dimmer", Key::FixtureType});
    if (libraryFixturePool == nullptr) return;
    libraryFixturePool->ForEach([&](const LibraryFixtureClass& type) {
        if (type.manufacturerId != maker) return;
        // Trimming removes the space that is left over when a type has no mode name.
        const QString name = (type.model + " " + type.modeName).trimmed();
        page.Append({name, Key::FixtureType, static_cast<std::int32_t>(type.handle.value())});
    });
}

// --- What a fixture has ---

namespace {
/// The fixture that the line patches. Without one there is nothing to choose on the lower keys.
const FixtureClass* RequireFixture(SoftKeyDraft& page) {
    const FixtureClass* const fixture = FindPatchedFixture(page.line);
    // Besides returning null this changes the draft: the caller's own lower page gives way to an
    // empty one.
    if (fixture == nullptr) page.lower = Page::Nothing;
    return fixture;
}
}  // namespace

void MakeFixtureChannels(SoftKeyDraft& page) {
    const FixtureClass* const fixture = RequireFixture(page);
    const LibraryFixtureClass* const type = fixture == nullptr ? nullptr : fixture->GetType();
    for (int part = 1; type != nullptr && part <= type->partCount; ++part) {
        // Places count from 1, and the first one without a channel ends the part, so a gap would
        // hide what lies behind it. A fixture without a type gives no keys.
        for (int place = 1; const LibraryChannel* const channel = type->FindChannel(part, place); ++place) {
            const QString name = channel->name.isEmpty() ? QString::number(place) : channel->name;
            // The part goes in the upper 16 bits and the place in the lower: part 2, place 3
            // becomes 131072 + 3 = 131075.
            page.Append({name, Key::FixtureChannel, part << 16 | place});
        }
    }
}

void MakeOutputGroups(SoftKeyDraft& page) {
    const FixtureClass* const fixture = RequireFixture(page);
    if (fixture == nullptr) return;
    const LibraryFixtureClass* const type = fixture->GetType();
    // A fixture without a type is offered as a single dimmer, in group 1.
    if (type == nullptr) return page.Append({"Dimmer", Key::OutputGroup, 1});
    for (int group = 1; group <= LibraryFixtureClass::partCount; ++group) {
        // Groups follow the order of the parts from Intensity on: group 1 is Intensity itself,
        // group 2 the part with the next number.
        const PatchPart part{static_cast<std::uint32_t>(PatchPart::Intensity) + static_cast<std::uint32_t>(group) - 1};
        const int index = type->GetPartIndex(part);
        // Parts that the type doesn't have, or that hold no attribute family, get no key. The
        // group number still counts them, so the keys may skip numbers.
        if (index < 0 || type->partFamilies[static_cast<std::size_t>(index)] == 0) continue;
        page.Append({fixture->GetPartKindText(part), Key::OutputGroup, group});
    }
}

namespace {
/// Wheels have slots, which can be neither inverted nor shifted.
void OfferAttributes(SoftKeyDraft& page, Key key, bool withWheels) {
    const FixtureClass* const fixture = RequireFixture(page);
    if (fixture == nullptr) return;
    const LibraryFixtureClass* const type = fixture->GetType();
    if (type == nullptr) {
        // Without a type there is only the intensity, and it is offered just for profiles. The
        // pages for inverts and offsets stay empty then.
        if (withWheels) page.Append({"Dimmer", key, intensityId});
        return;
    }
    for (const auto& [id, definition] : type->attributes) {
        const AttributeClass* const attribute = fixture->GetAttribute(id);
        // A wheel is recognised by its default value, which refers to a slot instead of being a
        // number. An attribute that the fixture itself lacks is passed over too.
        if (attribute == nullptr || (!withWheels && IsValueReference(attribute->defaultValue))) continue;
        page.Append({definition.name, key, static_cast<std::int32_t>(id)});
    }
}

void OfferProfiles(SoftKeyDraft& page, ProfileKind kind, Key key) {
    if (profilePool == nullptr) return;
    for (const Handle handle : profilePool->CollectProfilesOfKind(kind)) {
        // The handle was collected from this same pool just before, so the result is used without
        // a check for null.
        page.Append({profilePool->Find(handle)->name, key, static_cast<std::int32_t>(handle.value())});
    }
}
}  // namespace

void MakeAttributeOffsets(SoftKeyDraft& page) { OfferAttributes(page, Key::Offset, false); }
void MakeAttributeInverts(SoftKeyDraft& page) { OfferAttributes(page, Key::Invert, false); }
void MakeAttributeProfiles(SoftKeyDraft& page) { OfferAttributes(page, Key::AttributeProfile, true); }

void MakeDimmerProfiles(SoftKeyDraft& page) { OfferProfiles(page, ProfileKind::Dimmer, Key::DimmerProfile); }

/// For the fade of a cue, or for the attribute that the patch names.
void MakeProfiles(SoftKeyDraft& page) {
    // Asked first, since the same page serves the fade of a cue, where no attribute is named.
    if (IsFadeProfileOpen(page.line)) return OfferProfiles(page, ProfileKind::Fade, Key::DimmerProfile);
    const TokenLineClass* const chosen = page.line.FindLineWithToken(TokenId::AttributeProfile);
    // A missing attribute counts as 0. The lower limit keeps a negative value from becoming a huge
    // number in the cast: -1 would turn into 4294967295.
    const auto id = static_cast<std::uint32_t>(chosen == nullptr ? 0 : std::max(chosen->GetTokenValue(0), 0));
    // The family decides both which profiles are listed and which key assigns them. Whatever is
    // neither color nor gobo gets the dimmer profiles, also when no attribute is named.
    switch (AttributeFamilyOfId(id)) {
        case colorFamily:
            return OfferProfiles(page, ProfileKind::Wheel, Key::ColorProfile);
        case goboFamily:
            return OfferProfiles(page, ProfileKind::Slots, Key::GoboWheel);
        default:
            return OfferProfiles(page, ProfileKind::Dimmer, Key::DimmerProfile);
    }
}
