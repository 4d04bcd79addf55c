#pragma once

#include <limits>
#include <map>
#include <optional>

#include "core/EngineClock.h"
#include "records/StoredMacroClass.h"
#include "triggers/PagePool.h"

class LookClass;

/// Where the new value of a variable comes from.
enum class VariableSource {
    Script = 1,  ///< and I/O modules
    Button,      ///< MIDI notes, QZM devices, keys: a toggle or radio variable hears only their presses
    Look,        ///< a look tells its level, so the looks are not told again
    Console,     ///< defaults, a radio group that switches off, faders
    Backup,      ///< the main console has acted on the value already
};

/// A variable: what a show keeps of it, and how it stands.
struct VariableData {
    enum class Type : std::int32_t { Plain, Toggle, Radio };
    struct Pending {
        QString text;
        VariableSource source = VariableSource::Script;
        std::optional<EngineTime> due;  ///< none: nothing waits
    };

    Handle page;
    QString name;
    QString defaultValue;  ///< given when the show opens
    Type type = Type::Plain;
    QString matchList;           ///< how inputs find the variable: "12,Main.3"; no two on a page share an entry
    QString groupList = "\x01";  ///< radio groups; those that nobody named are one group too
    std::int32_t reservedValue = 0;
    std::vector<MacroEntryClass> actions;

    // Not kept in files.
    QString value;
    int numericValue = 0;  ///< the number that the value begins with
    bool changed = true;   ///< went on or off since the QZM devices were told
    Pending pending;
};

/// A value that inputs and scripts set, and that acts on the show when it changes: it runs its actions, switches its
/// radio group off, and moves the looks and cues that it stands for. Owned by its pool; it belongs to a page. Guarded
/// by the engine lock.
class VariableClass : public FileObjectClass, public VariableData {
  public:
    // In place of a delay in ms.
    static constexpr int atOnce = 0;
    static constexpr int nextTick = -1;
    static constexpr int never = -2;

    VariableClass() : FileObjectClass("!VAR", 0) {}

    /// Only one value waits at a time: this one takes the place of the last. But a button's press or release is never
    /// lost to the opposite, however soon that follows: it is applied first.
    void SetValue(const QString& text, VariableSource source = VariableSource::Script, int delayMs = nextTick);
    /// As a button or contact does: on is 1, but 100 for a variable that stands for a look, which takes it as per cent.
    void Switch(bool isOn, VariableSource source = VariableSource::Script, int delayMs = nextTick);
    /// Takes a value now, and acts on it if it is a new one.
    void Apply(QString text, VariableSource source);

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
    /// From 0.
    int PositionInPage() const;

    void OnRelease() override { static_cast<VariableData&>(*this) = {}; }
    QString Read(ShowFileStream& stream, int, ShowObjectList*) override { return Transfer(stream); }
    QString Write(ShowFileStream& stream) override { return Transfer(stream); }

  private:
    QString Transfer(ShowFileStream& stream);
};

/// The variables of the open show, and the values that wait for their time.
class MapVariablesClass : public PoolOf<VariableClass> {
  public:
    using PoolOf::PoolOf;
    /// Takes a variable off its page and deletes it; false when there is none.
    bool DeleteVariable(Handle variable);
    /// Applies the values that are due, each variable's once: what that sets off waits for the next call.
    void ProcessPending();

  private:
    friend class VariableClass;
    struct Waiting {
        EngineTime due;
        Handle variable;
    };
    void Reschedule(VariableClass& variable, std::optional<EngineTime> due);

    std::vector<Waiting> queue_;  ///< by time, then by arrival
};
inline std::unique_ptr<MapVariablesClass> variablePool;

/// A page of variables, and the inputs, look pages and cue lists that work with them.
class VariablePageClass : public ItemPageClass {
  public:
    VariablePageClass() : ItemPageClass("!VRP", 0) {}

    /// The new variable answers to the next free number.
    VariableClass* CreateVariable(Handle requested = {});
    /// In their order; those that a damaged show names but lacks are left out.
    std::vector<VariableClass*> GetVariables() const;
    /// From 0; null outside the page.
    VariableClass* GetVariableAt(int position) const;
    VariableClass* FindVariableMatching(const QString& text) const;
    VariableClass* FindVariableByName(const QString& wanted) const;
    /// What FindVariableMatching finds for each number up to the greatest.
    std::map<int, VariableClass*> GetNumberedVariables(int greatest = std::numeric_limits<int>::max()) const;
    /// The variable that answers to "<prefix>.<number>", or else to the number.
    VariableClass* FindVariableFor(const QString& prefix, int number) const;
    /// Sets it with the next tick.
    void SetVariable(const QString& prefix, int number, int value, VariableSource source) const;
    /// Sets what the page is bound to, and takes it from the other pages.
    void SetPatchText(QString text);
    /// What a key or note sets: for looks the value is a percentage.
    const char* OnValue() const { return bound.lookPages.empty() ? "1" : "100"; }
    /// Tells the page's QZM devices of the variables that went on or off.
    void SendQzmValues() const;
    /// From 0.
    int PositionInPool() const;

    void OnRelease() override;
    QString Read(ShowFileStream& stream, int, ShowObjectList*) override { return Transfer(stream); }
    QString Write(ShowFileStream& stream) override { return Transfer(stream); }

    QString patchText;  ///< "B12,M1,Main Page"
    /// Drawn from the patch text.
    struct Bound {
        std::vector<Handle> lookPages;
        std::vector<Handle> cueLists;
        std::vector<std::uint8_t> qzmDevices;
    } bound;

  private:
    QString Transfer(ShowFileStream& stream);
};

class MapVariablePageClass : public PagePoolOf<VariablePageClass> {
  public:
    using PagePoolOf::PagePoolOf;

    VariablePageClass* FindPageByName(const QString& name) const;
    /// From 0; none outside the order.
    Handle PageHandleAt(int position) const;
    /// The variables that have a default get it with the next tick.
    void ResetToDefaults();
    /// Binds every page to what its patch text names, in VariableBindings.cpp.
    void RebuildBindings();

    struct IoBinding {
        QString address;
        Handle page;
    };
    /// All bindings to I/O modules, set by each rebuild; the modules take them from here.
    std::optional<std::vector<IoBinding>> newIoBindings;
};
inline std::unique_ptr<MapVariablePageClass> variablePagePool;

/// Sets the variable that stands for a look to the look's level, if its page is bound to a variable page.
void ReportLookLevel(const LookClass& look);
