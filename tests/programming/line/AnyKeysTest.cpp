#include <random>
#include <sstream>

#include "effects/EffectOperations.h"
#include "playback/PlaybackLinks.h"
#include "playback/undo/SavedItems.h"
#include "programming/TypingOperator.h"
#include "programming/line/EnablePredicates.h"

// Somebody types half a line, changes his mind and types on, without a look at the line, or forgets an Enter and types
// the command again. Nothing is recorded, deleted
// or lit that he hasn't ended by Enter, and Undo takes back exactly that. Now and then a macro types in between.

namespace {
class AnyKeysTest : public TypingOperator {
  protected:
    /// Fixture 10 + n is in cue n and look n, for n from 1 to 4; the last has an effect. Another list plays fixture 15.
    void MakeShow() {
        NewShow();
        Type("1 Thru 3 At 50 Enter Record Group 5 Enter");
        LetGo();
        for (const std::string number : {"1", "2", "3", "4"}) {
            Type("1" + number + " At " + number + "0 Enter");
            if (number == "4") StartEffectOnSelection(session().state, EffectType::Wave, intensityId);
            Type("Record Look " + number + " Enter Record Cue " + number + " Enter");
            LetGo();
        }
        Type("Goto 0 At 0 Enter");
        LetGo();
        const Handle first = std::exchange(session().currentCueList, cueListPool->CreateList("Other")->handle);
        Type("15 At 50 Enter Record Cue 1 Enter Record Cue 2 Enter");
        LetGo();
        if (random_() % 2 == 0) session().currentCueList = first;
        if (random_() % 3 == 0) session().state.currentBuffer = blindBuffer;  // behind the pin
        Press(Key::ClearLine);
    }
    static bool IsItemNamed() { return (NamesItem(line()) || IsGroupOrLookRecallLine(line())) && !line().isExecuted(); }
    /// Keys that neither end a line nor answer a question.
    std::string TypeHalf(const std::string& next) {
        // clang-format off
        constexpr const char* words[] = {
            "1", "2", "3", "5", "7", ".", "Cue", "Look", "Group", "Color", "Record", "Update", "Delete",
            "Load", "Goto", "View", "Undo", "Redo", "Mark", "Time", "Delay", "Follow", "Snapshot", "Link", "Loop", "MIB",
            "CueOnly", "Down", "Delta", "State", "+Col", "Inhibitive", "RemDim", "Up", "Select", "Clear", "RunNext", "Exit",
            "AndFollow", "ColorTime",
        };
        // clang-format on
        constexpr const char* commands[] = {"Record", "Update", "Delete", "Load", "Goto", "View"};
        std::string half;
        for (std::size_t i = random_() % 6; i > 0; --i) {
            const std::string word = words[random_() % std::size(words)];
            // A command's key once more is an Enter, and "Cue 5 Record" needs none.
            const bool isWhole = IsItemNamed() && std::ranges::find(commands, word) != std::end(commands);
            if (half.find(word) != std::string::npos || next.starts_with(word) || isWhole) continue;
            Type(word);
            half += word + " ";
        }
        return half;
    }
    void TypeAmongMacros(const std::string& keys) {
        StoredMacroClass macro;
        macro.script = "KX.UIMacro('{clear}9@90{enter}')";
        std::istringstream words(keys);
        for (std::string word; words >> word;) {
            if (random_() % 8 == 0) runStoredMacro(macro, {});
            Type(word);
        }
    }
    static std::vector<SavedItem> Recorded() {
        std::vector<SavedItem> items;
        const auto add = [&](const auto& list) {
            for (int i = 0; i < list.GetItemCount(); ++i) items.emplace_back(*list.GetItem(i));
        };
        cueListPool->ForEach(add);
        lookPagePool->ForEach([&](const LookPageClass& looks) {
            if (!looks.systemPage) add(looks);
        });
        return items;
    }
    /// All but the fixture with the effect.
    static std::vector<int> RecordedLights() {
        std::vector<int> levels = Stage(15);
        levels.erase(levels.begin(), levels.begin() + 10);
        levels.erase(levels.begin() + 3);
        return levels;
    }

    std::mt19937 random_;
};
}  // namespace

TEST_F(AnyKeysTest, OnlyWhatEndsInEnterIsDoneAndCanBeUndone) {
    struct Command {
        std::string keys;
        RunItemListClass* list;
        int number;
        const char* undo;
    };
    const int first = std::max(qEnvironmentVariableIntValue("TESSARY_SEED"), 1);
    const int end = first + std::max(qEnvironmentVariableIntValue("TESSARY_SEEDS"), 10);
    for (int seed = first; seed < end && !HasFailure(); ++seed) {
        random_.seed(static_cast<unsigned>(seed));
        MakeShow();
        for (int round = 0; round < 12 && !HasFailure(); ++round) {
            const Command commands[] = {
                {"Record Cue 9 Enter", &list(), 9, "Undo Record Enter"},
                {"Record Cue 2 Enter Enter", &list(), 2, "Undo Record Enter"},
                {"Update Cue 2 Enter", &list(), 2, "Undo Update Enter"},
                {"Delete Cue 2 Enter Enter", &list(), 2, "Undo Delete Enter"},
                {"Record Look 9 Enter", &page(), 9, "Undo Record Enter"},
                {"Record Look 2 Enter Enter", &page(), 2, "Undo Record Enter"},
                {"Delete Look 2 Enter Enter", &page(), 2, "Undo Delete Enter"},
                {"8 At 80 Enter", nullptr, 0, ""},
            };
            const Command& command = commands[random_() % std::size(commands)];
            const std::vector<SavedItem> before = Recorded();
            const std::string half = TypeHalf(command.keys);
            std::string where = "seed " + std::to_string(seed) + ": " + half + "[" + text() + "] " + command.keys;
            ASSERT_TRUE(Recorded() == before) << where;
            // "Cue 2 Time 8 At 80" and "Cue 5 Record" are commands, too.
            if (IsItemNamed() || (command.list == nullptr && BeginsWithItem(line()))) Press(Key::ClearLine);
            const std::vector<int> stage = RecordedLights();
            const auto others = [&](std::vector<SavedItem> items, Handle meant) {
                std::erase_if(items, [=](const SavedItem& item) { return item.handle == meant; });
                return items;
            };
            const auto find = [&] {
                const RunItemClass* const item = command.list == nullptr
                                                     ? nullptr
                                                     : FindRunItem(command.list->GetItemHandle(
                                                           command.list->FindIndexAtOrBefore(command.number * 1000)));
                return item == nullptr || item->number != command.number * 1000 ? Handle() : item->handle;
            };
            const Handle meant = find();
            // An update would be done twice, and Undo takes back one.
            const bool canForgetEnter = command.list != nullptr && !command.keys.starts_with("Update");
            if (canForgetEnter && random_() % 4 == 0) {
                where += " again";
                TypeAmongMacros(command.keys.substr(0, command.keys.find(" Enter")));
            }
            if (random_() % 4 == 0) {
                where += " after a pause";
                Pass(2s);
            }
            TypeAmongMacros(command.keys);
            EXPECT_TRUE(others(Recorded(), find()) == others(before, meant)) << where;
            EXPECT_EQ(RecordedLights(), stage) << where;
            if (Recorded() == before) continue;
            Press(Key::ClearLine);  // the second of two recordings asks, and Undo would say no
            Type(command.undo);
            EXPECT_TRUE(Recorded() == before) << where << ", undone";
            EXPECT_EQ(RecordedLights(), stage) << where;
        }
        exitRequested = false;
    }
}
