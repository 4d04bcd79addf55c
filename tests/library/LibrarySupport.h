#pragma once

#include <gtest/gtest.h>

#include "LibraryCompiler.h"
#include "Support.h"
#include "library/LibraryFileClass.h"

/// The words that the built-in library defines.
inline const QStringList libraryWords = {"library/library.txt", "library/attributes.txt", "library/wheels.txt",
                                         "library/gels/lee.txt"};

/// Type 5, a moving light with a channel of each kind but colour. More channels may follow, from 6 on.
inline const QByteArray spotType =
    "type 5 Generic Spot A\n1 Pan -270 270\n2 Tilt -135 135\n3 Gobo\nat 0-9 Dots\nat 10-19 Open\n"
    "at 128-255 \"Gobo Spin\" -100 100\n4 Zoom 30 50\n5 Control\nat 0 \"No Function\"\nat 200 Reset\n";

/// A library with the words of the built-in one and fixture types of a test's own, written as there; open for as long
/// as the test has it.
class TestLibrary {
  public:
    explicit TestLibrary(const QByteArray& types) {
        const QString path = folder_.path("types.txt");
        WriteWholeFile(path, types);
        QByteArray contents;
        EXPECT_EQ(CompileLibrary(libraryWords + QStringList(path), contents), "");
        openFixtureLibrary(contents);
    }
    ~TestLibrary() {
        fixtureLibrary.reset();
        libraryFixturePool.reset();
    }
    static const LibraryFixtureClass& Type(int number) {
        return *libraryFixturePool->Find(Handle(0x1B000000 + static_cast<std::uint32_t>(number)));
    }

  private:
    TestFolder folder_;
};
