/*
 * Turns the names of gels into codes and looks them up in the open library. Both ways of writing a
 * gel end in WithNumber, so they give the same code for the same gel.
 */
#include "library/GelCatalogue.h"

#include <algorithm>

#include "library/LibraryFileClass.h"

namespace {
// The maker fills the top byte and the number the bits below, so "L106" becomes 0x0300006A, and no
// valid code is 0.
constexpr GelCode rosco = 0x01000000, gam = 0x02000000, lee = 0x03000000, apollo = 0x04000000;

constexpr struct {
    const char* name;
    GelCode bits;
} makers[] = {{"Roscolux", rosco}, {"Roscolene", rosco}, {"Gam", gam}, {"Lee", lee}, {"Apollo", apollo}};

GelCode WithNumber(GelCode maker, const QString& digits) {
    constexpr std::uint32_t greatest = 100000;
    bool isNumber = false;
    const std::uint32_t number = digits.toUInt(&isNumber);
    // The conversion also accepts a leading plus sign or space, which the digit test turns away.
    // An empty text fails the conversion first, so front is not reached.
    const bool isCode = isNumber && digits.front().isDigit() && number <= greatest;
    return isCode ? maker | number : 0;
}
}  // namespace

GelCode GelCodeFromMakerAndCode(const QString& maker, const QString& code) {
    const auto known = std::ranges::find_if(makers, [&](const auto& entry) { return maker == entry.name; });
    return known == std::end(makers) ? 0 : WithNumber(known->bits, code);
}

GelCode GelCodeFromText(const QString& text) {
    if (text.size() < 2) return 0;
    const QChar letter = text.front().toUpper();
    const auto known = std::ranges::find_if(makers, [&](const auto& entry) { return letter == entry.name[0]; });
    return known == std::end(makers) ? 0 : WithNumber(known->bits, text.mid(1));
}

const GelEntry* FindGel(const QString& name) {
    if (fixtureLibrary == nullptr) return nullptr;
    const GelCode code = GelCodeFromText(name);
    const auto found = fixtureLibrary->gels.find(code);
    // The pointer leads into the library's own map, so it lasts no longer than the entry.
    return code == 0 || found == fixtureLibrary->gels.end() ? nullptr : &found->second;
}
