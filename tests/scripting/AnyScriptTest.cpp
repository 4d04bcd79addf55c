/*
 * Feeds random calls of the KX and API tables to a running show and checks that light levels stay
 * in range. The constructor asks Lua for the function names; the test then seeds the generator,
 * runs 100 calls per seed with clock ticks between them, checks the levels and releases what
 * plays. Finally it reopens the show. The text of the calls is kept so that a failure can print
 * what led to it.
 */
#include <random>

#include "AutomatedShow.h"
#include "core/Level.h"

namespace {
QStringList Words(const char* text) { return QString(text).split('|'); }

/// Calls of every function with arguments that others may take.
class AnyScript : public AutomatedShow {
  protected:
    AnyScript() {
        Run("API.SetFixtureType(101, 'Generic', 'LED RGB', '8 bit') API.PatchFixture(101, 201)");
        // The names are sorted because pairs() walks a table in no fixed order; without that, a
        // seed would not pick the same functions again.
        functions_ = Words(Run("local names = {} for _, api in ipairs({'KX', 'API'}) do for name in pairs(_G[api]) do "
                               "if not name:find('^System') then names[#names + 1] = api .. '.' .. name end end end "
                               "table.sort(names) print(table.concat(names, '|'))")
                               .c_str());
    }

    std::string Next() {
        const QString& function = Pick(functions_);
        QStringList arguments;
        // The ending fits both GetProperty and SetProperty. They get a kind, two texts and a
        // property first, as purely random arguments would rarely get past the first checks.
        if (function.endsWith("etProperty")) arguments = {Pick(kinds), Pick(texts), Pick(texts), Pick(properties)};
        // Adds none to four further arguments, so calls with too few or too many occur as well.
        for (auto count = random() % 5; count > 0; --count) arguments += Pick(random() % 2 == 0 ? texts : numbers);
        return (function + "(" + arguments.join(", ") + ")\n").toStdString();
    }

    std::mt19937 random;

  private:
    const QString& Pick(const QStringList& list) { return list[static_cast<qsizetype>(random()) % list.size()]; }

    QStringList functions_;
    const QStringList kinds = Words(
        "'cue'|'cuelist'|'look'|'lookpage'|'fixture'|'output'|'variable'|'variablepage'|'system'|'attribute'|'effect'");
    const QStringList properties = Words(
        "'number'|'name'|'label'|'timems'|'followtimems'|'link'|'printlevels'|'level'|'rate'|'priority'|'macro'|"
        "'input'|'patch'|'value'|'type'|'bumpmode'|'locked'");
    const QStringList texts = Words(
        "'1 Main'|'Playlist 1'|'Stage'|'Inputs'|'*'|'#1'|'#1/5'|'1'|'1/9'|'101'|'50%'|'+10%'|''|'intensity'|'color a'|"
        "'live'|'blind'|'E12'|'E1.31'|'merge'|'IPC'|'+DVLS'|'M1,B12,Stage'|'{cue}5{enter}'|'{record}{cue}3{enter}'|"
        "'{release}{record}'|'{del}{cue}1{enter}'|'2@50{enter}'|'ü\\0x'|{1, 'x'}|true|nil");
    const QStringList numbers = Words(
        "0|1|2|3|-1|0.5|1.001|100|101|255|512|513|32768|1e6|2147483647|-2147483648|4294967295|1e300|0/0|1/0|-1/0");
};
}  // namespace

/// TESSARY_SCRIPT_SEEDS=3000 writes more of them.
TEST_F(AnyScript, LeavesASoundShow) {
    // An unset variable reads as 0, so 100 is the least number of seeds.
    const int seeds = std::max(qEnvironmentVariableIntValue("TESSARY_SCRIPT_SEEDS"), 100);
    const TestFolder folder;
    for (int seed = 1; seed <= seeds; ++seed) {
        random.seed(static_cast<unsigned>(seed));
        std::string calls;
        for (int i = 0; i < 100; ++i) {
            const std::string call = Next();
            Run(call);
            calls += call;
            if (i % 3 == 0) Tick();
        }
        fixturePool->ForEach([&](const FixtureClass& light) {
            const int level = Value(light.number());
            EXPECT_TRUE(level >= 0 && level <= fullLevel)
                << "seed " << seed << ": " << light.number() << " at " << level << "\n"
                << calls;
        });
        Run("API.ReleaseAll() API.PlaylistRelease('*')");
    }
    ReopenShow(folder);
}
