#pragma once

#include <QString>
#include <cstdint>

class LibraryFixtureClass;

/// What scripts may name beside the attributes of the library.
enum PseudoAttribute : std::uint32_t {
    positionPair = 10001,
    colorTriple = 10002,
    fixtureNumber = 10003,
    argb = 10004,
};

/// The id of the attribute that a script calls so, in whatever letter case; 0 for none. A fixture's type, if there is
/// one, has its own names, and the ids that go with them.
std::uint32_t AttributeKindFromName(const QString& name, const LibraryFixtureClass* type);
