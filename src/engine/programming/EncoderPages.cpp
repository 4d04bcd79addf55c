/*
 * Works out which attributes the encoders turn, and answers the keys that choose a family or name
 * an encoder. FindEncoderPage is the base of it: a lookup that also writes the programmer's family
 * and page back when they don't suit the selected fixture. The key handlers can therefore just
 * step a page number and leave the correction to the next lookup. A press marks an encoder as held
 * and a release clears it, and two releases close together become a tap, which queues a request
 * for the screen.
 */
#include "programming/EncoderPages.h"

#include <algorithm>
#include <iterator>

#include "programming/EffectEditing.h"
#include "programming/SessionClass.h"
#include "values/FixtureClass.h"

using namespace std::chrono_literals;

namespace {
/// Where a family stands in the tables of the five; the first for none.
std::size_t IndexOf(std::uint8_t family) {
    const auto* const found = std::ranges::find(encoderFamilies, family, &EncoderFamily::family);
    return found == std::end(encoderFamilies) ? 0 : static_cast<std::size_t>(found - encoderFamilies);
}
}  // namespace

const LibraryEncoderPage* FindEncoderPage(SessionClass& session) {
    const Handle buffer = session.state.GetOutputBuffer();
    const FixtureClass* const fixture = session.FindSelectedFixtureWithType();
    if (fixture == nullptr) return nullptr;
    const LibraryFixtureClass& type = *fixture->GetType();
    ProgrammerBlock& programmer = session.GetProgrammer();
    const auto hasPages = [&type](const EncoderFamily& row) { return type.pageCounts[IndexOf(row.family)] > 0; };
    // Family 0 needs its own test, for IndexOf gives 0 for it as well and the pages of the first
    // row would be counted in its place.
    if (programmer.encoderFamily == 0 || !hasPages(encoderFamilies[IndexOf(programmer.encoderFamily)])) {
        const auto* const first = std::ranges::find_if(encoderFamilies, hasPages);
        if (first == std::end(encoderFamilies)) return nullptr;
        programmer.encoderFamily = first->family;
    }
    // A reference, so that the fallback below also corrects the remembered number. With pages 1 to
    // 3 and a wanted 4, the loop returns nothing, page 1 is given and 4 becomes 1: stepping past
    // the last page leads round to the first.
    int& wanted = programmer.encoders.pages[IndexOf(programmer.encoderFamily)];
    const LibraryEncoderPage* firstPage = nullptr;
    for (const auto& [key, page] : type.encoderPages) {
        if (page.family != programmer.encoderFamily || !fixture->Meets(page.conditions, buffer, true)) continue;
        if (page.page == wanted) return &page;
        if (firstPage == nullptr) firstPage = &page;
    }
    if (firstPage != nullptr) wanted = firstPage->page;
    return firstPage;
}

// The encoder counts from 0 and is used as an index without a check.
std::uint32_t GetEncoderAttribute(SessionClass& session, int encoder) {
    const LibraryEncoderPage* const page = FindEncoderPage(session);
    return page == nullptr ? 0 : page->attributeIds[static_cast<std::size_t>(encoder)];
}

std::uint32_t GetEncoderSubject(SessionClass& session, int encoder) {
    if (!session.IsEffectEditActive()) return GetEncoderAttribute(session, encoder);
    const EffectParameterDescriptor* const parameter = FindSlotParameter(session, encoder);
    return parameter == nullptr ? 0 : static_cast<std::uint32_t>(parameter->id);
}

// The key must be one of encoderFamilies, for the row that is found is used at once.
Key ChooseEncoderFamily(SessionClass& session, Key key) {
    ProgrammerBlock& programmer = session.GetProgrammer();
    const auto* const chosen = std::ranges::find(encoderFamilies, key, &EncoderFamily::key);
    programmer.commandLine.HandleKey(Key::FinishValue);
    session.isFanning = session.isEditingEffects = false;
    if (programmer.encoderFamily == chosen->family) {
        int& page = programmer.encoders.pages[IndexOf(chosen->family)];
        // Only the lower end is held here, at 1; FindEncoderPage deals with a number that is too
        // high.
        page = std::max(page + (session.isShiftHeld ? -1 : 1), 1);
    } else {
        programmer.encoderFamily = chosen->family;
        // Keys still down belonged to the old family; with their bits gone, their release does
        // nothing.
        programmer.encoders.held = 0;
    }
    if (session.entryMode == SessionClass::EntryMode::Level) return key;
    // Relies on the time keys following each other in the order of the table: the second row,
    // Color, gives PositionTime + 1.
    return Key::PositionTime + static_cast<int>(IndexOf(chosen->family));
}

Key HoldEncoderKey(SessionClass& session, int encoder, KeyEvent event) {
    constexpr auto doublePress = 500ms;
    ProgrammerBlock& programmer = session.GetProgrammer();
    const auto bit = static_cast<std::uint8_t>(1 << encoder);
    const bool wasHeld = (programmer.encoders.held & bit) != 0;
    const std::uint32_t attribute = GetEncoderAttribute(session, encoder);
    if (event == KeyEvent::Press) {
        // Cleared at the first press only, so that a set flag at the release means that something
        // was done while the key was down.
        if (!wasHeld) programmer.isSelectionFinished = false;
        programmer.encoders.held |= bit;
        if (session.IsEffectEditActive()) return ChooseEffectParameter(session, encoder);
        if (attribute == 0) return Key::None;
        session.currentAttribute = attribute;
        return session.entryMode == SessionClass::EntryMode::Level ? Key::AttributeValue : Key::AttributeTime;
    }
    if (!wasHeld) return Key::None;
    programmer.encoders.held &= static_cast<std::uint8_t>(~bit);
    const EngineTime now = GetEngineTimeMs();
    // The time between two releases counts, not between presses: 1000 and 1400 ms make a tap. The
    // stamp is replaced before TapEncoderKey, which clears it again so that a third release
    // doesn't make another tap.
    const EngineTime last = std::exchange(programmer.encoders.released[static_cast<std::size_t>(encoder)], now);
    if (now - last <= doublePress) TapEncoderKey(session, encoder);
    if (programmer.isSelectionFinished) programmer.commandLine.HandleKey(Key::FinishValue);  // the wheel set the value
    return Key::None;
}

void TapEncoderKey(SessionClass& session, int encoder) {
    session.GetProgrammer().encoders.released[static_cast<std::size_t>(encoder)] = {};
    const std::uint32_t attribute = GetEncoderSubject(session, encoder);
    if (attribute == 0) return;
    // Each encoder has two neighbouring key codes, the first with Shift and the second without:
    // encoder 2 gives Encoder1 + 4 or + 5.
    AskForValue(session, Key::Encoder1 + (2 * encoder + (session.isShiftHeld ? 0 : 1)), attribute);
}

void AskForValue(SessionClass& session, Key key, std::uint32_t attributeId) {
    session.QueueKey(key, KeyEvent::Press);
    session.QueueKey(attributeId);
    session.QueueKey(key, KeyEvent::Release);
}
