#pragma once

#include <QCoreApplication>
#include <QVariant>

#include "bramble_ui/facade/ActionApi.h"
#include "records/StoredMacroClass.h"

class GraphicsItemEditForm;

/// Four rows of a form that stand for one macro step: a category, a kind of that category, and up to two arguments,
/// whose names and choices follow the kind. All state is in the form, so this can be made wherever it is needed. Only
/// the operator's own changes mark a row as edited: showing a macro never makes its editor write it back.
class ActionRows {
    Q_DECLARE_TR_FUNCTIONS(ActionRows)

  public:
    /// Only a memory can set the sACN priority, and a time event resets a clock to 0 alone.
    enum class Owner { cue, memory, timeEvent };
    static constexpr int rowCount = 4;

    /// The rows have consecutive ids.
    ActionRows(GraphicsItemEditForm& form, int firstId, Owner owner);

    void add(int column, int sectionOrder);
    /// Shows the first step. Of a kind or an object that can't be chosen here, the rows keep what they showed.
    void show(const StoredMacroClass& macro, bool differing = false);
    /// For every edit in the form; those of other rows are ignored.
    void propertyEdited(const QVariant& id);

    bool isEdited() const;
    /// The macro with the rows' step, or none, in place of its steps.
    StoredMacroClass appliedTo(StoredMacroClass macro) const;

  private:
    using Type = MacroArgDescriptor::Type;

    void refresh();
    void refreshArguments(const AvailMacroItemClass& kind);
    void offer(int id, const QString& name, const QStringList& options);
    void offerEntry(const QString& name, Type type);
    void offerTime();
    void disable(int id);
    void showArguments(const AvailMacroItemClass& kind, const std::vector<StoredMacroClass::Argument>& arguments);
    std::vector<StoredMacroClass::Argument> argumentsFor(Type type) const;

    const AvailMacroItemClass* chosenKind() const;
    bool hasTime(const AvailMacroItemClass& kind) const;
    int number(int id) const;
    /// Also in a row that the operator has changed, which stays marked.
    void replaceValue(int id, const QVariant& value);

    GraphicsItemEditForm& form_;
    const int category_, action_, arg1_, arg2_;
    const Owner owner_;
    QList<ActionCategory> categories_;
};
