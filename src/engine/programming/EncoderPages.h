#pragma once

#include <array>
#include <cstdint>

#include "core/EngineClock.h"
#include "library/AttributeFamily.h"
#include "programming/keys/KeyCode.h"

class SessionClass;
struct LibraryEncoderPage;

// The four encoders hold a page of attributes, of one family and of the first selected fixture that has a type. Guarded
// by the engine lock.

/// What a programmer remembers of its encoders, beside their family.
struct EncoderKeys {
    std::array<int, 5> pages = {1, 1, 1, 1, 1};  ///< of each family the one in use
    std::uint8_t held = 0;                       ///< a bit for each encoder whose key is down
    std::array<EngineTime, 4> released{};        ///< when each key went up
};

/// The families that encoders can hold, in the order of their keys.
struct EncoderFamily {
    Key key;
    std::uint8_t family;
    const char* name;
};
inline constexpr EncoderFamily encoderFamilies[] = {
    {Key::Position, positionFamily, "Position"},
    {Key::Color, colorFamily, "Color"},
    {Key::Gobo, goboFamily, "Gobo"},
    {Key::Lens, beamFamily, "Lens"},
    {Key::Special, controlFamily, "Special"},
};

/// The page on the encoders. Where the fixture lacks the family or the page, the first that it has takes its place.
/// Null when no fixture is there to turn.
const LibraryEncoderPage* FindEncoderPage(SessionClass& session);
/// 0 for an encoder that turns nothing.
std::uint32_t GetEncoderAttribute(SessionClass& session, int encoder);
/// The same, but while effects are edited the id of a parameter.
std::uint32_t GetEncoderSubject(SessionClass& session, int encoder);

/// The key of a family brings it to the encoders; pressed again its next page, and with Shift the one before. Returns
/// the key that the command line goes on with.
Key ChooseEncoderFamily(SessionClass& session, Key key);

/// The key of an encoder names its attribute to the command line, and the wheel turns it while the key is down. Two
/// short presses are a tap. Returns the key that the command line goes on with.
Key HoldEncoderKey(SessionClass& session, int encoder, KeyEvent event);
void TapEncoderKey(SessionClass& session, int encoder);
/// Lets the screen offer the values of an attribute, for the key of its encoder.
void AskForValue(SessionClass& session, Key key, std::uint32_t attributeId);
