#pragma once

#include <QRgb>
#include <QString>
#include <unordered_map>

/// A colour filter of one of the makers whose gels the console knows.
struct GelEntry {
    int number = 0;  ///< of the colour in the fixture library
    QString maker;
    QString code;
    QString name;
    QRgb colour = 0;
};

/// Names a gel: the maker, and the number that the maker gave it. 0 names none.
using GelCode = std::uint32_t;
/// "Lee" and "106".
GelCode GelCodeFromMakerAndCode(const QString& maker, const QString& code);
/// "L106": the maker's first letter and the number.
GelCode GelCodeFromText(const QString& text);

using GelCatalogue = std::unordered_map<GelCode, GelEntry>;

/// The gel of a name such as "L106" in the open fixture library; null when there is none.
const GelEntry* FindGel(const QString& name);
