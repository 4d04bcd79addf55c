#include "library/LibraryFixtureClass.h"

int LibraryFixtureClass::GetPartIndex(PatchPart part) const {
    int others = static_cast<int>(part) - static_cast<int>(PatchPart::Intensity);
    for (int slot = 0; slot < partCount; ++slot) {
        const bool isIntensity = partFamilies[static_cast<std::size_t>(slot)] == intensityFamily;
        if (part == PatchPart::Intensity ? isIntensity : !isIntensity && --others == 0) return slot;
    }
    return -1;
}
