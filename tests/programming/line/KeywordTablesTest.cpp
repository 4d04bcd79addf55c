/*
 * Presses the keys of the keyword tables on a real console line and checks which keywords come to
 * stand there. KeywordWalk types short key sequences and gathers the table entries it sees in one
 * set, which grows over several modes of the session. At the end an entry must either be in that
 * set or have a reason in the list of exceptions, but not both. Entries are told apart by their
 * address, so the tables must stay in place throughout.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "core/ShowModified.h"
#include "programming/Console.h"
#include "programming/line/KeywordTables.h"

namespace {
/// Keywords that their own key doesn't put on the line.
constexpr struct {
    int command;  ///< its place among all
    int slot;
    std::string_view text;
    const char* reason;
} unreachable[] = {
    {0, 1, "Modify Effect", "leaves the line at once while no effect runs"},
    {0, 2, " FXParam ", "takes a running effect, as the tests of their editing have it"},
    {0, 3, " Position ", "behind At the key chooses a palette"},
    {0, 3, " Color ", "behind At the key chooses a palette"},
    {0, 3, " Gobo ", "behind At the key chooses a palette"},
    {0, 3, " Lens ", "behind At the key chooses a palette"},
    {0, 3, " Special ", "behind At the key chooses a palette"},
    {0, 3, " Look ", "behind At the screen offers the looks"},
    {6, 1, "Unpatch Fixture ", "an earlier command begins with the same keyword"},
    {11, 2, " Highlight", "of the two keys for it the console's stands for the other"},
    {12, 3, " Cue ", "slot 2 has the same key"},
    {12, 3, " Look ", "slot 2 has the same key"},
    {13, 2, "Undo", "never offered"},
    {13, 2, "Redo", "never offered"},
    {14, 2, " Undo ", "never offered"},
    {14, 2, " Redo ", "never offered"},
    {16, 2, " Undo ", "never offered"},
    {16, 2, " Redo ", "never offered"},
    {20, 7, " >> EXIT CANCELLED << ", "it clears the line at once"},
    {21, 2, "Undo", "the line becomes \"Release\" at once"},
    {22, 1, "Redo ", "the command's first keyword has the same key"},
};

/// Why the keyword cannot be reached; null when it can.
const char* WhyUnreachable(const KeywordEntry& keyword) {
    for (const auto& [command, slot, text, reason] : unreachable) {
        const auto entries = AvailableCommands()[static_cast<std::size_t>(command)].entries;
        // An entry's command is found by asking whose array its address lies in, so the caller
        // must pass the table's own entry and not a copy. Slot and text alone would not do: "Undo"
        // in slot 2 is listed for command 13 and for command 21, with different reasons.
        const bool isThere = &keyword >= entries.data() && &keyword < entries.data() + entries.size();
        // Of two keywords for the highlight the second is meant.
        if (isThere && keyword.slot == slot && keyword.displayText == text && keyword.keyCode != Key::HighlightOutput)
            return reason;
    }
    return nullptr;
}

/// Types the commands in every way that takes up to three keywords, and notes the keywords that came on the line.
class KeywordWalk {
  public:
    void Walk(const AvailCmdClass& command) {
        for (const KeywordEntry& first : command.entries) {
            // Relies on the table's order: the entries of slot 1 come first, and the loop ends at
            // the first entry of another slot.
            if (first.slot != 1) break;
            Type({first.keyCode}, 0);
            // The same key may open another command, and what is typed behind it would then say
            // nothing about this one.
            if (Console::line().command() != &command) continue;
            TryAll(command, {first.keyCode});
            for (const KeywordEntry& second : command.entries) {
                if (second.slot > 1) TryAll(command, {first.keyCode, second.keyCode});
            }
        }
    }
    std::set<const KeywordEntry*> reached;

  private:
    /// Presses the command's other keys behind these, with and without numbers between them.
    void TryAll(const AvailCmdClass& command, std::vector<Key> keys) {
        // Two bits, read from the lowest: 2 is binary 10, so the first key gets no number and the
        // second is followed by a 1. A third key gets none, as both bits are used up by then.
        for (const unsigned numbers : {0U, 1U, 2U, 3U}) {
            Type(keys, numbers);
            // Collected before anything more is typed, because IsEnabled judges the line as it
            // stands and Type clears that line for the next try.
            std::vector<Key> offered;
            for (const KeywordEntry& keyword : command.entries) {
                const bool isNew = keyword.slot > 1 && !reached.contains(&keyword);
                if (isNew && keyword.IsEnabled(Console::line())) offered.push_back(keyword.keyCode);
            }
            for (const Key key : offered) {
                keys.push_back(key);
                Type(keys, numbers);
                keys.pop_back();
            }
        }
    }
    /// Behind the first and the second key a number follows if its bit is set.
    void Type(const std::vector<Key>& keys, unsigned numbers) {
        CmdLineClass& line = Console::line();
        line.Clear();
        fixturePool->GetFixture(1)->Select(Console::session().state.GetOutputBuffer());
        for (const Key key : keys) {
            line.HandleKey({key, 4});
            // Looks after every key and before its number, so that a keyword counts even if a
            // later key replaces it.
            for (const TokenLineClass& part : line.lines()) reached.insert(&part.keyword);
            if ((numbers & 1) != 0) line.HandleKey(Key::Digit0 + 1);
            numbers >>= 1;
        }
    }
};

TEST(KeywordTables, EveryKeywordIsReachedByItsKey) {
    Console console(1);
    // Something to name for the keywords of attributes and palettes.
    LibraryFixtureClass& type = *libraryFixturePool->Allocate();
    LibraryTypeAttribute& pan = type.attributes[1];
    pan.name = "Pan";
    pan.id = 1;
    pan.ranges.resize(1);
    fixturePool->GetFixture(1)->libraryType = type.handle;
    console.session().currentAttribute = 1;
    lookPagePool->CreateList("Palettes")->filter = 62;  // whichever family the encoders hold
    console.session().live.encoderFamily = 4;

    std::vector<std::size_t> counts;
    for (const AvailCmdClass& command : AvailableCommands()) counts.push_back(command.entries.size());
    // Pins the order and size of the tables. The command numbers in the list of exceptions are
    // places in this order, so a command put in between shifts those behind it.
    EXPECT_THAT(counts, testing::ElementsAre(96, 24, 64, 26, 3, 14, 1, 1, 1, 2, 12, 52, 10, 16, 18, 26, 77, 9, 1, 1, 5,
                                             21, 4, 1));

    KeywordWalk walk;
    for (const Handle mode :
         {liveBuffer, blindBuffer, outputPatchMode, fixturePatchMode, routingMode, variablesMode, timeEventsMode}) {
        console.session().state.currentBuffer = mode;
        console.session().entryMode =
            mode == blindBuffer ? SessionClass::EntryMode::Time : SessionClass::EntryMode::Level;
        showModified = mode == liveBuffer;
        for (const AvailCmdClass& command : AvailableCommands()) walk.Walk(command);
    }
    for (const AvailCmdClass& command : AvailableCommands()) {
        for (const KeywordEntry& keyword : command.entries) {
            const char* const reason = WhyUnreachable(keyword);
            // Fails in both directions: for a keyword that is neither reached nor listed, and for
            // a listed one that can be reached after all.
            EXPECT_EQ(walk.reached.contains(&keyword), reason == nullptr)
                << '"' << keyword.displayText << "\", slot " << keyword.slot << ": "
                << (reason == nullptr ? "" : reason);
        }
    }
}
}  // namespace
