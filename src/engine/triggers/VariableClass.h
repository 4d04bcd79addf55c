#pragma once

#include <optional>

#include "records/StoredMacroClass.h"
#include "triggers/PagePool.h"

/// What a show keeps of a variable.
struct VariableData {
    enum class Type : std::int32_t { Plain, Toggle, Radio };

    Handle page;
    QString name;
    QString defaultValue;  ///< given when the show opens
    Type type = Type::Plain;
    QString matchList;           ///< how inputs find the variable: "12,Main.3"; no two on a page share an entry
    QString groupList = "\x01";  ///< radio groups; those that nobody named are one group too
    std::int32_t reservedValue = 0;
    std::vector<MacroEntryClass> actions;
};

/// A value that inputs and scripts set, and that acts on the show when it changes. Owned by its pool; it belongs to a
/// page. Guarded by the engine lock.
class VariableClass : public FileObjectClass, public VariableData {
  public:
    VariableClass() : FileObjectClass("!VAR", 0) {}

    bool MatchesText(const QString& text) const;
    /// The number by which an input of that name knows the variable: 3 for "Main" where the match list says "Main.3"
    /// or just "3"; 0 when it doesn't.
    int ValueForPrefix(const QString& prefix) const;
    /// The same for a QZM device, which numbers its buttons from 1 to 255.
    std::optional<int> QzmValueForDevice(int device) const;
    /// The greatest number that stands alone in the match list.
    int MaxNumber() const;
    /// Sets the match list, and takes its entries from the page's other variables.
    void SetMatchList(QString text);

    void OnRelease() override { static_cast<VariableData&>(*this) = {}; }
    QString Read(ShowFileStream& stream, int, ShowObjectList*) override { return Transfer(stream); }
    QString Write(ShowFileStream& stream) override { return Transfer(stream); }

  private:
    QString Transfer(ShowFileStream& stream);
};

class MapVariablesClass : public PoolOf<VariableClass> {
  public:
    using PoolOf::PoolOf;
    /// Takes a variable off its page and deletes it; false when there is none.
    bool DeleteVariable(Handle variable);
};
inline std::unique_ptr<MapVariablesClass> variablePool;

class VariablePageClass : public ItemPageClass {
  public:
    VariablePageClass() : ItemPageClass("!VRP", 0) {}

    /// The new variable answers to the next free number.
    VariableClass* CreateVariable(Handle requested = {});
    VariableClass* FindVariableMatching(const QString& text) const;
    /// Sets what the page is bound to, and takes it from the other pages.
    void SetPatchText(QString text);

    void OnRelease() override;
    QString Read(ShowFileStream& stream, int, ShowObjectList*) override { return Transfer(stream); }
    QString Write(ShowFileStream& stream) override { return Transfer(stream); }

    QString patchText;  ///< the inputs, look pages and cue lists that work with the page: "B12,M1,Main Page"

  private:
    QString Transfer(ShowFileStream& stream);
};

using MapVariablePageClass = PagePoolOf<VariablePageClass>;
inline std::unique_ptr<MapVariablePageClass> variablePagePool;
