/*
 * Walks through every argument of every step of an imported macro and swaps handles of the other
 * show for those of this one. The kind of the old handle decides which key table applies.
 */
#include "playback/ImportedMacros.h"

#include "playback/CueListClass.h"
#include "playback/LookPageClass.h"

namespace {
// Takes the list's name along with its handle, so that both agree. Without a list the argument
// stays as it was.
void RemapList(StoredMacroClass::Argument& argument, const RunItemListClass* list) {
    if (list != nullptr) argument = {static_cast<std::int32_t>(list->handle.value()), list->name};
}
}  // namespace

void RemapImportedHandles(StoredMacroClass& macro, const RowTableClass& items, const RowTableClass& cueLists,
                          const RowTableClass& lookPages) {
    for (StoredMacroClass::Step& step : macro.steps) {
        for (StoredMacroClass::Argument& argument : step.arguments) {
            const auto old = static_cast<std::uint32_t>(argument.value);
            const HandleKind kind = Handle(old).kind();
            if (kind == HandleKind::CueList) {
                RemapList(argument, cueListPool->Find(Handle(cueLists.ValueByKey(old))));
            } else if (kind == HandleKind::LookPage) {
                RemapList(argument, lookPagePool->Find(Handle(lookPages.ValueByKey(old))));
            } else if ((kind == HandleKind::Cue || kind == HandleKind::Look) && items.FindKey(old) >= 0) {
                // Cues and looks share one table. The key is checked first, because the value is
                // written without looking up an object.
                argument.value = static_cast<std::int32_t>(items.ValueByKey(old));
            }
        }
    }
}
