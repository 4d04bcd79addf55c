#pragma once

#include <QByteArrayView>
#include <array>
#include <cstdint>
#include <set>
#include <span>

#include "core/Handle.h"

/// Cuts the bytes of one MIDI input into messages; one may arrive in any number of pieces.
class MidiPortClass {
  public:
    using Message = std::span<const std::uint8_t>;

    /// Takes bytes off the front until a message is complete, which holds until the next call. Empty when the bytes
    /// are used up. A message of 32 bytes or more is dropped, and the bytes behind it too.
    Message NextMessage(QByteArrayView& bytes);

  private:
    bool IsComplete() const;

    std::array<std::uint8_t, 32> message_{};
    std::size_t length_ = 0;
    std::uint8_t runningStatus_ = 0;  ///< stands for the status byte that a sender leaves out
    std::uint8_t realTime_ = 0;       ///< a message of one byte, which leaves the one under way whole
};

/// The MIDI inputs: notes set variables, show control runs cue lists, and timecode drives the external clocks. They
/// outlive the shows. Guarded by the engine lock, which Feed takes itself.
class MidiInputClass {
  public:
    /// Acts on the bytes that came in on a port, counted from 0. Of more than 1023 at once the rest is dropped.
    void Feed(int port, QByteArrayView bytes);

    /// The notes of a channel, counted from 0, set the variables of the page from now on.
    void BindChannelPage(int channel, Handle page);
    void ClearBindings() { pagesOfChannels_ = {}; }

  private:
    void Dispatch(int port, MidiPortClass::Message message) const;
    void NoteToVariables(int channel, int note, bool isOn) const;

    std::array<MidiPortClass, 4> ports_;
    std::array<std::set<Handle>, 16> pagesOfChannels_;
};

inline MidiInputClass midiInput;
