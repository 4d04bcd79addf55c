#pragma once

#include <QList>
#include <QString>
#include <vector>

#include "records/MacroKind.h"

/// The kinds of macro steps that go together in an editor's menu, in the order in which it offers them.
struct ActionCategory {
    QString name;
    std::vector<AvailMacroItemClass> kinds;
};

/// What the editors offer as actions of cues, memories and time events.
class ActionApi {
  public:
    /// Each with the kinds that this edition has; none at all after a rescue start.
    static QList<ActionCategory> actionCategories();
    /// Of an argument that is chosen from a list.
    static QStringList choiceNames(const MacroArgDescriptor& argument);
};
