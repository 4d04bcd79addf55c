#pragma once

#include "core/PtrMapClass.h"
#include "records/FileObjectClass.h"

/// What an effect is set to do, as its type sees it and as show files keep it.
struct RunningEffectsDataClass {
    Handle parentItem;             ///< the cue or look that owns the effect; empty for one of the programmer's
    std::int32_t attributeId = 0;  ///< in the fixture library; what the effect drives unless its type says so itself
    std::uint32_t typeId = 0;
    QString fixtureText;  ///< the fixtures in the order of the effect, as typed: "1/5+8"
    std::int32_t spareWord = 0;
    RowTableClass storedValues = RowTableClass::KeyTable(1);  ///< parameter id to the value that the owner recorded
};

/// One use of an effect type on a list of fixtures. Owned by the effect pool; cues and looks name theirs by handle.
/// Guarded by the engine lock.
class EffectsClass : public FileObjectClass, public RunningEffectsDataClass {
  public:
    EffectsClass() : FileObjectClass("!EFX", 0) {}

    void OnRelease() override { static_cast<RunningEffectsDataClass&>(*this) = {}; }
    QString Read(ShowFileStream& stream, int, ShowObjectList*) override { return Transfer(stream); }
    QString Write(ShowFileStream& stream) override { return Transfer(stream); }

  private:
    QString Transfer(ShowFileStream& stream);
};

using MapEffectsClass = PoolOf<EffectsClass>;
inline std::unique_ptr<MapEffectsClass> effectPool;
