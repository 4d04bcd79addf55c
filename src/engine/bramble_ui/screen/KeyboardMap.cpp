#include "bramble_ui/screen/KeyboardMap.h"

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/Prompt.h"

namespace {
struct KeyboardMapping {
    ConsoleKeyCode code;
    std::array<int, 3> keys;
    const char* keyNames;
    const char* whileProgramming;
    const char* whilePlaying = nullptr;  ///< null: the same
};

constexpr const char* showIntensity = QT_TRANSLATE_NOOP("SimulationConsole", "Show intensity controls");
constexpr const char* shiftHelp = QT_TRANSLATE_NOOP("SimulationConsole", "Shift");

constexpr KeyboardMapping keyboardMap[] = {
    {ConsoleKey::encoderA, {Qt::Key_1}, "1", showIntensity, ""},
    {ConsoleKey::encoderA + 1, {Qt::Key_2}, "2", showIntensity, ""},
    {ConsoleKey::encoderA + 2, {Qt::Key_3}, "3", showIntensity, ""},
    {ConsoleKey::encoderA + 3, {Qt::Key_4}, "4", showIntensity, ""},
    {ConsoleKey::intensity, {Qt::Key_I}, "I", showIntensity, ""},
    {ConsoleKey::color, {Qt::Key_C}, "C", QT_TRANSLATE_NOOP("SimulationConsole", "Show color controls"), ""},
    {ConsoleKey::position, {Qt::Key_P}, "P", QT_TRANSLATE_NOOP("SimulationConsole", "Show position controls"), ""},
    {ConsoleKey::shape, {Qt::Key_S}, "S", QT_TRANSLATE_NOOP("SimulationConsole", "Show shape controls"), ""},
    {ConsoleKey::hold,
     {Qt::Key_D},
     "D",
     QT_TRANSLATE_NOOP("SimulationConsole", "Pin or Unpin all lights"),
     QT_TRANSLATE_NOOP("SimulationConsole", "Pin or Unpin fader levels")},
    {ConsoleKey::record, {Qt::Key_R}, "R", QT_TRANSLATE_NOOP("SimulationConsole", "Record")},
    {ConsoleKey::leftGo, {Qt::Key_Space}, "SPACE", QT_TRANSLATE_NOOP("SimulationConsole", "Go on left playlist")},
    {ConsoleKey::rightGo, {Qt::Key_Period}, ".", QT_TRANSLATE_NOOP("SimulationConsole", "Go on right playlist")},
    {ConsoleKey::leftBack, {Qt::Key_Z}, "Z", QT_TRANSLATE_NOOP("SimulationConsole", "Pause left playlist or back up")},
    {ConsoleKey::rightBack,
     {Qt::Key_Comma, Qt::Key_Less},
     ",",
     QT_TRANSLATE_NOOP("SimulationConsole", "Pause right playlist or back up")},
    {ConsoleKey::dbo, {}, "", QT_TRANSLATE_NOOP("SimulationConsole", "Dead black out")},
    {ConsoleKey::blackout, {}, "", QT_TRANSLATE_NOOP("SimulationConsole", "Fader black out")},
    {ConsoleKey::release,
     {Qt::Key_Escape},
     "ESC",
     QT_TRANSLATE_NOOP("SimulationConsole", "Release manual controls ( Shifted = OOPS)"),
     QT_TRANSLATE_NOOP("SimulationConsole", "Release left playlist")},
    {ConsoleKey::power, {Qt::Key_X, Qt::Key_Q}, "X", QT_TRANSLATE_NOOP("SimulationConsole", "Power")},
    {ConsoleKey::help,
     {Qt::Key_H, Qt::Key_Slash, Qt::Key_Question},
     "H,?",
     QT_TRANSLATE_NOOP("SimulationConsole", "Hint")},
    {ConsoleKey::edit, {Qt::Key_E, Qt::Key_Insert}, "E,INSERT", QT_TRANSLATE_NOOP("SimulationConsole", "Edit")},
    {ConsoleKey::leftShift, {Qt::Key_Shift}, "SHIFT", shiftHelp},
    {ConsoleKey::rightShift, {}, "SHIFT", shiftHelp},
    // For all twenty, on the function keys.
    {ConsoleKey::bump1,
     {},
     "",
     QT_TRANSLATE_NOOP("SimulationConsole", "Selects fixture for manual control"),
     QT_TRANSLATE_NOOP("SimulationConsole", "Bump memory to full")},
};

/// With Shift, F1 to F10 reach the bump keys that lie so much further.
constexpr int shiftedBumps = 10;
/// X11 repeats a held key as a release and a press with one time stamp. Qt marks the two only when the press is
/// there by the time it reads the release; so a release waits this long for its press.
constexpr int repeatGapMs = 20;

/// The key itself, whatever the modifiers make of it.
quint32 physicalKey(const QKeyEvent& event) {
    return event.nativeScanCode() != 0 ? event.nativeScanCode() : static_cast<quint32>(event.key());
}

bool isShiftedBump(const QKeyEvent& event) {
    return event.modifiers() == Qt::ShiftModifier && event.key() >= Qt::Key_F1 && event.key() <= Qt::Key_F10;
}

/// A key of a Cyrillic, Greek or other alphabet stands for the letter that an English keyboard has in its place.
int latinKeyOf(const QKeyEvent& event) {
    constexpr std::pair<quint32, std::string_view> letterRows[] = {
        {24, "QWERTYUIOP"}, {38, "ASDFGHJKL"}, {52, "ZXCVBNM"}};
    const char32_t letter = event.text().isEmpty() ? 0 : event.text().toUcs4().front();
    if (!QChar::isLetter(letter) || QChar::script(letter) == QChar::Script_Latin) return event.key();
    for (const auto& [first, letters] : letterRows) {
        const quint32 place = event.nativeScanCode() - first;  // those of X11 and Wayland
        if (place < letters.size()) return letters[place];
    }
    return event.key();
}

/// Where Shift is needed to type such a character, it isn't the console's.
bool isMadeByShift(const QKeyEvent& event) {
    const int key = event.key();
    const bool isDigit = key >= Qt::Key_0 && key <= Qt::Key_9;
    return event.modifiers().testFlag(Qt::ShiftModifier) && (isDigit || key == Qt::Key_Period || key == Qt::Key_Comma ||
                                                             key == Qt::Key_Slash || key == Qt::Key_Question);
}

ConsoleKeyCode consoleKeyOf(const QKeyEvent& event) {
    return lookupKeyboardKey(latinKeyOf(event)) + (isShiftedBump(event) ? shiftedBumps : 0);
}
}  // namespace

