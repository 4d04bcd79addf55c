/*
 * Carries out and displays the playback soft keys from one table, whose rows hold a function's
 * texts, actions, lit test and traits. The small templates turn facade calls into functions that
 * take only a playlist, so that the table can point at them. A press looks up the row, runs its
 * action on the playlist now at the key's side and reports the use. Display runs the other way:
 * updateButton sets the button from the playlist's status, so a key shows what the playlist does,
 * not what was pressed. Tap Sync, Pause / Back, Reset Time and Learn TC have code beyond their
 * rows.
 */
#include "bramble_ui/frame/softkeys/PlaybackSoftkey.h"

#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/widgets/EditableProperty.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/Resources.h"

namespace {
using Action = void (*)(int playlist);
using Status = const PlaylistStatus&;

// The two bytes of the chase flags of which each holds one choice.
constexpr int directions = 0xFF00, types = 0xFF0000;

constexpr qreal lockedOpacity = 0.2;

// Bits that a row combines with |, so a further trait needs the next free power of two, 32.
enum Trait {
    DimWhenLocked = 1,
    NeedsTimecode = 2,       ///< hidden while the playlist follows no clock
    NeedsInternalClock = 4,  ///< hidden unless it follows one of the console's own
    PressIsNoUse = 8,        ///< does not move it among the keys used last
    // Reports a use when the key comes up, on top of the report that the press makes.
    ReleaseIsUse = 16,
};

template <int cleared, int set = 0>
void changeFlags(int playlist) {
    // Clears before it sets, so a bit may be in both masks and ends up set. With cleared = 0xFF00,
    // flags of 0x020400 keep 0x020000, then gain the new direction: one direction replaces another
    // while the chase type stays.
    PlaylistApi::setPlaylistChaseFlags(playlist, (PlaylistApi::playlistChaseFlags(playlist) & ~cleared) | set);
}
template <int flag>
bool hasFlag(Status status) {
    return (status.chaseFlags & flag) != 0;
}
// Turns the playlist into a chase without losing an earlier choice: build and forward are added
// only where the type byte or the direction byte is still empty. The Is Chase key clears just the
// chase flag on release, so type and direction come back when it is pressed again.
void makeChase(int playlist) {
    const int flags = PlaylistApi::playlistChaseFlags(playlist);
    PlaylistApi::setPlaylistChaseFlags(playlist, flags | ChaseFlag::chase |
                                                     ((flags & types) == 0 ? ChaseFlag::build : 0) |
                                                     ((flags & directions) == 0 ? ChaseFlag::forward : 0));
}

template <int percent>
void setRate(int playlist) {
    // Dividing by 100.0 keeps the fraction: 150 gives 1.5, where an integer division would give 1.
    PlaylistApi::setPlaylistRateFactor(playlist, percent / 100.0);
}
template <int percent>
bool hasRate(Status status) {
    // Compares exactly, with the same expression that setRate uses. A factor in between, such as
    // 1.9, lights none of the rate keys.
    return status.rateFactor == percent / 100.0;
}

/// Calls an operation of the facade with the playlist and these arguments.
template <auto operation, auto... argument>
void call(int playlist) {
    // The arguments are part of the template, so each instance has the plain signature of Action:
    // call<Api::playlistStep, -1> runs playlistStep(playlist, -1).
    operation(playlist, argument...);
}
// The shifted press of Go, Tap Sync and the four direction keys.
constexpr Action assertPlaylist = PlaylistApi::playlistAssert;

template <bool isOn>
void learnTimecode(int) {
    // Learning is switched without naming a playlist; the parameter is there only to fit Action.
    PlaylistApi::setMtcLearn(isOn);
}
template <bool isRunning>
void runClock(int playlist) {
    // The playlist serves only to find its timecode source; it is the source that starts or stops.
    PlaylistApi::setTimecodeRunning(PlaylistApi::playlistTimecodeSource(playlist), isRunning);
}
// Counts from midnight and wraps after a day: 3,661,000 ms gives 01:01:01, and 86,400,000 ms gives
// 00:00:00 again.
QTime timeOfDay(int milliseconds) { return QTime(0, 0).addMSecs(milliseconds); }
void setClock(int playlist, QTime time) {
    PlaylistApi::setTimecodeTime(PlaylistApi::playlistTimecodeSource(playlist), time.hour(), time.minute(),
                                 time.second(), timecodeFrame(time));
}
void zeroClock(int playlist) { setClock(playlist, timeOfDay(0)); }
// Goes back to the playlist's own timecode time, the one that the Reset Time key displays, whereas
// zeroClock goes to midnight.
void resetClock(int playlist) { setClock(playlist, timeOfDay(PlaylistApi::playlistTimecodeTime(playlist))); }
}  // namespace

