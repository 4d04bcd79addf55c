/*
 * Makes one object for each built-in effect and finds it again by its id. The general types are
 * created directly; the ready-made ones come from a table of rows, and each row carries the
 * function that wraps its general type in a SimpleEffect. The wrapper swaps the pages for a single
 * one and sets defaults, while the computing stays with the general type. FindEffectType builds
 * the whole list on its first call and searches it after that.
 */
#include "effects/types/EffectTypeLibrary.h"

#include <algorithm>

#include "effects/types/BuiltInTypes.h"
#include "effects/types/CommonParameters.h"

using namespace Fx;

namespace {
/// A ready-made effect: one of the types with a name, one page of encoders and values of its own.
struct SimpleEffectRow {
    EffectType id;
    std::unique_ptr<EffectsDLLBaseClass> (*create)(const SimpleEffectRow&);
    const char* name;  ///< null: that of its attribute
    const char* pageName;
    std::array<Id, 4> encoders;
    std::vector<EffectSetting> defaults;
    bool hasDutyCycle = true;
};

template <class Base>
class SimpleEffect : public Base {
  public:
    explicit SimpleEffect(const SimpleEffectRow& row) : name_(row.name) {
        this->simpleDefaults = row.defaults;
        // By now the base constructor has set up the general type, so this assignment drops its
        // pages, while its parameters stay.
        this->pages = {{row.pageName, {}}};
        for (int encoder = 1; const Id parameter : row.encoders) {
            if (parameter != None) this->pages.front().assignments.push_back({encoder, parameter});
            // The number goes up for None as well: Twinkle's {None, UpFade, DownFade, None} puts
            // UpFade on encoder 2 and DownFade on encoder 3.
            ++encoder;
        }
        if (row.hasDutyCycle) this->AddParameters({DutyCycleParameter()});
    }
    QString GetTypeName(const RunningEffectsDataClass&, const QString& attributeName) const override {
        return name_ == nullptr ? attributeName : name_;
    }

