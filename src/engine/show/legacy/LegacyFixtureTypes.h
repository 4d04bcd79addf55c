#pragma once

#include <QString>

class LibraryFixtureClass;

/// The type that older shows know by that name; null when the name is unknown or the open library lacks the type.
const LibraryFixtureClass* FindLegacyFixtureType(const QString& name);
