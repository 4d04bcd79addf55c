/*
 * Checks the stored form of an effect and that the pool hands out a clean one when it uses the
 * same memory again.
 */
#include "RecordSupport.h"
#include "effects/EffectsClass.h"

TEST(Effect, IsStoredWithItsOwnerAndValues) {
    EffectsClass effect;
    effect.parentItem = Handle(0x7F000002);
    effect.attributeId = 28;
    effect.typeId = 0x03000005;
    effect.fixtureText = "1/5+8";
    effect.spareWord = -2;
    effect.storedValues.SetKey(0x0A000001, {50000});
    // The bytes are written out by hand. A field stored in another order or width would fail here,
    // even if reading and writing still agreed with each other.
    const QByteArray body = QByteArray::fromHex("0200007f 1c000000 05000003 0500") + "1/5+8" +
                            QByteArray::fromHex("feffffff 0000 02000000 01000000 01000000 0100000a 50c30000") +
                            QByteArray(128, '\0');
    EXPECT_EQ(WriteBody(effect), body);
    ExpectRoundTrip<EffectsClass>(body);
}

TEST(Effect, HandsNothingDownToTheNextOne) {
    MapEffectsClass pool(10, Handle(0x04000001));
    EffectsClass* const effect = pool.Allocate();
    effect->storedValues.SetKey(0x0A000001, {50000});
    effect->fixtureText = "1";
    pool.Remove(effect->handle);
    pool.PurgeDeleted();
    // The pool has to give back the same object, or the two checks after this would prove nothing
    // about what it keeps.
    ASSERT_EQ(pool.Allocate(), effect);
    EXPECT_TRUE(effect->storedValues.IsEmpty());
    EXPECT_EQ(effect->fixtureText, "");
}