// One line of the table. A null action or lit test means that there is none, and the defaults let
// a row end after its last value of interest. The texts are untranslated here; legendOf translates
// them.
struct PlaybackSoftkey::Row {
    const char* label;
    const char* icon;
    const char* help;
    const char* category;
    Kind kind;
    Action press = nullptr;
    Action shiftedPress = nullptr;
    // Runs when a toggle is touched again or another key of the radio group takes over, so it
    // undoes the press where that makes sense.
    Action release = nullptr;
    bool (*isLit)(Status) = nullptr;
    int traits = 0;
    // Keys with the same name here release one another; used only for the Exclusive kind.
    const char* radioGroup = "";
};

// Finds the row by using the function's number as index. Toggles and exclusive keys without a
// release, such as Build or Reverse, leave the playlist as it is when they come up; Build touched
// while lit therefore lights again at the next refresh. The rate keys do have one, which returns
// the playlist to a factor of 1.
const PlaybackSoftkey::Row& PlaybackSoftkey::rowOf(Function function) {
    using enum Kind;
    using Api = PlaylistApi;
    static constexpr const char *normal = QT_TR_NOOP("Normal"), *chase = QT_TR_NOOP("Chase"),
                                *timecode = QT_TR_NOOP("Timecode");
    // In the order of Function.
    static constexpr Row rows[] = {
        {QT_TR_NOOP("Go"), ":/images/icons/go.png", QT_TR_NOOP("Run an item in the playlist"), normal, Momentary,
         Api::playlistGo, assertPlaylist},
        {QT_TR_NOOP("Pause / Back"), ":/images/icons/back.png",
         QT_TR_NOOP("Pause a running playlist item, or return to the previous item"), normal, Momentary,
         Api::playlistPauseBack},
        {QT_TR_NOOP("Release"), ":/images/icons/release.png", QT_TR_NOOP("Release a running playlist"), normal,
         Momentary, Api::playlistRelease},
        {QT_TR_NOOP("Step Fwd"), ":/images/icons/step_forward.png", QT_TR_NOOP("Step to the next item in the playlist"),
         normal, Momentary, call<Api::playlistStep, 1>},
        {QT_TR_NOOP("Step Back"), ":/images/icons/step_back.png",
         QT_TR_NOOP("Step to the previous item in the playlist"), normal, Momentary, call<Api::playlistStep, -1>},
        {QT_TR_NOOP("Lock"), ":/images/icons/lock.png", QT_TR_NOOP("Disable editing of the playlist"), normal, Toggle,
         call<Api::setPlaylistLocked, true>, nullptr, call<Api::setPlaylistLocked, false>,
         [](Status status) { return status.locked; }, PressIsNoUse},

        {QT_TR_NOOP("Forward"), ":/images/icons/chase_forward.png", QT_TR_NOOP("Run the playlist as a forward chase"),
         chase, Exclusive, changeFlags<directions, ChaseFlag::forward>, assertPlaylist, changeFlags<ChaseFlag::forward>,
         hasFlag<ChaseFlag::forward>, PressIsNoUse, "chasedir"},
        {QT_TR_NOOP("Reverse"), ":/images/icons/chase_backwards.png", QT_TR_NOOP("Run the playlist as a reverse chase"),
         chase, Exclusive, changeFlags<directions, ChaseFlag::reverse>, assertPlaylist, nullptr,
         hasFlag<ChaseFlag::reverse>, 0, "chasedir"},
        {QT_TR_NOOP("Bounce"), ":/images/icons/chase_bounce.png", QT_TR_NOOP("Run the playlist as a bounce chase"),
         chase, Exclusive, changeFlags<directions, ChaseFlag::bounce>, assertPlaylist, nullptr,
         hasFlag<ChaseFlag::bounce>, 0, "chasedir"},
        {QT_TR_NOOP("Random"), ":/images/icons/chase_random.png", QT_TR_NOOP("Run the playlist as a random chase"),
         chase, Exclusive, changeFlags<directions, ChaseFlag::random>, assertPlaylist, changeFlags<ChaseFlag::random>,
         hasFlag<ChaseFlag::random>, ReleaseIsUse, "chasedir"},
        {QT_TR_NOOP("Build"), ":/images/icons/chase_build.png", QT_TR_NOOP("Run the playlist as a build"), chase,
         Toggle, changeFlags<types, ChaseFlag::build>, nullptr, nullptr, hasFlag<ChaseFlag::build>,
         DimWhenLocked | ReleaseIsUse},
        {QT_TR_NOOP("Negative"), ":/images/icons/chase_negative.png",
         QT_TR_NOOP("Run the playlist as a negative chase"), chase, Toggle, changeFlags<types, ChaseFlag::negative>,
         nullptr, nullptr, hasFlag<ChaseFlag::negative>, DimWhenLocked},
        {"", ":/images/icons/2x.png", QT_TR_NOOP("Double the rate of the running playlist"), chase, Toggle,
         setRate<200>, nullptr, setRate<100>, hasRate<200>, ReleaseIsUse},
        {"", ":/images/icons/4x.png", QT_TR_NOOP("Quadruple the rate of the running playlist"), chase, Toggle,
         setRate<400>, nullptr, setRate<100>, hasRate<400>},
        {"", ":/images/icons/0_5x.png", QT_TR_NOOP("Half the rate of the running playlist"), chase, Toggle, setRate<50>,
         nullptr, setRate<100>, hasRate<50>},
        {"", ":/images/icons/1_5x.png", QT_TR_NOOP("Multiply the rate of the running playlist by 1.5"), chase, Toggle,
         setRate<150>, nullptr, setRate<100>, hasRate<150>, ReleaseIsUse},
        {QT_TR_NOOP("Tap Sync"), ":/images/icons/tap_sync.png",
         QT_TR_NOOP("Tap a beat to set the rate of the playlist"), chase, Momentary, nullptr, assertPlaylist},
        {QT_TR_NOOP("Hard"), ":/images/icons/chase_hard.png", QT_TR_NOOP("Hard Chase the playlist"), chase, Exclusive,
         call<Api::setPlaylistCrossfade, 0>, nullptr, nullptr, [](Status status) { return status.crossfade == 0; }, 0,
         "hardsoft"},
        {QT_TR_NOOP("Solo"), ":/images/icons/chase_solo.png", QT_TR_NOOP("Solo"), chase, Toggle,
         changeFlags<types, ChaseFlag::solo>, nullptr, nullptr, hasFlag<ChaseFlag::solo>, DimWhenLocked | ReleaseIsUse},
        {QT_TR_NOOP("Restart"), ":/images/icons/restart.png", QT_TR_NOOP("Restart the playlist from the top"), chase,
         Momentary, call<Api::playlistGotoEntry, 0, true>},

        {QT_TR_NOOP("Learn TC"), ":/images/icons/smpte_learn.png",
         QT_TR_NOOP("Enable Midi Time Code learn on the playlist"), timecode, Toggle, learnTimecode<true>, nullptr,
         learnTimecode<false>, [](Status status) { return status.mtcLearn; }, NeedsTimecode | DimWhenLocked},
        {QT_TR_NOOP("Allow MSC"), ":/images/icons/msc.png", QT_TR_NOOP("Enable Midi Show Control on the playlist"),
         timecode, Toggle, call<Api::setPlaylistAllowMsc, true>, nullptr, call<Api::setPlaylistAllowMsc, false>,
         [](Status status) { return status.allowMsc; }, DimWhenLocked},

        {QT_TR_NOOP("Soft"), ":/images/icons/chase_soft.png", QT_TR_NOOP("Soft Chase the playlist"), chase, Exclusive,
         call<Api::setPlaylistCrossfade, 100>, nullptr, nullptr, [](Status status) { return status.crossfade == 100; },
         0, "hardsoft"},
        {QT_TR_NOOP("Start"), ":/images/icons/smpte_run.png", "", timecode, Toggle, runClock<true>, zeroClock, nullptr,
         [](Status status) { return status.timecodeRunning; }, NeedsInternalClock | ReleaseIsUse},
        {QT_TR_NOOP("Pause"), ":/images/icons/smpte_pause.png", "", timecode, Toggle, runClock<false>, nullptr,
         runClock<false>, [](Status status) { return !status.timecodeRunning; }, NeedsInternalClock | ReleaseIsUse},
        {QT_TR_NOOP("Reset"), ":/images/icons/smpte_internal_reset.png", "", timecode, Momentary, resetClock, nullptr,
         nullptr, nullptr, NeedsInternalClock | ReleaseIsUse},
        {QT_TR_NOOP("Reset Time"), ":/images/icons/smpte_reset.png", "", timecode, Momentary, nullptr, nullptr, nullptr,
         nullptr, NeedsInternalClock | DimWhenLocked | ReleaseIsUse},
        {QT_TR_NOOP("Edit Lock"), ":/images/icons/lock.png", QT_TR_NOOP("Lock this playlist for editing"), timecode,
         Toggle, call<Api::setPlaylistLocked, true>, nullptr, call<Api::setPlaylistLocked, false>,
         [](Status status) { return status.locked; }, ReleaseIsUse},
        {QT_TR_NOOP("Is Chase"), ":/images/icons/chase_bounce.png", QT_TR_NOOP("Make this playlist a chase"), timecode,
         Toggle, makeChase, nullptr, changeFlags<ChaseFlag::chase>, hasFlag<ChaseFlag::chase>, DimWhenLocked},
        {QT_TR_NOOP("Auto Run"), ":/images/icons/auto_run.png",
         QT_TR_NOOP("Automatically run this playlist on startup"), timecode, Toggle,
         call<Api::setPlaylistAutoRun, true>, nullptr, call<Api::setPlaylistAutoRun, false>,
         [](Status status) { return status.autoRun; }, DimWhenLocked},
        {QT_TR_NOOP("Reset On Release"), ":/images/icons/reset_on_rel.png",
         QT_TR_NOOP("Go to top of playlist on release"), timecode, Toggle, call<Api::setPlaylistResetOnRelease, true>,
         nullptr, call<Api::setPlaylistResetOnRelease, false>, [](Status status) { return status.resetOnRelease; },
         DimWhenLocked | ReleaseIsUse},
    };
    // Catches a missing or surplus row, but not two rows in the wrong order. A function added
    // after ResetOnRel must replace it here.
    static_assert(std::size(rows) == static_cast<std::size_t>(Function::ResetOnRel) + 1);
    return rows[static_cast<int>(function)];
}

