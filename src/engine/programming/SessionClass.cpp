/*
 * Keeps the state of one operator's session: the buffer worked in, the item that Update means, the
 * codes waiting for the screen, the selection and the pages. Much of it exists twice, and
 * GetProgrammer picks the live or the blind half by the current buffer at the moment of the call.
 * PickItem and NoteRecorded set what FindItemToUpdate later weighs against the cue on stage. The
 * key queue has a mutex of its own, and the search for selected fixtures is cached behind stamps
 * that tell when it is out of date.
 */
#include "programming/SessionClass.h"

#include <algorithm>
#include <utility>

#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "records/ShowSettings.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"

namespace {
constexpr int messageLimit = 1001;
constexpr std::size_t keyLimit = 100;
}  // namespace

QString FormatFamilyFlags(std::uint8_t families) {
    constexpr char letters[] = "IPCGLSET";
    if (families == 0) return "Empty";
    if (families == 0xFF) return "All";
    QString text;
    for (int bit = 0; bit < 8; ++bit) {
        // Bit 0 is the first letter, so 0x05 gives "IC".
        if ((families >> bit & 1) != 0) text += letters[bit];
    }
    return text;
}

SessionClass::SessionClass(Handle handle) : messageLog(messageLimit) { state.handle = handle; }

void SessionClass::SwitchMode(Handle mode) {
    if (state.currentBuffer == mode) return;
    // Taken before the buffer changes, for the same call afterwards may give the other programmer.
    // If both are the same, its line is already empty when TakeOver would read it.
    CmdLineClass& before = GetProgrammer().commandLine;
    state.currentBuffer = mode;
    CmdLineClass& line = GetProgrammer().commandLine;
    line.Clear();
    if (!state.blindItem) line.TakeOver(before);
    before.Clear();
}

CueListClass* SessionClass::FindCueList(Handle wanted) {
    if (cueListPool == nullptr) return nullptr;
    CueListClass* const list = cueListPool->Find(wanted);
    // An unknown handle and a list marked free both lead to the first list.
    return list != nullptr && !list->isFree ? list : cueListPool->GetListByIndex(0);
}

void SessionClass::WorkWith(const CueListClass& list) { currentCueList = list.handle; }

// Forgets what was recorded and noted before, so that Update turns to this item.
void SessionClass::PickItem(Handle item, bool isWhole) {
    GetProgrammer().holdsTracked = false;
    GetProgrammer().recordedItem = {};
    GetProgrammer().cueAtUpdate = {};
    GetProgrammer().heldBefore = {};
    state.GetProgrammer().pickedItem = item;
    state.GetProgrammer().holdsWholeItem = isWhole;
    state.GetProgrammer().released.Clear();
}

namespace {
/// On stage, of the playlist that has the recorded cue; none for a look.
Handle FindPresentCue(Handle recorded) {
    const CueListClass* const list = GetCueListOfCue(recorded);
    return list == nullptr ? Handle() : list->GetPlayedCue();
}
}  // namespace

void SessionClass::NoteRecorded(const RunItemWithAttributesClass& item) {
    // Blind work, and lists whose filter doesn't cover all families, leave the target of Update as
    // it is.
    if (state.IsBlind() || !HasAllFamilies(item.GetList()->filter)) return;
    // Has to come first, since PickItem clears the fields that are set next.
    if (state.live.pickedItem) PickItem(item.handle);
    live.recordedItem = item.handle;
    live.cueAtRecording = FindPresentCue(item.handle);
    // All that the programmer holds now counts as old; FindItemToUpdate asks later whether any of
    // it is left unchanged.
    live.heldBefore.Note(liveBuffer);
}

Handle SessionClass::FindItemToUpdate() const {
    const Handle picked = state.IsBlind() ? state.blind.pickedItem : state.live.pickedItem;
    if (state.IsBlind() || !live.recordedItem) return picked;
    const Handle present = FindPresentCue(live.recordedItem);
    // Recorded while cue 2 played, the item stays the target until the playlist plays another, say
    // 3. A playlist without a present cue has not gone on.
    if (present && present != live.cueAtRecording) return {};  // whoever goes on corrects another cue
    return picked || live.heldBefore.HasUntouched(liveBuffer) ? live.recordedItem : Handle();
}

void SessionClass::NoteRecording() {
    state.GetProgrammer().holdsWholeItem = false;
    state.GetProgrammer().isChanged = false;
    QueueKey(Key::Recorded, KeyEvent::Press);
}

void SessionClass::QueueKey(std::uint32_t code) {
    std::scoped_lock guard(keyMutex_);
    // At the limit the new code is dropped without notice and the waiting ones stay.
    if (keys_.size() < keyLimit) keys_.push_back(code);
}

void SessionClass::QueueKey(Key key, KeyEvent event) { QueueKey(CodeOf(key, event)); }

// The code has the wheel above the low byte and the steps in it, as a signed number: -3 is 0xFD. A
// move joins a waiting one of its wheel if the sum still fits: 100 and 20 become 120, but 50 more
// than 100 needs a code of its own. Joining works even when the queue is full.
void SessionClass::QueueWheelMove(int wheel, int steps) {
    const auto isOneByte = [](int value) { return value >= -128 && value <= 127; };
    const std::uint32_t code = CodeOf(Key::WheelMove, KeyEvent::Press) | static_cast<std::uint32_t>(wheel) << 8;
    steps = std::clamp(steps, -128, 127);
    std::scoped_lock guard(keyMutex_);
    for (std::uint32_t& waiting : keys_) {
        const int sum = static_cast<std::int8_t>(waiting) + steps;
        if ((waiting & ~0xFFU) != code || !isOneByte(sum)) continue;
        waiting = code | static_cast<std::uint8_t>(sum);
        return;
    }
    if (keys_.size() < keyLimit) keys_.push_back(code | static_cast<std::uint8_t>(steps));
}