ConsoleKeyCode lookupKeyboardKey(int qtKey) {
    if (qtKey >= Qt::Key_F1 && qtKey <= Qt::Key_F20) return ConsoleKey::bump1 + qtKey - Qt::Key_F1;
    const auto found = std::ranges::find_if(keyboardMap, [&](const KeyboardMapping& mapping) {
        return qtKey != 0 && std::ranges::count(mapping.keys, qtKey) > 0;
    });
    return found == std::end(keyboardMap) ? -1 : found->code;
}

QString keyToolTip(ConsoleKeyCode code, int displayState) {
    const bool isBump = ConsoleKey::IsBump(code);
    const auto mapping = std::ranges::find(keyboardMap, isBump ? ConsoleKey::bump1 : code, &KeyboardMapping::code);
    const bool isPlaying = displayState == DisplayState::playing;
    if (mapping == std::end(keyboardMap) || (!isPlaying && displayState != DisplayState::programming)) return {};
    const QString help = QCoreApplication::translate("SimulationConsole", isPlaying && mapping->whilePlaying != nullptr
                                                                              ? mapping->whilePlaying
                                                                              : mapping->whileProgramming);
    const QString names = isBump ? QString("F%1").arg(code - ConsoleKey::bump1 + 1) : mapping->keyNames;
    return names.isEmpty() ? help : help + " (" + names + ')';
}