Softkey::Legend PlaybackSoftkey::legendOf(const Row& row) {
    // The translation happens once, when the key is built, so a key keeps the language of that
    // moment.
    return {tr(row.label), row.icon, tr(row.help), row.kind, row.radioGroup, tr(row.category)};
}

// The base is built before function_, hence the row is looked up from the parameter.
PlaybackSoftkey::PlaybackSoftkey(Function function, int side, QObject* parent)
    : Softkey(legendOf(rowOf(function)), parent), function_(function), side_(side) {}

// Asked anew for each action and refresh, never stored, so the key follows whichever playlist its
// side holds at the moment.
int PlaybackSoftkey::playlist() const { return playbackState().playlistIndex(side_ != 0); }

void PlaybackSoftkey::performDownAction() {
    const Row& row = rowOf(function_);
    if (row.press != nullptr) row.press(playlist());
    // Tap Sync and Reset Time have no press in their rows, because they need the key itself: one
    // its tempo, the other its signal.
    if (function_ == Function::TapSync) tap();
    if (function_ == Function::TimecodeResetTime) emit keyDown();
    if ((row.traits & PressIsNoUse) == 0) emit softkeyUsed(this);
}

// Has no fallback to the plain press: without a shifted action the key only reports its use.
// PressIsNoUse does not count here.
void PlaybackSoftkey::performShiftDownAction() {
    if (const Action action = rowOf(function_).shiftedPress) action(playlist());
    emit softkeyUsed(this);
}