  private:
    // Just the pointer is kept, and the table it came from is gone once the library is built, so
    // names must be string literals or last as long.
    const char* name_;
};

// An instance of this has the signature of the row's create field, which lets plain table data
// choose the base class.
template <class Base>
std::unique_ptr<EffectsDLLBaseClass> Simple(const SimpleEffectRow& row) {
    return std::make_unique<SimpleEffect<Base>>(row);
}

// clang-format off
std::vector<SimpleEffectRow> SimpleEffectRows() {
    using Type = EffectType;
    constexpr auto wave = Simple<EffectsClass_WaveFunction>;
    constexpr auto colour = Simple<EffectsClass_ColorEffects>;
    constexpr auto position = Simple<EffectsClass_Position>;
    constexpr std::array fanned{Rate, Scale, Fan, Repeat};
    constexpr std::array spanned{Rate, Scale, Span, Repeat};
    const std::vector<EffectSetting> sine = {{WaveFunction, Sine}, {Apply, HardValue}, {Offset, Fan}};
    // Flash On and Flash Off share these settings and differ in two numbers: fades of 150 ms with
    // a duty cycle of 90000, against no fade with 10000.
    const auto flash = [](std::int32_t fadeMs, std::int32_t dutyCycle) -> std::vector<EffectSetting> {
        return {{WaveFunction, Square}, {Cycle, Rate}, {Rate, 100000}, {Idle, IdleNone}, {Size, Scale},
                {Apply, HardValue}, {Offset, OffsetRandomEachCycle}, {OffsetMin, 0}, {OffsetMax, 360000},
                {Pattern, Repeat}, {Repeat, 1000}, {UpFade, fadeMs}, {DownFade, fadeMs}, {DutyCycle, dutyCycle}};
    };
    const auto kick = [](Id shape) -> std::vector<EffectSetting> {
        return {{Shape, shape}, {Cycle, Rate}, {Rate, 100000}, {Size, Scale}, {Scale, 70000}, {Span, 60000}};
    };
    // Edge, Iris and Zoom have the same values throughout and differ in id alone; with a null
    // name, GetTypeName shows them under the attribute's name.
    return {
        {Type::Wave, wave, "Wave", "Wave Simple", fanned, sine},
        {Type::Twinkle, wave, "Twinkle", "Twinkle Simple", {None, UpFade, DownFade, None},
         {{WaveFunction, Square}, {Size, SizeRandomEachCycle}, {Apply, HardValue}, {Offset, OffsetRandomEachCycle},
          {OffsetMin, 0}, {OffsetMax, 360000}, {Low, 10000}, {High, 90000}, {UpFade, 200}, {DownFade, 200},
          {DutyCycle, 30000}, {Pattern, Repeat}}},
        {Type::Strobe, wave, "Strobe", "Strobe Simple", {Rate, Scale, None, Repeat},
         {{WaveFunction, Square}, {Apply, HardValue}, {Offset, OffsetRandomEachCycle}, {OffsetMin, 0},
          {OffsetMax, 360000}, {DutyCycle, 75000}}},
        {Type::Marquee, Simple<EffectsClass_LinearFunction>, "Marquee", "Marquee Simple",
         {Rate, Scale, LinearBlockSize, Repeat},
         {{LinearFunction, BlockWrap}, {LinearBlockSize, 1000}, {Cycle, Rate}, {Rate, 100000}, {Idle, IdleNone},
          {Size, Scale}, {Apply, HardValue}, {Offset, Span}, {Span, 0}, {Pattern, RepeatTimes}, {Repeat, 1000},
          {Release, ReleaseTime}, {ReleaseTime, 1000}}},
        {Type::FlashOn, wave, "Flash On", "Rainbow Simple", {Rate, Scale, OffsetMax, Repeat}, flash(150, 90000)},
        {Type::FlashOff, wave, "Flash Off", "Rainbow Simple", fanned, flash(0, 10000)},
        {Type::Rainbow, colour, "Rainbow", "Rainbow Simple", spanned,
         {{ColorFunction, Rainbow}, {Cycle, Rate}, {Rate, 100000}, {Size, Scale}, {Apply, AddValue}, {Offset, Span},
          {Span, 0}},
         false},
        {Type::ColorStep, colour, "Color Step", "Rainbow Simple", spanned,
         {{ColorFunction, ColorStep}, {Cycle, Rate}, {Rate, 100000}, {Size, Scale}, {Scale, 65000}, {Offset, Span},
          {Span, 0}, {Apply, AddValue}, {Pattern, RepeatTimes}, {Repeat, 1000}}},
        {Type::Edge, wave, nullptr, "Attribute Sine Simple", fanned, sine},
        {Type::Iris, wave, nullptr, "Attribute Sine Simple", fanned, sine},
        {Type::Zoom, wave, nullptr, "Attribute Sine Simple", fanned, sine},
        {Type::Circle, position, "Circle", "Rainbow Simple", fanned,
         {{Shape, Circle}, {Cycle, Rate}, {Rate, 100000}, {Size, Scale}, {Scale, 50000}, {Offset, Fan}, {Fan, 360000}}},
        {Type::CanCan, position, "Can Can", "CanCan Simple", spanned, kick(CanCan)},
        {Type::PanCan, position, "Pan Can", "CanCan Simple", spanned, kick(PanCan)},
        {Type::Ballyhoo, position, "Ballyhoo", "Rainbow Simple", fanned,
         {{Shape, Ballyhoo}, {Cycle, Rate}, {Rate, 100000}}},
    };
}
// clang-format on
}  // namespace

EffectTypeLibrary createBuiltinEffectTypes() {
    EffectTypeLibrary library;
    // The id must be set here, because the library holds its types as const and they can't be
    // changed through it afterwards.
    const auto add = [&](EffectType id, std::unique_ptr<EffectsDLLBaseClass> type) {
        type->typeId = id;
        library.push_back(std::move(type));
    };
    add(EffectType::Chase, std::make_unique<EffectsClass_Chase>());
    add(EffectType::BumpChase, std::make_unique<EffectsClass_BumpChase>());
    add(EffectType::Position, std::make_unique<EffectsClass_Position>());
    add(EffectType::Bling, std::make_unique<EffectsClass_ML_Bling>());
    add(EffectType::ColorEffects, std::make_unique<EffectsClass_ColorEffects>());
    add(EffectType::LinearFunction, std::make_unique<EffectsClass_LinearFunction>());
    add(EffectType::WaveFunction, std::make_unique<EffectsClass_WaveFunction>());
    for (const SimpleEffectRow& row : SimpleEffectRows()) add(row.id, row.create(row));
    return library;
}

const EffectsDLLBaseClass* FindEffectType(EffectType id) {
    // A static local is initialised once, even when several threads ask at the same time. The
    // pointers handed out stay good because nothing adds to the list or removes from it later.
    static const EffectTypeLibrary library = createBuiltinEffectTypes();
    // The search starts at the front, so of two entries with the same id the earlier one would be
    // found, and the general types come before the rows.
    const auto found = std::ranges::find(library, id, [](const auto& type) { return type->typeId; });
    return found == library.end() ? nullptr : found->get();
}
