/*
 * Holds the recorded side of a look: its type, values, button settings and file record, while the
 * playing state in run is only reset or brought in line here. Changes to type or values end in an
 * evaluation or a show call, so that the stage follows the data. Reading and writing share one
 * transfer routine, which also adapts older records. The pool at the end takes a look off stage
 * before it removes it, and counts looks by the filter of their page.
 */
#include "playback/looks/LookClass.h"

#include "core/NumberText.h"
#include "library/LibraryFileClass.h"
#include "playback/FadeSources.h"
#include "playback/cues/CueEffects.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/StoredValues.h"
#include "playback/undo/Undo.h"
#include "records/ShowFileStream.h"
#include "records/ShowSettings.h"
#include "values/ColorMixing.h"

void LookClass::OnAllocate() {
    RunItemWithAttributesClass::OnAllocate();
    // Assigns only the LookData part, which puts all its fields back to their defaults; the base
    // class has already done its own.
    static_cast<LookData&>(*this) = {};
    run = {};
}

void LookClass::OnRelease() {
    run = {};
    fadeOwnersDirty = true;
}

LookPageClass* LookClass::GetPage() const { return PtrMapClass::Find(lookPagePool, parentHandle); }
RunItemListClass* LookClass::GetList() const { return GetPage(); }

void LookClass::SetType(LookType newType) {
    if (newType == type) return;
    // The look leaves its attributes while it still has the old type. Evaluate enters it again at
    // the end, with the new type and priority.
    LeaveStage();
    type = newType;
    if (type == LookType::Assertive) priority = PriorityOf(ValueSource::LtpLook);
    if (type == LookType::Inhibitive || type == LookType::Additive) priority = PriorityOf(ValueSource::HtpLook);
    if (type == LookType::Exclusive) priority = PriorityOf(ValueSource::ExclusiveLook);
    HoldIfExclusive();
    Evaluate();
}

void LookClass::HoldIfExclusive() {
    // Creates a fade that stands at zero, by which the look has a hold without giving light. One
    // that exists already is left alone, so the level isn't lost.
    if (type == LookType::Exclusive && !run.levelFade) FadeLevel(0, 0);
}

bool LookClass::SyncFrom(const LookClass& source, bool copiesValues) {
    // One list of fields serves for comparing and for copying: std::tie holds references, so an
    // assignment to the tuple writes into the look itself.
    const auto plainFields = [](auto& look) {
        return std::tie(look.label, look.notes, look.priority, look.bumpLevel, look.bumpMode, look.groupName,
                        look.bumpOnDelay, look.bumpOnTime, look.bumpOffWait, look.bumpOffTime, look.upTime,
                        look.downTime);
    };
    const bool hasNewValues = copiesValues && values != source.values;
    // Has to be worked out before anything is copied, or both looks would compare equal.
    const bool hasChanged = hasNewValues || type != source.type || plainFields(*this) != plainFields(source);
    if (hasNewValues) {
        // A copy that is up goes on as it is, since a recording moves no light. It plays the new values when it next
        // comes up.
        values = source.values;
        RebuildFixtureLinks();
        TouchChangeCounters();
    }
    SetType(source.type);
    // Must come after SetType, which sets the priority that belongs to the type; the source may
    // have another one.
    plainFields(*this) = plainFields(source);
    SetBumpMode(source.bumpMode);
    cueEffects->CopyEffects(source, *this);
    if (hasChanged) Evaluate();
    return hasChanged;
}

void LookClass::SetValues(RowTableClass newValues) {
    // Undo needs the old values, so this comes before they are overwritten.
    SaveForUndo(*this);
    values = std::move(newValues);
    TouchChangeCounters();
    ShowRecorded(*this);
}

void LookClass::UpdateSwatchFromValues() {
    constexpr QRgb white = qRgb(255, 255, 255);
    swatch = 0;
    values.ForEachValue([&](RowTableClass::Cell handle, RowTableClass::Row payload) {
        // The visit can't be broken off, so once a colour is found the remaining rows return here.
        // Rows without a colour count as white and are passed over.
        if (swatch != 0) return;
        const QRgb colour = ColourOf(Handle(handle), payload[0]).value_or(white);
        if (colour != white) swatch = colour;
    });
}