PcKeyboard::PcKeyboard(QObject* parent) : QObject(parent) {
    releaseTimer_.setSingleShot(true);
    releaseTimer_.setTimerType(Qt::PreciseTimer);
    releaseTimer_.setInterval(repeatGapMs);
    releaseTimer_.callOnTimeout(this, &PcKeyboard::finishRelease);
    filterFirst();
}

bool PcKeyboard::press(const QKeyEvent& event) {
    const ConsoleKeyCode code = consoleKeyOf(event);
    if (code < 0 || event.isAutoRepeat()) return false;
    if (isRepeat(event)) return true;
    if (isMadeByShift(event) && consoleDisplay->shiftState()) emit keyChanged(ConsoleKey::leftShift, false);
    const bool isDown = isHeld(code);
    held_[physicalKey(event)] = code;
    if (!isDown) emit keyChanged(code, true);
    return true;
}

/// Of a key whose press went elsewhere; the others never get past the filter.
bool PcKeyboard::release(const QKeyEvent& event) {
    const bool counts = event.modifiers() == Qt::NoModifier || event.key() == Qt::Key_Shift || isShiftedBump(event);
    const ConsoleKeyCode code = consoleKeyOf(event);
    if (code < 0 || !counts || event.isAutoRepeat()) return false;
    lastRelease_ = Release{physicalKey(event), event.timestamp()};
    emit keyChanged(code, false);
    return true;
}

void PcKeyboard::releaseAll() {
    releaseTimer_.stop();
    while (!held_.isEmpty()) letGo(held_.firstKey());
}

/// Q and X both stand for Power, which ends the program when it is pressed twice.
bool PcKeyboard::isHeld(ConsoleKeyCode code) const { return std::ranges::count(held_, code) > 0; }

void PcKeyboard::letGo(quint32 key) {
    const ConsoleKeyCode code = held_.take(key);
    if (!isHeld(code)) emit keyChanged(code, false);
}

bool PcKeyboard::isRepeat(const QKeyEvent& press) const {
    return lastRelease_ && lastRelease_->key == physicalKey(press) && lastRelease_->time != 0 &&
           lastRelease_->time == press.timestamp();
}

void PcKeyboard::finishRelease() {
    releaseTimer_.stop();
    if (held_.contains(lastRelease_->key)) letGo(lastRelease_->key);
}

/// The last letter of a password may be let go after Enter: its release must not reach the log as a console key's.
bool PcKeyboard::isEndOfTyping(const QKeyEvent& event) {
    if (event.isAutoRepeat()) return false;
    const bool wasTyped = typing_.remove(physicalKey(event));
    if (event.type() == QEvent::KeyRelease) return wasTyped;
    if (prompt().isEntryOpen()) typing_.insert(physicalKey(event));
    return false;
}

/// A drag puts a filter of its own first, which swallows every key: a bump that is let go meanwhile would stay on.
void PcKeyboard::filterFirst() { QCoreApplication::instance()->installEventFilter(this); }

bool PcKeyboard::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::DragEnter) QTimer::singleShot(0, this, &PcKeyboard::filterFirst);
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    const bool isPress = event->type() == QEvent::KeyPress;
    if (releaseTimer_.isActive()) isPress&& isRepeat(key) ? releaseTimer_.stop() : finishRelease();
    if (!held_.contains(physicalKey(key))) return isEndOfTyping(key);
    // What a held key sends is the console's, also when its press has opened the on-screen keyboard.
    if (isPress || key.isAutoRepeat()) return true;
    lastRelease_ = Release{physicalKey(key), key.timestamp()};
    // Only the window system repeats keys, and only its events carry a time.
    key.timestamp() != 0 ? releaseTimer_.start() : finishRelease();
    return true;
}
