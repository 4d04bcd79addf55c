/*
 * Builds the fixed list of programming keys from a table. A row can name a console key, for which
 * the soft key stands in, or a function to call directly. A press passes the console key down
 * first, then calls the function for the plain or shifted case and reports the use; the release
 * passes the console key up again. The keys are momentary and show no state of their own.
 */
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/softkeys/SoftkeyList.h"

namespace {
// The keys are numbered from here in table order, 0x1000 to 0x1014 for the present 21. The
// playlist keys start at 0x2000, so the two ranges stay apart.
constexpr int firstProgrammingId = 0x1000;

// Because the actions take no arguments, a call that needs one is wrapped, as home does. Zero and
// null mean that the row has no console key or no action.
struct Row {
    const char* label;
    const char* icon;
    const char* help;
    ConsoleKeyCode consoleKey = 0;  ///< for which it stands, with Shift too
    void (*press)() = nullptr;
    // Not replaced by press when null. Only Default All has one, which homes the intensity alone
    // instead of all families.
    void (*shiftedPress)() = nullptr;
};

// Makes the family part of the function, so that each instance fits the pointers of Row.
template <int family>
void home() {
    ProgrammerApi::homeSelectedFixtures(family);
}

// Serves one row of the table. It has no Q_OBJECT and so no translation context of its own; the
// texts are marked within ProgrammingSoftkeys, and its tr must be used to find them. The legend
// stops after the help text, which leaves the kind at Momentary and the category empty.
class ProgrammingSoftkey : public Softkey {
  public:
    explicit ProgrammingSoftkey(const Row& row)
        : Softkey({ProgrammingSoftkeys::tr(row.label), row.icon, ProgrammingSoftkeys::tr(row.help)}), row_(row) {}

    void performDownAction() override { press(row_.press); }
    void performShiftDownAction() override { press(row_.shiftedPress); }
    void performUpAction() override {
        // Pairs with the buttonDown in press, after a shifted press too, so that the console does
        // not see the key as still held.
        if (row_.consoleKey != 0) consoleDisplay->buttonUp(row_.consoleKey);
    }

  private:
    // Common to both presses. The console key goes down whether Shift is held or not, so what
    // Shift means for it is left to the console.
    void press(void (*action)()) {
        if (row_.consoleKey != 0) consoleDisplay->buttonDown(row_.consoleKey);
        if (action != nullptr) action();
        emit softkeyUsed(this);
    }

    // Refers to the table and does not copy it, so the row must outlive the key.
    const Row& row_;
};
}  // namespace

ProgrammingSoftkeys::ProgrammingSoftkeys(QObject* parent) : SoftkeyList(firstProgrammingId, parent) {
    // Must stay static, because the keys hold references to these rows long after the constructor
    // has returned.
    static constexpr Row rows[] = {
        {QT_TR_NOOP("Default All"), ":/images/icons/home_all.png",
         QT_TR_NOOP("Returns all attributes of all selected fixtures to default values"), 0, home<Family::all>,
         home<Family::intensity>},
        {QT_TR_NOOP("Default Pos"), ":/images/icons/home_position.png",
         QT_TR_NOOP("Returns Position attributes of all selected fixtures to default values"), 0,
         home<Family::position>},
        {QT_TR_NOOP("Default Col"), ":/images/icons/home_color.png",
         QT_TR_NOOP("Returns Color attributes of all selected fixtures to default values"), 0, home<Family::color>},
        {QT_TR_NOOP("Default Shape"), ":/images/icons/home_shape.png",
         QT_TR_NOOP("Returns Shape attributes of all selected fixtures to default values"), 0, home<Family::shape>},
        {QT_TR_NOOP("Prev"), ":/images/icons/prev_001.png", QT_TR_NOOP("Selects the previous fixture"), 0,
         SelectionApi::selectPreviousFixture},
        {QT_TR_NOOP("Rel"), ":/images/icons/release.png",
         QT_TR_NOOP("Releases selected fixtures to Memory control\nShifted = Oops"), ConsoleKey::release},
        {QT_TR_NOOP("Help"), ":/images/icons/help.png",
         QT_TR_NOOP("Displays the Help topics\nWill flash as qint32 as help is being displayed\nColors all hard keys "
                    "green to show there is help topics if they are pressed"),
         ConsoleKey::help},
        {QT_TR_NOOP("Edit"), ":/images/icons/edit_02.png",
         QT_TR_NOOP("Invokes the Edit functionality\nWill continue to flash until edits are complete"),
         ConsoleKey::edit},
        {QT_TR_NOOP("Rec"), ":/images/icons/record.png",
         QT_TR_NOOP("Invokes the record command\nWill flash red until command is completed\nSecond press will complete "
                    "command with default actions"),
         ConsoleKey::record},
        {QT_TR_NOOP("Next"), ":/images/icons/next_001.png", QT_TR_NOOP("Selects the next fixture"), 0,
         SelectionApi::selectNextFixture},
        {QT_TR_NOOP("Reset"), ":/images/icons/recalibrate_fixture.png",
         QT_TR_NOOP("Performs a fixture reset on all selected fixtures")},
        {QT_TR_NOOP("Full"), ":/images/icons/full.png",
         QT_TR_NOOP("Fades Intensity attributes of all selected fixtures to 100%")},
        {QT_TR_NOOP("Out"), ":/images/icons/out.png",
         QT_TR_NOOP("Fades Intensity attributes of all selected fixtures to 0%")},
        {QT_TR_NOOP("Flip"), ":/images/icons/flip.png", QT_TR_NOOP("Flips position of all selected fixtures")},
        {QT_TR_NOOP("RemDim"), ":/images/icons/rem_dim_02.png",
         QT_TR_NOOP("Fades Intensity attributes of all non-selected fixtures to 0%")},
        {QT_TR_NOOP("Page Down"), ":/images/pg_minus_blu_02.png", QT_TR_NOOP("Pages the fixtures display down")},
        {QT_TR_NOOP("Page Up"), ":/images/pg_plus_blu_02.png", QT_TR_NOOP("Pages the fixtures display down")},
        {QT_TR_NOOP("Int"), ":/images/icons/intensity.png",
         QT_TR_NOOP("Changes the encoders and tool area to Intensity control \n Shifted =  release intensity "
                    "attributes of selected fixtures"),
         ConsoleKey::intensity},
        {QT_TR_NOOP("Col"), ":/images/icons/color.png",
         QT_TR_NOOP("Changes the encoders and tool area to Color control \n  Shifted =  release color attributes of "
                    "selected fixtures"),
         ConsoleKey::color},
        {QT_TR_NOOP("Pos"), ":/images/icons/position.png",
         QT_TR_NOOP("Changes the encoders and tool area to Positional control \n  Shifted =  release position "
                    "attributes of selected fixtures"),
         ConsoleKey::position},
        {QT_TR_NOOP("Shp"), ":/images/icons/shape.png",
         QT_TR_NOOP("Changes the encoders and tool area to Shape control \n  Shifted =  release shape attributes of "
                    "selected fixtures"),
         ConsoleKey::shape},
    };
    // The order of the rows gives both the place and the id: Default Pos, at index 1, becomes
    // 0x1001. Inserting a row shifts the ids of those after it. The list takes ownership in
    // append.
    for (const Row& row : rows) append(new ProgrammingSoftkey(row));
}
