/*
 * Looks up, limits and names the parameters of an effect type and writes its presets out as text.
 * AddParameters keeps the descriptors sorted by id, and FindDescriptor's binary search relies on
 * that order. NameOfOption builds on FindDescriptor and FindOption.
 */
#include "effects/EffectsDLLBaseClass.h"

#include <algorithm>

#include "effects/types/CommonParameters.h"

int EffectParameterDescriptor::FindOption(std::int32_t value) const {
    const auto found = std::ranges::find(options, value, &EffectParameterOption::value);
    return found == options.end() ? 0 : static_cast<int>(found - options.begin());
}

std::int32_t EffectParameterDescriptor::Limit(std::int64_t value) const {
    // Clamping comes before narrowing, so a number beyond 32 bits ends at a bound instead of
    // wrapping: in a range of 0 to 100000, 5000000000 gives 100000.
    if (kind == Kind::Numeric) value = std::clamp<std::int64_t>(value, range.minValue, range.maxValue);
    return static_cast<std::int32_t>(value);
}

const EffectParameterDescriptor* EffectsDLLBaseClass::FindDescriptor(Fx::Id id) const {
    const auto found = std::ranges::lower_bound(descriptors, id, {}, &EffectParameterDescriptor::id);
    return found == descriptors.end() || found->id != id ? nullptr : &*found;
}

std::optional<EffectPresetText> EffectsDLLBaseClass::GetPreset(int index, std::uint32_t groups) const {
    const auto field = [](std::int64_t number) { return QString::number(number) + EffectPresetText::endOfNumber; };
    for (const EffectPreset& preset : presets) {
        const bool isOffered = preset.group == EffectPreset::Always || (preset.group & groups) != 0;
        // The index is counted down only for presets that are offered, as the left side of the
        // condition skips the others first.
        if (!isOffered || index-- != 0) continue;
        QString text = field(static_cast<std::uint32_t>(typeId));
        for (const auto& [id, value] : preset.settings) text += field(id) + field(value);
        return EffectPresetText{preset.name, text};
    }
    return {};
}

void EffectsDLLBaseClass::AddParameters(std::vector<EffectParameterDescriptor> added) {
    for (EffectParameterDescriptor& descriptor : added) {
        // Also drops an earlier entry of the same list, so ids stay unique and the last one wins.
        std::erase_if(descriptors, [&](const auto& earlier) { return earlier.id == descriptor.id; });
        descriptors.push_back(std::move(descriptor));
    }
    std::ranges::sort(descriptors, {}, &EffectParameterDescriptor::id);
}

void EffectsDLLBaseClass::addCommonEffectParameters(const QString& prefix, bool isAttributeBased) {
    AddParameters(CommonParameters(isAttributeBased));
    // Appends, so a page list assigned afterwards would discard these pages.
    std::ranges::move(CommonPages(prefix, isAttributeBased), std::back_inserter(pages));
}

QString EffectsDLLBaseClass::NameOfOption(const Data& data, Fx::Id id, const QString& suffix) const {
    const auto value = data.parameters.Find(id);
    if (!value) return {};
    const EffectParameterDescriptor& descriptor = *FindDescriptor(id);
    // FindOption gives 0 for an unknown value too, hence the comparison below. The id must belong
    // to a parameter with options.
    const EffectParameterOption& option = descriptor.options[static_cast<std::size_t>(descriptor.FindOption(*value))];
    return option.value == *value ? option.name + suffix : QString("<tbd>");
}
