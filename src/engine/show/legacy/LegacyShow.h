#pragma once

#include <QByteArray>
#include <QString>

/// Of shows in the older format, a flat stream of tagged sections.
inline constexpr char legacyShowExtension[] = ".krd";

/// Why the contents of a file are no such show, judged by its head.
QString CheckLegacyShow(const QByteArray& contents);

/// Fills the open show, a new one, from the patch, the cue lists and the function bar of such a file. Returns an error
/// text; what was read before the error stays. Takes the engine lock.
QString ImportLegacyShow(const QByteArray& contents);
