#pragma once

#include <QString>
#include <vector>

#include "core/Handle.h"

class ShowFileStream;

/// The actions that a show attaches to an object: a message, steps, and a script, run in this order when the object
/// fires. This is their stored form; it is a plain value, owned by its object and copied with it.
class StoredMacroClass {
  public:
    struct Argument {
        std::int32_t value = 0;  ///< a number, a choice or a handle; 0 for a text
        QString text;

        void Transfer(ShowFileStream& stream);
    };
    struct Step {
        std::uint32_t kindId = 0;
        QString text;
        std::vector<Argument> arguments;

        void Transfer(ShowFileStream& stream);
    };

    QString message;
    QString script;
    std::vector<Step> steps;

    bool IsEmpty() const { return message.isEmpty() && script.isEmpty() && steps.empty(); }

    /// Reads or writes the macro inside its owner's record.
    bool Transfer(ShowFileStream& stream);
};

/// Runs a macro at once; the source is the object that fires it. Scripting, which knows how, stands above those who
/// have macros, and connects here.
inline void (*runStoredMacro)(const StoredMacroClass&, Handle source) = [](const StoredMacroClass&, Handle) {};

/// A macro that runs when a level meets a condition: an action of a variable, a button macro of a look.
struct MacroEntryClass {
    std::int32_t level = 0;      ///< in percent
    std::int32_t condition = 0;  ///< 0 to 7; 0 and 1 mean switched off and on
    StoredMacroClass macro;

    bool Transfer(ShowFileStream& stream);
};
