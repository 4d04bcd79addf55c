/*
 * Stores macros as nested field lists, each level passing the stream to the next.
 */
#include "records/StoredMacroClass.h"

#include "records/ShowFileStream.h"

void StoredMacroClass::Argument::Transfer(ShowFileStream& stream) { stream(Zeros{4}, value, text, Zeros{4 + 32}); }

void StoredMacroClass::Step::Transfer(ShowFileStream& stream) { stream(kindId, text, arguments, Zeros{32}); }

bool StoredMacroClass::Transfer(ShowFileStream& stream) {
    // Taken before the reset below. An empty macro is stored as this 0 alone; reading anything but
    // 1 leaves it empty.
    std::int32_t isPresent = IsEmpty() ? 0 : 1;
    if (!stream(isPresent)) return false;
    if (stream.IsReading()) *this = {};
    if (isPresent != 1) return true;
    return stream(message, script, Zeros{62}, steps);
}

bool MacroEntryClass::Transfer(ShowFileStream& stream) { return stream(level, condition, macro, Zeros{30}); }
