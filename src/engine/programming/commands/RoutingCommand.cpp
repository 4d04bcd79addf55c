/*
 * Adds and deletes output routes from a typed line and renews the feedback beside it on each key.
 * ExecutePatchRouting takes the keys, remembers the protocol chosen last and waits for Enter on a
 * line without an active part. It then has AddRoute build one route from the typed range, protocol
 * and notes, or, once confirmed, has DeleteRoutes remove the routes whose numbers were typed. A
 * route that isn't added leaves the line unexecuted.
 */
#include "core/Dmx.h"
#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"
#include "programming/SessionClass.h"
#include "programming/commands/Commands.h"
#include "programming/line/ProtocolKeywords.h"

// The routes by which outputs reach the network.

namespace {
/// The protocol that was chosen last, on any surface; "At" names it again. Guarded by the engine lock.
const ProtocolKeyword* lastProtocol = protocolKeywords;

constexpr struct {
    TokenId token;
    RouteSource source;
} sources[] = {
    {TokenId::BlindOutput, RouteSource::Blind},
    {TokenId::LiveOutput, RouteSource::Live},
    {TokenId::LiveAndBlindOutput, RouteSource::LiveAndBlind},
    {TokenId::RouteDisabled, RouteSource::Disabled},
};

// The keyword table gives the name. For a device type that has no row there, the name of the
// protocol chosen last stands in.
QString NameOf(ProtocolType device) {
    const auto* const found = std::ranges::find(protocolKeywords, device, &ProtocolKeyword::device);
    return found == std::end(protocolKeywords) ? lastProtocol->name : found->name;
}

/// "7", or "7.100" for a route that begins within the universe.
QString FormatUniverse(std::int32_t channel) {
    // Channels count from 1 on through all universes, so 1 is taken off before dividing and put
    // back for showing. With 512 slots in a universe, 3073 gives "7", and 3172 gives slot 99
    // counted from 0, shown as "7.100".
    const int slot = (channel - 1) % universeSize;
    return QString::number((channel - 1) / universeSize + 1) + (slot == 0 ? "" : "." + QString::number(slot + 1));
}

/// Answers whether there is a new route.
bool AddRoute(CmdLineClass& line) {
    QString& target = line.session().GetProgrammer().feedback.target;
    RouteEntry route;
    // The row that comes first in the table wins if the line holds several of these tokens.
    const auto* const source = std::ranges::find_if(sources, [&](const auto& row) { return line.HasToken(row.token); });
    if (source == std::end(sources)) {
        target = "ERROR: No Range Specified";
    } else {
        // Both ends of the range are values of the one token behind the source's word: value 0 is
        // the first output, value 1 the last.
        const TokenLineClass& range = *line.FindLineWithToken(source->token);
        route.source = source->source;
        route.firstOutput = range.GetTokenValue(1, 0);
        route.lastOutput = range.GetTokenValue(1, 1);
    }
    const ProtocolKeyword* const protocol = FindProtocolKeyword(line);
    if (protocol == nullptr) return false;
    route.deviceStart = line.FindLineWithToken(protocol->token)->GetTokenValue(1);
    if (const TokenLineClass* const notes = line.FindLineWithToken(TokenId::RouteNotes); notes != nullptr) {
        if (notes->GetTokenCount() > 1) route.notes = notes->tokens()[1].typedText;
    }
    DeviceRouting* const device = outputDevices->FindDevice(protocol->device);
    if (device == nullptr) target += "ERROR: No Device";
    // A highest universe of 0 means no limit. The start is compared as a universe counted from 0:
    // with a limit of 4 and 512 slots, channel 2048 passes (2047 / 512 = 3) and 2049 is refused
    // (2048 / 512 = 4).
    const std::size_t highest = HighestUniverse(protocol->device);
    if (highest != 0 && (route.deviceStart - 1) / universeSize >= static_cast<int>(highest)) {
        target = "ERROR: Highest Universe Is " + QString::number(highest);
        return false;
    }
    // The device can still refuse the route. The message and the modified mark come after this, so
    // that they stand for a route that was really added.
    if (device == nullptr || !device->AddRoute(route)) return false;

    line.session().messageLog.Post(QString("Added Route: %1 thru %2 @ %3 %4")
                                       .arg(route.firstOutput)
                                       .arg(route.lastOutput)
                                       .arg(protocol->name, FormatUniverse(route.deviceStart)));
    target = " Routes: " + QString::number(device->routes().size());
    SetShowModified(true);
    return true;
}

void DeleteRoutes(CmdLineClass& line) {
    // The numbers move with the first route that goes; the ids don't.
    std::vector<std::int32_t> ids;
    for (const auto& [first, last] : line.lines().front().CollectRanges(TokenId::Number)) {
        // Typed numbers begin at 1, places at 0. The first number without a route ends the range:
        // with five routes, "3 thru 999" collects 3, 4 and 5 and stops at 6.
        for (int number = std::max(first, 1); number <= last; ++number) {
            const auto place = outputDevices->GetRouteAt(number - 1);
            if (place.device == nullptr) break;
            ids.push_back(place.route->id);
        }
    }
    for (const std::int32_t id : ids) {
        const auto [device, route] = outputDevices->FindRoute(id);
        if (device == nullptr) continue;  // named twice
        // The message reads the route, so it has to be made before RemoveRoute takes the route
        // away.
        line.session().messageLog.Post(QString("Deleted Route: %1 %2 thru %3 @ %4")
                                           .arg(NameOf(device->type))
                                           .arg(route->firstOutput)
                                           .arg(route->lastOutput)
                                           .arg(FormatUniverse(route->deviceStart)));
        device->RemoveRoute(id);
        SetShowModified(true);
    }
}
}  // namespace

void ExecutePatchRouting(CmdLineClass& line, TokenLineClass*) {
    ProgrammerBlock& programmer = line.session().GetProgrammer();
    const Key key = line.key();
    const auto* const chosen = std::ranges::find(protocolKeywords, key, &ProtocolKeyword::key);
    // A row with the default device type doesn't replace the remembered protocol.
    if (chosen != std::end(protocolKeywords) && chosen->device != ProtocolType()) lastProtocol = chosen;
    // This replaces the whole feedback on every key, so what AddRoute writes into the target
    // stands until the next key.
    programmer.feedback = {"---Patch Routing---", lastProtocol->name, {}};
    // At is turned into the key of the remembered protocol, as if the operator had pressed that.
    if (key == Key::At) return line.HandleKey(lastProtocol->key);
    if (key != Key::Enter || line.GetActiveLine() != nullptr) return;
    // Adding needs no confirmation; a line that begins with another token deletes, and waits for
    // Confirm.
    if (line.GetFirstTokenId() == TokenId::AddRoute) {
        if (AddRoute(line)) line.MarkExecuted();
    } else if (line.Confirm()) {
        DeleteRoutes(line);
        line.MarkExecuted();
    }
}