/// What a recorded value shows: a colour of the library on a wheel, or the first of three components.
std::optional<QRgb> LookClass::ColourOf(Handle attribute, RowTableClass::Cell value) const {
    // A value that refers to another palette has the colour that this one holds.
    constexpr int mostSteps = 10;  // looks may refer to each other in a circle
    // Moves along with the references, so that the three components further down are read from the
    // item where the chain ended, not from this look.
    const RunItemWithAttributesClass* item = this;
    for (int step = 0; Handle(value).kind() == HandleKind::Look || Handle(value).kind() == HandleKind::Cue; ++step) {
        const LookClass* const look = PtrMapClass::Find(lookPool, Handle(value));
        if (look != nullptr && look->swatchSet) return look->swatch;
        item = FindRunItem(Handle(value));
        // Ten references are followed; at the eleventh the row is -1 and the result is empty,
        // which ends a circle.
        const int row = item == nullptr || step == mostSteps ? -1 : item->values.FindInRanges(attribute.value());
        if (row < 0) return {};
        value = item->values.GetPayload(row)[0];
    }
    if (DefinitionOf(attribute.attributeId()) == colorWheelId) {
        // Drops what lies beyond the last full thousand in the lower 24 bits and keeps the top
        // byte: 5250 there becomes 5000, the number of the entry.
        const RowTableClass::Cell entry = value - (value & 0xFFFFFF) % 1000;
        const LibraryColorEntry* const color =
            fixtureLibrary == nullptr ? nullptr : fixtureLibrary->FindColorEntry(entry);
        return color == nullptr ? std::nullopt : std::optional(color->ToRgb());
    }
    // Only the row of the first component answers for a mixed colour. The other two give nothing,
    // and if one of them is missing there is no colour at all.
    if (attribute.attributeId() != firstColorId) return {};
    std::array<int, 3> components{};
    for (std::size_t i = 0; i < components.size(); ++i) {
        const auto id = firstColorId + static_cast<std::uint32_t>(i);
        const int row = item->values.FindInRanges(Handle::Attribute(id, attribute.fixtureNumber()).value());
        if (row < 0) return {};
        components[i] = static_cast<int>(item->values.GetPayload(row)[0]);
        if (components[i] < 0 || components[i] > (colorModelMask | 0xFFFFF)) return {};  // not a colour component
    }
    return ToRgb({components[0], components[1], components[2]});
}

QString LookClass::Read(ShowFileStream& stream, int version, ShowObjectList* list) {
    if (version < 0 || version > recordVersion) return "Old file information found for cue";
    const QString error = Transfer(stream, version);
    if (list != nullptr && !IsSystemLookPage(parentHandle)) {
        const QString description = "Memory " + FormatThousandths(number) + (label.isEmpty() ? "" : " - " + label);
        list->push_back({handle, parentHandle, number, ShowObjectInfoClass::Kind::Item, description, label});
    }
    return error;
}

QString LookClass::Write(ShowFileStream& stream) { return Transfer(stream, recordVersion); }

// The order of the fields is the file format, for both directions. Writing always uses the current
// version, so the branch for other versions only ever reads, and leaves the up and down times as
// they were.
QString LookClass::Transfer(ShowFileStream& stream, int version) {
    TransferBody(stream, version);
    bool isNewAssertive = false;
    stream(type, bumpLevel);
    for (std::int32_t& mode : groupModes) stream(mode);
    stream(priority, isNewAssertive, inputAddress, bumpMode, groupName);
    stream(bumpOnDelay, bumpOnTime, bumpOffWait, bumpOffTime, buttonMacros);
    if (version == recordVersion) {
        stream(upTime, downTime, Zeros{64});
    } else {
        stream(Zeros{5});
    }
    if (stream.IsReading()) {
        constexpr std::uint32_t lastProtocol = 9;
        // Up to version 3, an assertive look without the flag is really an additive one. SetType
        // also replaces the priority just read.
        if (version <= 3 && type == LookType::Assertive && !isNewAssertive) SetType(LookType::Additive);
        // The top byte is the protocol: 0x0A000001 gives 10, above 9, and the input is dropped,
        // while 0x09000001 stays.
        if (inputAddress >> 24 > lastProtocol) inputAddress = 0;
        // Zero stands for no priority and becomes the default of 70.
        if (priority == 0) priority = LookData().priority;
        if (lookPool != nullptr) lookPool->MarkInputsChanged();
    }
    return stream.ErrorFor("Look " + FormatRecordNumber(number));
}

void MapLooksClass::Remove(Handle handle) {
    LookClass* const look = Find(handle);
    if (look == nullptr) return;
    SaveForUndo(*look);
    // Stage and effects are cleared while the look is still in the pool, since the last call takes
    // it out; undo has saved it before either changes.
    look->LeaveStage();
    cueEffects->SetEffects(*look, {});
    MapWithFixturesClass::Remove(handle);
}

MapLooksClass::Count MapLooksClass::CountLooksWithAttribute(Handle attribute) {
    constexpr std::uint8_t everything = 0xFF;
    Count count;
    ForEach([&](const LookClass& look) {
        const LookPageClass* const page = look.GetPage();
        if (page == nullptr || look.values.FindInRanges(attribute.value()) < 0) return;
        // Bits outside the families are masked off, so a page is a group page only if intensity is
        // its sole family. A filter with all bits set is tested first below and counts as general.
        const bool isGroup = (page->filter & allFamilies) == intensityFamily;
        ++(page->filter == everything ? count.general : isGroup ? count.group : count.other);
    });
    return count;
}