void PlaybackSoftkey::performUpAction() {
    const Row& row = rowOf(function_);
    if (row.release != nullptr) row.release(playlist());
    if ((row.traits & ReleaseIsUse) != 0) emit softkeyUsed(this);
}

// Sets the rate once the taps form a beat, so the first two taps after a long pause change
// nothing. Taps 500 ms apart give 120000 / (500 + 500) = 120 beats per minute at the third tap,
// and each further steady tap corrects the rate.
void PlaybackSoftkey::tap() {
    const std::optional<int> rate = tempo_.tap();
    if (!rate) return;
    PlaylistApi::setPlaylistRate(playlist(), *rate);
    const auto state = PlaylistApi::playlistRunState(playlist());
    // Go is sent on the beat only to a playlist that is running or on cue; in other states the tap
    // changes nothing but the rate.
    if (state == RunState::running || state == RunState::onCue) PlaylistApi::playlistGo(playlist());
}

void PlaybackSoftkey::updateButton(GraphicsButton* button) {
    const Row& row = rowOf(function_);
    // Keys with nothing to show, such as Go or Step Fwd, skip the status query, which would
    // otherwise run at every refresh. Pause / Back has neither a lit test nor traits but does
    // change its icon, so it must be let through.
    if (row.isLit == nullptr && row.traits == 0 && function_ != Function::PauseBack) return;
    const PlaylistStatus status = PlaylistApi::playlistStatus(playlist());
    // Silent, as otherwise a key that goes dark would run its release: with 4x pressed while 2x is
    // lit, 2x would set the factor back to 1.
    if (row.isLit != nullptr) button->setDown(row.isLit(status), true);
    if ((row.traits & NeedsTimecode) != 0) button->setVisible(status.timecodeSource != TimecodeSource::none);
    // Relies on the order of TimecodeSource, in which the internal clocks stand at the end, from
    // firstInternal on.
    if ((row.traits & NeedsInternalClock) != 0)
        button->setVisible(status.timecodeSource >= TimecodeSource::firstInternal);
    if ((row.traits & DimWhenLocked) != 0) {
        // Whoever learns timecode can always end that.
        const bool isRefused = status.locked && !(function_ == Function::MTCLearn && status.mtcLearn);
        // Set in both cases, so that the key recovers by itself at the first refresh after the
        // playlist is unlocked.
        button->setEnabled(!isRefused);
        button->setOpacity(isRefused ? lockedOpacity : 1);
    }
    if (function_ == Function::PauseBack) {
        // The icon tells what a press will do: pause while the playlist runs, go back otherwise.
        button->setPixmap(ui::icon(status.runState == RunState::running ? ":/images/icons/pause.png" : row.icon));
    }
    if (function_ == Function::TimecodeResetTime) {
        const QTime start = timeOfDay(status.timecodeTime);
        button->setText(timecodeText(start));
    }
}
