/*
 * Turns a choice argument's data into names and values, skipping the first non-empty field; an
 * unreadable value becomes 0.
 */
#include "records/MacroKind.h"

#include <QStringList>

std::vector<MacroArgDescriptor::Choice> MacroArgDescriptor::GetChoices() const {
    std::vector<Choice> choices;
    for (const QString& field : data.split(u'\2', Qt::SkipEmptyParts).mid(1)) {
        choices.push_back({field.section(u'\1', 0, 0), field.section(u'\1', 1).toInt()});
    }
    return choices;
}
