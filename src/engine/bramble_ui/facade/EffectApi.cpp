/*
 * Lists, starts, stops and adjusts running effects for the user interface, one attribute family at
 * a time. The effect chosen in each family is kept as a handle in facadeState.show.chosenEffects:
 * startEffect and selectRunningEffect write it, and the encoder calls act on it. Handles cross
 * this interface as plain integers and are cast back on the way in. Stopping or adjusting an
 * effect also notes whether that was done blind.
 */
#include "bramble_ui/facade/EffectApi.h"

#include <algorithm>

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "effects/EffectOperations.h"
#include "library/AttributeFamily.h"
#include "programming/SessionClass.h"

namespace {
constexpr std::uint32_t edgeId = 22, irisId = 27;

struct ReadyEffect {
    int tool;
    int family;
    EffectType type;
    std::uint32_t attribute;
};

// Each tool except none has one row. The family must match the one that startEffect is called
// with, and the attribute is what the effect is started on.
constexpr ReadyEffect readyEffects[] = {
    {EffectTool::marquee, Family::intensity, EffectType::Marquee, intensityId},
    {EffectTool::wave, Family::intensity, EffectType::Wave, intensityId},
    {EffectTool::strobe, Family::intensity, EffectType::Strobe, intensityId},
    {EffectTool::flashOn, Family::intensity, EffectType::FlashOn, intensityId},
    {EffectTool::flashOff, Family::intensity, EffectType::FlashOff, intensityId},
    {EffectTool::twinkle, Family::intensity, EffectType::Twinkle, intensityId},
    {EffectTool::rainbow, Family::color, EffectType::Rainbow, firstColorId},
    {EffectTool::step, Family::color, EffectType::ColorStep, firstColorId},
    {EffectTool::ballyhoo, Family::position, EffectType::Ballyhoo, panId},
    {EffectTool::canCan, Family::position, EffectType::CanCan, tiltId},
    {EffectTool::panCan, Family::position, EffectType::PanCan, panId},
    {EffectTool::circle, Family::position, EffectType::Circle, panId},
    {EffectTool::iris, Family::shape, EffectType::Iris, irisId},
    {EffectTool::zoom, Family::shape, EffectType::Zoom, zoomId},
    {EffectTool::edge, Family::shape, EffectType::Edge, edgeId},
};

Handle chosenEffect(int family) { return facadeState.show.chosenEffects.value(family); }

/// The ready-made effects and what their encoders turn, for the translators: the effects' types know no language.
[[maybe_unused]] constexpr const char* effectWords[] = {
    QT_TRANSLATE_NOOP("Library", "Ballyhoo"),  QT_TRANSLATE_NOOP("Library", "Can Can"),
    QT_TRANSLATE_NOOP("Library", "Circle"),    QT_TRANSLATE_NOOP("Library", "Color Step"),
    QT_TRANSLATE_NOOP("Library", "Flash Off"), QT_TRANSLATE_NOOP("Library", "Flash On"),
    QT_TRANSLATE_NOOP("Library", "Marquee"),   QT_TRANSLATE_NOOP("Library", "Pan Can"),
    QT_TRANSLATE_NOOP("Library", "Rainbow"),   QT_TRANSLATE_NOOP("Library", "Twinkle"),
    QT_TRANSLATE_NOOP("Library", "Wave"),      QT_TRANSLATE_NOOP("Library", "Rate"),
    QT_TRANSLATE_NOOP("Library", "Size"),      QT_TRANSLATE_NOOP("Library", "Offset"),
    QT_TRANSLATE_NOOP("Library", "Repeat"),    QT_TRANSLATE_NOOP("Library", "Block Size"),
    QT_TRANSLATE_NOOP("Library", "Up-Fade"),   QT_TRANSLATE_NOOP("Library", "Down"),
};

// Only ever sets the flag: an edit outside blind mode leaves an earlier mark in place.
void noteBlindEdit(const EngineAccess& engine) { engine.session().state.isBlindEdited |= ProgrammerApi::isBlindMode(); }
}  // namespace

void EffectApi::runningEffects(int family, QStringList& descriptions, QList<int>& effects) {
    // Both lists are filled in step, so a description and its effect share an index.
    descriptions.clear();
    effects.clear();
    const EngineAccess engine;
    for (RunningEffectInfo& effect : ListRunningEffects(familyMask(family), !IsOnStage(engine.buffer()))) {
        // Translated before Describe is called, so that the line can carry the translated name.
        effect.typeName = translated(effect.typeName);
        descriptions.append(effect.Describe());
        effects.append(static_cast<int>(effect.handle.value()));
    }
}

void EffectApi::startEffect(int family, int tool) {
    // An unknown tool, none included, finds no row and starts nothing.
    const auto* const ready = std::ranges::find(readyEffects, tool, &ReadyEffect::tool);
    const EngineAccess engine;
    if (!engine || ready == std::end(readyEffects) || ready->family != family) return;
    const Handle effect = StartEffectOnSelection(engine.session().state, ready->type, ready->attribute);
    // When nothing was started, the family keeps the effect chosen before.
    if (!effect) return;
    facadeState.show.chosenEffects[family] = effect;
    ProgrammerApi::notifyProgrammerChanged();
}

void EffectApi::stopEffect(int effect) {
    const EngineAccess engine;
    StopEffect(Handle(static_cast<std::uint32_t>(effect)));
    noteBlindEdit(engine);
}

void EffectApi::selectRunningEffect(int family, int effect) {
    // Stored without a check that the effect runs; one that has ended shows up as a lack of
    // encoder pages later.
    facadeState.show.chosenEffects[family] = Handle(static_cast<std::uint32_t>(effect));
}

int EffectApi::runningEffectHandle(int family) { return static_cast<int>(chosenEffect(family).value()); }

std::optional<EffectEncoders> EffectApi::runningEffectEncoders(int family) {
    const EngineAccess engine;
    const std::vector<EffectEncoderPageInfo> pages = GetEffectEncoderPages(chosenEffect(family));
    // Also keeps front() below from being called on an empty list.
    if (pages.empty()) return {};
    EffectEncoders encoders;
    // Only the first page is shown, and it must not hold more encoders than the array has places.
    // Places it doesn't fill keep an empty name.
    std::ranges::transform(pages.front().encoders, encoders.begin(), [](const auto& encoder) {
        return EffectEncoderText{translated(encoder.name), encoder.valueText};
    });
    return encoders;
}

void EffectApi::adjustRunningEffectParameter(int family, int encoder, int ticks) {
    const EngineAccess engine;
    // Page 0 is the one that runningEffectEncoders reads, so the encoder index means the same in
    // both.
    AdjustEffectParameter(chosenEffect(family), 0, encoder, ticks, engine.session().state.IsShifted());
    // Without a chosen effect there was nothing to adjust, so no blind edit is noted.
    if (chosenEffect(family)) noteBlindEdit(engine);
}
