#include "playback/looks/LookSearch.h"

#include <algorithm>
#include <cmath>

#include "library/LibraryFileClass.h"
#include "values/ColorMixing.h"
#include "values/FixtureClass.h"

namespace {
/// A look and how far it is from what is sought. Equally close looks are sorted by the first letters of their names,
/// then by their place on the page.
struct Candidate {
    std::int64_t distance = 0;
    QString name;
    Handle look;
};
using Candidates = std::vector<Candidate>;

template <class Rate>
Candidates Collect(const LookPageClass& page, const Rate& rate) {
    Candidates found;
    for (int position = 0; position < page.GetItemCount(); ++position) {
        const LookClass& look = *page.GetItem(position);
        if (const std::optional<std::int64_t> distance = rate(look)) {
            found.push_back({*distance, look.label.left(3), look.handle});
        }
    }
    return found;
}

// --- By texts ---

/// Lower is better. A text matches better the more of the name it makes up, the nearer it is to the start, and when it
/// ends with a word.
std::optional<std::int64_t> RateText(const QString& whole, const QString& part, int wordBonus) {
    const qsizetype at = whole.indexOf(part, 0, Qt::CaseInsensitive);
    if (at < 0 || whole.isEmpty()) return {};
    const qsizetype end = at + part.size();
    const bool isWord = end == whole.size() || whole[end].isSpace();
    return -(part.size() * 100 / whole.size() + (whole.size() - at) * 100 / whole.size() + (isWord ? wordBonus : 0));
}

Candidates FindNames(const LookPageClass& page, const QString& text) {
    constexpr int wordBonus = 40;
    return Collect(page, [&](const LookClass& look) {
        std::optional<std::int64_t> distance = RateText(look.label, text, wordBonus);
        // Gels go by the number that their maker gave them.
        if (distance && page.alwaysListed) distance = look.label.mid(1).section(' ', 0, 0).toInt();
        return distance;
    });
}

Candidates FindNumbers(const LookPageClass& page, const QString& text) {
    constexpr int wordBonus = 50;
    return Collect(page, [&](const LookClass& look) -> std::optional<std::int64_t> {
        if (text.isEmpty()) return look.position;
        return RateText(QString::number(look.number / 1000), text, wordBonus);
    });
}

// --- By what the fixtures do ---

std::vector<const FixtureClass*> SelectedFixtures(Handle buffer) {
    std::vector<const FixtureClass*> selected;
    std::ranges::copy_if(fixturePool->fixtures(), std::back_inserter(selected), [=](const FixtureClass* fixture) {
        return fixture->TestSelectFlags(buffer, ValueFlag::Selected);
    });
    return selected;
}

std::optional<QRgb> FindSelectedColour(Handle buffer) {
    for (const FixtureClass* fixture : SelectedFixtures(buffer)) {
        const ColorAttributes colors = GetColorAttributes(*fixture);
        if (colors) return ToRgb({colors.a->finalValue, colors.b->finalValue, colors.c->finalValue});
    }
    return {};
}

Candidates FindColours(const LookPageClass& page, Handle buffer) {
    const std::optional<QRgb> wanted = FindSelectedColour(buffer);
    if (!wanted) return {};
    return Collect(page, [&](const LookClass& look) -> std::optional<std::int64_t> {
        if ((look.swatch & RGB_MASK) == 0) return {};
        const auto square = [](int a, int b) { return (a - b) * (a - b); };
        const int sum = square(qRed(look.swatch), qRed(*wanted)) + square(qGreen(look.swatch), qGreen(*wanted)) +
                        square(qBlue(look.swatch), qBlue(*wanted));
        return static_cast<std::int64_t>(std::sqrt(sum) * 10);
    });
}

/// The attributes that are compared. Their differences are divided by this number, so a large one makes them count
/// little.
constexpr struct {
    std::initializer_list<std::uint32_t> ids;
    int divisor;
} weights[] = {
    {{panId, tiltId, panTiltModeId}, 1},
    {{3, 6, 7, 47}, 1000},  // the ways in which gobos are shown, and how they stand
    {{5, 8, 37, 38}, 100},  // how they turn
    {{zoomId, 15, 16, 26, 27, 29, 48}, 1},
};

/// How different two gobos of a wheel look: 0 for the same, up to 100.
int GoboDistance(const AttributeClass& wheel, std::int32_t present, std::int32_t wanted) {
    const std::int32_t slot = MapWheelValue(wheel, wanted) / 1000;
    if (present / 1000 == slot) return 0;
    const LibraryTypeAttribute* const definition = wheel.GetLibraryDefinition();
    const auto entryAt = [&](std::int32_t at) -> const LibraryGoboEntry* {
        if (definition == nullptr || fixtureLibrary == nullptr) return nullptr;
        if (at < 1 || at > std::ssize(definition->modeIds)) return nullptr;
        return fixtureLibrary->FindGoboEntry(static_cast<std::uint32_t>(definition->modeIds[std::size_t(at - 1)]));
    };
    const LibraryGoboEntry* const a = entryAt(present / 1000);
    const LibraryGoboEntry* const b = entryAt(slot);
    return a == nullptr || b == nullptr ? 100 : 100 - LibraryGoboSimilarity(*a, *b);
}

std::int64_t DistanceOf(const AttributeClass& attribute, const LookClass& look, Handle buffer) {
    constexpr std::int64_t anotherGobo = 0x10000;  ///< counts more than all the rest
    const std::uint32_t id = attribute.GetAttributeId();
    const std::int64_t present = attribute.GetBaseValue(buffer);
    const int row = look.values.FindInRanges(attribute.handle.value());
    const bool isDefault = present == attribute.defaultValue;
    const auto recorded = row < 0 ? 0 : static_cast<std::int32_t>(look.values.GetPayload(row)[0]);
    if (row < 0 && isDefault) return 0;
    if (id == goboWheelId) {
        return anotherGobo * (row < 0 ? 100 : GoboDistance(attribute, static_cast<std::int32_t>(present), recorded));
    }
    const auto weight =
        std::ranges::find_if(weights, [id](const auto& w) { return std::ranges::find(w.ids, id) != w.ids.end(); });
    return weight == std::end(weights) ? 0 : std::abs(present - recorded) / weight->divisor;
}

Candidates FindMatches(const LookPageClass& page, AttributeFamily family, Handle buffer) {
    std::vector<const FixtureClass*> fixtures = SelectedFixtures(buffer);
    if (family == positionFamily) {
        std::erase_if(fixtures, [](const FixtureClass* fixture) {
            return fixture->GetAttribute(panId) == nullptr || fixture->GetAttribute(tiltId) == nullptr;
        });
        // Lights in different places need different values to point at one spot, so only the first is compared.
        if (fixtures.size() > 1) fixtures.resize(1);
    }
    if (fixtures.empty()) return {};
    return Collect(page, [&](const LookClass& look) -> std::optional<std::int64_t> {
        if (look.values.IsEmpty()) return std::numeric_limits<std::int64_t>::max();
        std::int64_t distance = 0;
        for (const FixtureClass* fixture : fixtures) {
            for (const AttributeClass* attribute : fixture->attributes) {
                const bool isPath = attribute->GetAttributeId() == panTiltModeId;
                if (attribute->family == family || (isPath && family == positionFamily)) {
                    distance += DistanceOf(*attribute, look, buffer);
                }
            }
        }
        return distance / std::ssize(fixtures);
    });
}
}  // namespace

std::vector<Handle> SortLooks(LookPageClass& page, const QString& text, AttributeFamily family, Handle buffer) {
    if (family == colorFamily) page.UpdateSwatches();
    Candidates found;
    if (text == "#") {
        found = family == colorFamily ? FindColours(page, buffer) : FindMatches(page, family, buffer);
    } else if (!text.isEmpty() && !text.startsWith('-')) {
        found = FindNames(page, text);
    }
    if (found.empty()) {
        const bool isAll = text.isEmpty() || text == "-" || text == "#";
        found = FindNumbers(page, isAll ? "" : text.startsWith('0') ? text.sliced(1) : text);
    }
    std::ranges::stable_sort(found, {}, [](const Candidate& c) { return std::pair(c.distance, c.name); });
    std::vector<Handle> looks;
    std::ranges::transform(found, std::back_inserter(looks), &Candidate::look);
    return looks;
}
