/*
 * Checks CompileLibrary, which turns text files into the bytes of a library or returns an error,
 * and then the encoder pages of a finished library. The first test compiles one faulty text at a
 * time together with the built-in words. The second opens the library found without a show folder,
 * which fills global pools that it has to empty again at its end.
 */
#include <set>

#include "library/LibraryChoice.h"
#include "library/LibrarySupport.h"

TEST(LibraryCompiler, NamesTheLineThatIsWrong) {
    constexpr struct {
        const char* text;
        const char* error;
    } cases[] = {
        {"type 5 Generic Par \"8 bit\"\n1 Intensty\n", "2: there is no attribute \"Intensty\""},
        {"type 5 Nobody Par \"8 bit\"\n1 Intensity\n", "1: there is no maker \"Nobody\""},
        {"type 5 Generic Par\n", "1: a mode is missing"},
        {"type 5 Generic Par \"8 bit\n", "1: a quote has no end"},
        {"type 5 Generic Par A\n1 Red\n\n# a comment\ntype 5 Generic Par B\n1 Red\n", "5: this number is taken"},
        {"type 5 Generic Par A\n1 Red\n1 Green\n", "3: channel 1 is taken"},
        {"type 5 Generic Par A\n1+2 Red\n2 Green\n", "3: channel 2 is taken"},
        {"type 5 Generic Par A\n1+ Red\n", "2: a channel is written as 5, or as 5+6 when it has 16 bits"},
        {"type 5 Generic Par A\n", "1: the type has no channels"},
        {"type 5 Generic Par A\n1 Strobe\nat 0-300 Open\n", "3: \"300\" stands where a DMX value belongs, 0 to 255"},
        {"type 5 Generic Par A\n1 Strobe\nat 9 0 Open\nat 5 1\n",
         "4: \"5\" stands where a DMX value belongs, 10 to 255"},
        {"type 5 Generic Par A\n1 Gobo\nat 0 Nothing\n", "3: \"Gobo\" can't be \"Nothing\""},
        {"type 5 Generic Par A\n1 Pan\nat 0-9 0 90\nat 10-20 Tilt 0 90\n",
         "2: \"Pan\" and \"Tilt\" have no modes that tell them apart"},
        {"type 5 Generic Par A\n1 Pan\n2 Pan\n", "1: two channels do \"Pan\""},
        {"type 5 Generic Par A\n1 Pan 0 90 far\n", "2: \"far\" is not understood"},
        {"maker 1 Other\n", "1: this number is taken"},
        {"gels Nobody 9\n", "1: the console knows no gels of this maker"},
        {"color 900 Pale FFF\n", "1: a colour is written as RRGGBB, two hexadecimal digits for each"},
        {"lamp 5\n", "1: \"lamp\" is not understood"},
    };
    TestFolder folder;
    const QString path = folder.path("types.txt");
    for (const auto& [text, error] : cases) {
        WriteWholeFile(path, text);
        QByteArray library;
        // The words go first, as the texts build on makers and attributes defined there. Each case
        // overwrites the same file, so the path in the message stays the same.
        EXPECT_EQ(CompileLibrary(libraryWords + QStringList(path), library), path + ":" + error) << text;
        EXPECT_TRUE(library.isEmpty());
    }
}

TEST(LibraryCompiler, PutsEveryAttributeOnAnEncoder) {
    openFixtureLibrary(FindFixtureLibrary({}));
    libraryFixturePool->ForEach([](const LibraryFixtureClass& type) {
        // Begins with the type's attributes and strikes out those that a page offers; what remains
        // can't be reached by an encoder. Intensity and Alpha need none.
        std::set<std::uint32_t> missing(type.fixtureAttributes.begin(), type.fixtureAttributes.end());
        missing.erase(intensityId);
        missing.erase(alphaId);
        std::set<std::pair<std::uint32_t, int>> taken;
        for (const auto& [key, page] : type.encoderPages) {
            for (const std::uint32_t id : page.attributeIds) missing.erase(id);
            // Also true for a page without conditions. Only pages that are shown unconditionally
            // are compared, since two of them with the same family and number would hide one
            // another.
            if (std::ranges::all_of(page.conditions, [](const auto& condition) { return condition.terms.empty(); })) {
                EXPECT_TRUE(taken.insert({page.family, page.page}).second) << "nobody gets to the second";
            }
        }
        // The message is put together only on failure, so begin() is never read from an empty set.
        EXPECT_TRUE(missing.empty()) << type.model.toStdString() << " " << *missing.begin();
    });
    fixtureLibrary.reset();
    libraryFixturePool.reset();
}
