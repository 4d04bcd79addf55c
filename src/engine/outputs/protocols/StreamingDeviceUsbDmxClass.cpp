#include "outputs/protocols/StreamingDeviceUsbDmxClass.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {
constexpr int blockSize = 256;

class ChangeRecordWriter {
  public:
    /// A run lies within one block.
    void AddRun(int first, int count, std::uint8_t level) {
        constexpr int commandSize = 60;
        constexpr int recordSize = 3;
        constexpr int runMark = 0x80;
        const int block = first / blockSize * blockSize;
        const qsizetype used =
            commands.empty() || commands.back().firstChannel != block ? commandSize : commands.back().records.size();
        if (count == 1 && first == listEnd_ && used < commandSize) {
            ++commands.back().records[listCode_];
        } else {
            if (used + recordSize > commandSize) commands.push_back({block});
            QByteArray& records = commands.back().records;
            records.append(static_cast<char>(first));
            listCode_ = records.size();
            records.append(static_cast<char>(count > 1 ? runMark + count - 1 : 0));
        }
        commands.back().records.append(static_cast<char>(level));
        listEnd_ = count == 1 ? first + 1 : -1;
    }

    std::vector<DmxChangeRecords> commands;

  private:
    int listEnd_ = -1;        ///< the channel with which the last record, a list of levels, can go on
    qsizetype listCode_ = 0;  ///< where its code stands
};
}  // namespace

StreamingDeviceUsbDmxClass::StreamingDeviceUsbDmxClass() : StreamingDeviceClass({ProtocolType::ConsoleDmx, 4, 1s}) {}

void StreamingDeviceUsbDmxClass::SetLink(DmxPortLink* link) {
    const std::lock_guard guard(mutex_);
    link_ = link;
}

void StreamingDeviceUsbDmxClass::Send(const UniverseFrame& frame) {
    const std::lock_guard guard(mutex_);
    for (std::size_t port = 0; link_ != nullptr && port < frame.levels.bytes.size(); ++port) {
        if (!frame.levels.isChanged[port]) continue;
        link_->sendDMXData(frame.levels.bytes[port], static_cast<int>(port) * universeSize);
    }
}

std::vector<DmxChangeRecords> MakeChangeRecords(std::span<const std::uint8_t> levels) {
    constexpr int longestRun = 120;
    const int channels = std::min(static_cast<int>(levels.size()), 2 * universeSize);
    ChangeRecordWriter writer;
    for (int first = 0, end = 0; first < channels; first = end) {
        const std::uint8_t level = levels[static_cast<std::size_t>(first)];
        const int limit = std::min({channels, first + longestRun, (first / blockSize + 1) * blockSize});
        while (end < limit && levels[static_cast<std::size_t>(end)] == level) ++end;
        writer.AddRun(first, end - first, level);
    }
    return writer.commands;
}
