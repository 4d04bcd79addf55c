#pragma once

#include <QString>

/// Of shows in the older format, a flat stream of tagged sections.
inline constexpr char legacyShowExtension[] = ".krd";

/// Closes the open show and makes a new one, which has no path, from the patch, the cue lists and the function bar of
/// such a file. Returns an error text; what was read before the error stays. A file that is missing or empty gives just
/// the new show. Takes the engine lock.
QString ImportLegacyShow(const QString& path);
