#pragma once

#include <QRgb>

#include "core/ColorModel.h"
#include "playback/RunItemWithAttributesClass.h"
#include "records/StoredMacroClass.h"
#include "values/LookLayer.h"

class LookPageClass;

/// What the button of a look does.
enum class BumpMode : std::int32_t {
    BumpMomentary,
    Disabled,
    BumpToggle,
    BumpRadio,
    ActionMomentary,
    ActionToggle,
    ActionRadio,
    TimedMomentary,
};

/// What a look holds beyond other items; the defaults are those of a new look. Times are in ms, and for the whole way
/// from nothing to full.
struct LookData {
    LookType type = LookType::None;
    std::int32_t bumpLevel = 100000;
    /// How each group of attributes crosses over while the level moves: 0 with it, 1 at its start, 2 at its end.
    std::array<std::int32_t, 6> groupModes{};
    std::int32_t priority = 70;
    std::uint32_t inputAddress = 0;  ///< a DMX input that drives the level: protocol << 24 | channel; 0 none
    BumpMode bumpMode = BumpMode::BumpMomentary;
    QString groupName;  ///< looks of one name switch each other off in the radio modes
    std::int32_t bumpOnDelay = 0;
    std::int32_t bumpOnTime = 0;
    std::int32_t bumpOffWait = 0;
    std::int32_t bumpOffTime = 0;
    std::vector<MacroEntryClass> buttonMacros;
    std::int32_t upTime = 0;
    std::int32_t downTime = 0;
    QRgb swatch = 0;  ///< stands for the look on its button; black: its values do. Not kept in files.
};

/// A look: recorded values that play by their level, an entry of a look page. Operators know looks as memories and
/// palettes.
class LookClass : public RunItemWithAttributesClass, public LookData {
  public:
    LookClass() : RunItemWithAttributesClass("!LOK", 5) {}
    void OnAllocate() override;
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    RunItemListClass* GetList() const override;
    LookPageClass* GetPage() const;

    LookType GetType() const { return type; }
    /// Another type also brings the priority that the show gives to it.
    void SetType(LookType type);
    bool IsLevelDriven() const {
        return type == LookType::Assertive || type == LookType::Exclusive || type == LookType::Additive;
    }
    bool IsInhibitive() const { return type == LookType::Inhibitive; }
    /// The red, green and blue that stand for the look, as levels; -1 for what it doesn't say.
    ColorTriple GetColour() const;
    /// Takes the colour that the values show first as the look's own; white says nothing.
    void UpdateSwatchFromValues();

  private:
    QString Transfer(ShowFileStream& stream, int version);
    ColorTriple GetRecordedColour() const;
    std::optional<QRgb> ColourOf(Handle attribute, RowTableClass::Cell value) const;
};

/// The looks of the open show.
class MapLooksClass : public MapWithFixturesClass<LookClass> {
  public:
    explicit MapLooksClass(int sizeHint = 50, Handle firstHandle = Handle(0x7E000001))
        : MapWithFixturesClass(sizeHint, firstHandle) {}

    struct Count {
        int general = 0;  ///< on pages for everything
        int group = 0;    ///< on pages for intensities
        int other = 0;
        friend bool operator==(const Count&, const Count&) = default;
    };
    /// How many looks hold the attribute, by the kind of their page.
    Count CountLooksWithAttribute(Handle attribute);
};
inline std::unique_ptr<MapLooksClass> lookPool;
