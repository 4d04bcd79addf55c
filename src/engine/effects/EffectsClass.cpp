#include "effects/EffectsClass.h"

QString EffectsClass::Transfer(ShowFileStream& stream) {
    QString unused;
    stream(parentItem, attributeId, typeId, fixtureText, spareWord, unused, RowTable{storedValues}, Zeros{128});
    return stream.ErrorFor("Effect");
}
