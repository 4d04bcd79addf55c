#pragma once

#include <QString>
#include <array>
#include <memory>
#include <vector>

#include "core/EngineClock.h"
#include "core/PtrMapClass.h"
#include "library/AttributeFamily.h"

class FadeClass;
class FixtureClass;
struct AttributeOptionRecord;
struct LibraryTypeAttribute;

/// The priority of a value that isn't there; smaller is higher.
inline constexpr std::int8_t noPriority = 101;

/// One of the values that compete for an attribute.
struct CompetingValue {
    std::int32_t value = 0;
    Handle source;  ///< the fade or look that it comes from
    EngineTime start;
    std::int8_t priority = noPriority;
};

/// What looks and inputs ask of an attribute.
struct LookLayerData {
    /// A look's value, mixed in between two of its levels.
    struct Entry {
        CompetingValue look;
        std::int32_t level = 0;
        std::int32_t firstLevel = 0;
        std::int32_t lastLevel = 0;
        std::array<std::int32_t, 3> components{};  ///< of a colour, or pan, tilt and the way between them
        std::int32_t intensityAtEntry = 0;
        bool isRadioBump = false;
        bool wasBelowFirstLevel = false;
    };
    std::vector<Entry> entries;
    CompetingValue merged;  ///< what the entries come to
    std::int32_t mergedRowValue = 0;

    // The rest is for intensities alone.
    std::vector<CompetingValue> levels;   ///< of looks that add light
    std::vector<CompetingValue> masters;  ///< of looks that hold it down
    std::array<std::int32_t, 4> sceneLevels{};
    std::array<std::int32_t, 4> sceneMasters{};
    std::array<std::int32_t, 2> inputLevels{};
};

/// The last few texts made for an attribute's values; making one takes the library, and the screen asks for the same
/// ones again and again.
class ValueTextCache {
  public:
    struct Key {
        std::int32_t value = 0;
        Handle profile;
        std::array<std::uint8_t, 2> options{};
        friend bool operator==(const Key&, const Key&) = default;
    };
    /// Null when the text is not there.
    const QString* Find(const Key& key);
    /// Takes the place of the text that nobody asked for the longest.
    void Insert(const Key& key, const QString& text);

  private:
    struct Entry {
        Key key;
        QString text;
        std::uint64_t lastUse = 0;  ///< 0 never
    };
    std::array<Entry, 5> entries_;
    std::uint64_t uses_ = 0;
};

/// The state of an attribute. Every pass over the attributes looks at the first lines; what few attributes have is
/// made when it is first needed.
struct AttributeData {
    FixtureClass* fixture = nullptr;           ///< null once the fixture is gone
    AttributeOptionRecord* options = nullptr;  ///< owned by the fixture
    FadeClass* firstFade = nullptr;            ///< every fade of the attribute, ascending by handle
    std::unique_ptr<LookLayerData> looks;

    std::int32_t defaultValue = 0;
    std::int32_t finalValue = 0;  ///< after all masters
    std::int32_t sentValue = 0;   ///< what the outputs get
    std::uint32_t lastFlags = 0;  ///< of the last complete evaluation
    std::uint32_t flags = 0;

    CompetingValue chosen;  ///< the best fade of a cue
    CompetingValue look;
    CompetingValue manual;  ///< the programmer, or a highlight or flash in its place
    std::int32_t secondValue = 0;
    Handle secondFade;
    // The stages of the output, in their order.
    std::int32_t layerValue = 0;
    std::int32_t liveValue = 0;
    std::int32_t mixedValue = 0;
    std::int32_t previousFinalValue = 0;
    std::int32_t previousSentValue = 0;
    Handle outputSource;
    std::int8_t outputPriority = noPriority;
    bool isFromInput = false;  ///< an input, not a look, gave the look's value

    std::uint8_t valueMode = 0;  ///< 1 the slots of a wheel, 2 a switch
    AttributeFamily family = controlFamily;
    std::int32_t highlightValue = 80000;
    std::int32_t recentOverride = 0;  ///< where a fade of the programmer starts
    std::int32_t recentLayer = 0;     ///< where other fades on stage start
    std::int32_t capturedValue = 0;
    Handle lookEffectFade;         ///< brings a look's effect in
    Handle crossfadeFade;          ///< from blind to stage
    std::vector<int> outputSlots;  ///< the outputs that depend on it, as indices from 0
    std::unique_ptr<ValueTextCache> texts;
};

/// One thing that a fixture can do: its intensity, its pan, one component of its colour. It holds every value that
/// competes for it and what became of them. Made and removed by its fixture; guarded by the engine lock.
class AttributeClass : public HandleObjectClass, public AttributeData {
  public:
    void OnAllocate() override { static_cast<AttributeData&>(*this) = {}; }
    /// Removes the attribute's fades too.
    void OnRelease() override;

    /// The id of the library's definition; several attributes of a fixture may share it.
    std::uint32_t GetAttributeId() const { return handle.attributeId() & 0xFF; }
    /// The id within the fixture's type.
    std::uint32_t GetAttributeIndex() const { return handle.attributeId(); }
    /// As the fixture's type describes it; null when there is no type or it lacks the attribute.
    const LibraryTypeAttribute* GetLibraryDefinition() const;
    QString GetName() const;
    /// The default is a value of its own, not a reference to a colour, gobo, look or cue.
    bool HasPlainDefault() const;

    /// The attribute's options, made when missing; null when the fixture is gone.
    AttributeOptionRecord* GetOptionRecord();

    void AddFade(FadeClass& fade);
    void DropFade(FadeClass& fade);
};

class MapAttributesClass : public PoolOf<AttributeClass> {
  public:
    MapAttributesClass() : PoolOf(5000, Handle(1)) {}
};

inline std::unique_ptr<MapAttributesClass> attributePool;
