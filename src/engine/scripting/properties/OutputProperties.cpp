/*
 * Lets scripts read the outputs of the current patch. An output goes by its number, counted from
 * 1, instead of a handle; Selection passes that number on unshifted, and the getter fetches the
 * entry at one less. It then pairs number and entry in an Output, from which the functions in the
 * table format the single properties.
 */
#include "library/ProfileClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "scripting/properties/ItemProperties.h"
#include "scripting/properties/ObjectProperties.h"
#include "values/FixtureClass.h"

namespace {
/// An output of the current patch with its number.
struct Output {
    int number;
    // Borrowed from outputDevices, as an Output is built for a single read.
    const OutputEntry& entry;
};

// The division drops the fraction, so 45900 gives "45".
QString Percent(std::int32_t level) { return QString::number(level / 1000); }

QString FormatFixture(const Output& output) {
    const FixtureChannel& source = output.entry.source;
    const FixtureClass* const fixture = fixturePool->GetFixture(static_cast<std::uint32_t>(source.fixture));
    if (fixture == nullptr) return {};
    const LibraryFixtureClass* const type = fixture->GetType();
    // A fixture without a library type counts as a plain dimmer, whose one channel is the first of
    // part 1.
    if (type == nullptr) return source.part == 1 && source.channel == 1 ? "Dimmer" : "";
    const LibraryChannel* const channel = type->FindChannel(source.part, source.channel);
    // A channel that the type doesn't know leaves the model's name alone.
    return type->model + (channel == nullptr ? QString() : " - " + channel->name);
}

QString FormatParked(const Output& output) {
    constexpr const char* groups[] = {"-:", "A:", "B:", "C:"};
    // The masked bits serve as the index without a shift, so parkGroup has to cover the lowest
    // bits of the flags. Group 2 at a level of 50000 reads "B:50".
    const std::uint32_t group = output.entry.flags & OutputEntry::parkGroup;
    return (group < std::size(groups) ? groups[group] : "") + Percent(output.entry.parkLevel);
}

QString FormatInput(const Output& output) {
    constexpr const char* protocols[] = {
        "", "", "Quillnet:", "ShowNet:", "", "ESTA E1.31:", "KiNet:", "DMX 2/3:", "DMX 4/5:"};
    // The top byte indexes the table and the rest is the channel: 5 << 24 | 7 reads "ESTA
    // E1.31:7". An address of 0 gives an empty text instead of a number.
    const std::uint32_t address = output.entry.inputAddress;
    if (address == 0) return {};
    const std::uint32_t protocol = address >> 24;
    return (protocol < std::size(protocols) ? protocols[protocol] : "") + QString::number(address & 0xFFFFFF);
}

// GetOutputValue takes an index from 0, while CollectPatchedFixtures takes the number as it is,
// once for each end of its span. If several fixtures are patched to the output, the first stands
// for them.
constexpr Property<Output> outputProperties[] = {
    {"value", [](const Output& o) { return QString::number(outputDevices->GetOutputValue(o.number - 1)); }},
    {"patch",
     [](const Output& o) {
         const std::vector<int> fixtures = outputDevices->CollectPatchedFixtures(o.number, o.number, true);
         return fixtures.empty() ? QString() : QString::number(fixtures.front());
     }},
    {"fixture", FormatFixture},
    {"hilight", [](const Output&) { return QString("H"); }},
    {"captured",
     [](const Output& o) {
         // The level is shown just while the flag is set; a dash tells a free output from one
         // captured at 0.
         return (o.entry.flags & o.entry.isCaptured) == 0 ? QString("-") : Percent(o.entry.captureLevel);
     }},
    {"parked", FormatParked},
    {"proportional", [](const Output& o) { return Percent(o.entry.proportion); }},
    {"min", [](const Output& o) { return Percent(o.entry.minimumLevel); }},
    {"max", [](const Output& o) { return Percent(o.entry.maximumLevel); }},
    {"profile",
     [](const Output& o) {
         // Files hold the linear one for none.
         const ProfileClass* const profile =
             o.entry.profile == linearProfile ? nullptr : PtrMapClass::Find(profilePool, o.entry.profile);
         return profile == nullptr ? QString() : profile->name;
     }},
    {"input", FormatInput},
};

std::vector<std::uint32_t> FindAll(Handle) {
    std::vector<std::uint32_t> outputs;
    for (int output = 1; output <= outputDevices->GetOutputCount(); ++output) {
        outputs.push_back(static_cast<std::uint32_t>(output));
    }
    return outputs;
}
}  // namespace

constinit const ObjectKind outputKind = {
    "output",
    nullptr,
    FindAll,
    nullptr,
    // There is no output 0; it has its empty fields.
    [](Handle, std::uint32_t value, bool) { return value == 0 ? ~0u : value; },
    nullptr,
    [](std::uint32_t number, const QString& name) {
        // Item 0 arrives as ~0u, because GetProperty would leave out the tabs between its fields
        // for a plain 0. As an int it is -1, which no output has.
        const int output = static_cast<int>(number);
        const OutputEntry* const entry = outputDevices->GetOutputEntry(output - 1);
        if (entry == nullptr) return QString();
        const Output found{output, *entry};
        return Read(outputProperties, &found, name);
    },
    nullptr,
    true,
};