std::vector<std::uint32_t> SessionClass::TakeKeys() {
    std::scoped_lock guard(keyMutex_);
    // Hands over the whole queue and leaves it empty in one step under the lock, so no code is
    // lost or taken twice.
    return std::exchange(keys_, {});
}

void SessionClass::RememberSelection() {
    const std::pair current(state.GetOutputBuffer(), state.selectionStamp);
    // The buffer is compared too, for an equal stamp in another buffer is another selection. The
    // exchange notes the present pair whether or not it differs.
    if (std::exchange(remembered_.selection, current) != current) ::RememberSelection(state);
}

void SessionClass::SaveSelection() {
    std::vector<Handle>& saved = GetProgrammer().savedSelection;
    saved.clear();
    for (const FixtureClass* fixture : GetSelectedFixtures(state.GetOutputBuffer())) saved.push_back(fixture->handle);
}

bool SessionClass::EndFinishedSelection() {
    if (!std::exchange(GetProgrammer().isSelectionFinished, false)) return false;
    // Before the deselection, after which there would be nothing to remember.
    RememberSelection();
    DeselectAllFixtures(state.GetOutputBuffer());
    return true;
}

void SessionClass::BeginNewSelection() {
    if (EndFinishedSelection()) GetProgrammer().commandLine.Clear();
}

// Searches the pool only when the last result no longer holds. The handles found are tested again
// each time, as well as the stamps and the buffer; a result without any fixture holds for as long
// as those stay.
const SessionClass::FoundFixtures& SessionClass::FindSelectedFixtures() {
    FoundFixtures& found = remembered_.found;
    if (fixturePool == nullptr) return found = {};
    const Handle buffer = state.GetOutputBuffer();
    const auto isSelected = [buffer](Handle handle) {
        const FixtureClass* const fixture = fixturePool->GetFixture(handle.fixtureNumber());
        return fixture != nullptr && fixture->TestSelectFlags(buffer, ValueFlag::Selected);
    };
    const std::array stamps = {state.selectionStamp, patchStamp};
    const bool isKnown = found.stamps == stamps && found.buffer == buffer &&
                         (!found.first || isSelected(found.first)) &&
                         (!found.firstWithType || isSelected(found.firstWithType));
    if (isKnown) return found;
    found = {stamps, buffer, {}, {}};
    Handle dimmer;  // of one type are most, which is looked up once
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        if (!fixture->TestSelectFlags(buffer, ValueFlag::Selected)) continue;
        if (!found.first) found.first = fixture->handle;
        // A type without encoder pages was already seen, so another fixture of it can't improve
        // the result.
        if (dimmer && fixture->libraryType == dimmer) continue;
        const LibraryFixtureClass* const type = fixture->GetType();
        if (type == nullptr) continue;
        // A dimmer before the moving lights would leave the encoders empty.
        const bool canTurn = !type->encoderPages.empty();
        // One with encoder pages replaces an earlier one without: with dimmers 1 and 2 and a
        // moving light 10 selected, first is 1 and firstWithType is 10. The search can then end,
        // for first was set on the way.
        if (canTurn || !found.firstWithType) found.firstWithType = fixture->handle;
        if (canTurn) break;
        dimmer = fixture->libraryType;
    }
    return found;
}

FixtureClass* SessionClass::FindSelectedFixture() {
    return PtrMapClass::Find(fixturePool, FindSelectedFixtures().first);
}
FixtureClass* SessionClass::FindSelectedFixtureWithType() {
    FixtureClass* const fixture = PtrMapClass::Find(fixturePool, FindSelectedFixtures().firstWithType);
    // The type is asked for again, because what is remembered is a handle and not the type itself.
    return fixture != nullptr && fixture->GetType() != nullptr ? fixture : nullptr;
}

LookPageClass* SessionClass::GetLookPage() const {
    const bool isInLook = IsEditingLook();
    if (lookPagePool == nullptr) return nullptr;
    LookPageClass* const page = lookPagePool->Find(isInLook ? lookEditPage : panelPage);
    // Only the panel falls back to the first page; while a look is edited, a missing page gives
    // null.
    return page == nullptr && !isInLook ? lookPagePool->FindFirstPage() : page;
}

int SessionClass::GetButtonWingPage(int wing) const {
    return wing >= 0 && wing < std::ssize(remembered_.buttonWingPages)
               ? remembered_.buttonWingPages[static_cast<std::size_t>(wing)]
               : 0;
}

void SessionClass::SetButtonWingPage(int wing, int page) {
    if (showSettings == nullptr || wing < 0 || wing >= std::ssize(remembered_.buttonWingPages)) return;
    const auto bank = static_cast<std::size_t>(wing);
    // Each wing has its own list in the show, and a page outside it becomes 0, even if the list is
    // empty.
    remembered_.buttonWingPages[bank] = page >= 0 && page < std::ssize(showSettings->paletteLists[bank]) ? page : 0;
}

ButtonWingPage* SessionClass::FindButtonWingPage(int wing) {
    if (showSettings == nullptr || wing < 0 || wing >= std::ssize(remembered_.buttonWingPages)) return nullptr;
    SetButtonWingPage(wing, GetButtonWingPage(wing));  // the show may have fewer now
    const auto bank = static_cast<std::size_t>(wing);
    std::vector<ButtonWingPage>& pages = showSettings->paletteLists[bank];
    // Page 0 is no proof of an entry, so an empty list is caught before the index is used.
    return pages.empty() ? nullptr : &pages[static_cast<std::size_t>(remembered_.buttonWingPages[bank])];
}
