/*
 * Puts the items of a chase in playing order and moves through them, one per cycle. The state is a
 * ChaseOrder in the effect's instance data: PrepareCycle empties it, BeginCycle steps through it
 * or fills it anew at the end of a round, and OverrideCycle takes the period from the item it
 * stands on. OnParameterChange only raises flags that make a later step start over.
 */
#include <algorithm>
#include <cmath>

#include "core/Random.h"
#include "effects/EffectHostServices.h"
#include "effects/types/BuiltInTypes.h"
#include "effects/types/CommonParameters.h"

using namespace Fx;

namespace {
/// Any order that doesn't begin with the item that was just played.
void Shuffle(std::vector<Handle>& order, Handle played) {
    const int last = static_cast<int>(order.size()) - 1;
    // Each place gets a random one of the items not yet placed. For an empty order last is -1, so
    // nothing is touched.
    for (int i = 0; i < last; ++i) std::iter_swap(order.begin() + i, order.begin() + RandomIntBetween(i, last));
    if (last > 0 && order.front() == played) std::iter_swap(order.begin(), order.begin() + RandomIntBetween(1, last));
}
}  // namespace

ChaseBaseClass::ChaseBaseClass() {
    using Kind = EffectParameterDescriptor::Kind;
    constexpr auto itemNumbers = InSteps(1000, 100000000);
    // These are taken over unchanged. Parameters that differ for a chase are given below instead,
    // such as TimeMax with a default of 10000 rather than 5000, and Idle with two options rather
    // than nine.
    AddParameters(
        SomeCommonParameters({Cycle, Rate, RateMin, RateMax, Time, TimeMin, IdleTime, IdleRate, Count, ReleaseTime}));
    // clang-format off
    AddParameters({
        OptionParameter(Order, "Order",
                        {{Forward, "Forward"}, {Backward, "Backward"}, {Bounce, "Bounce"}, {RandomOrder, "Random"}}),
        {Kind::Options, Source, "Source", FromLookPage, {}, {}, {{FromCueList, "Cue List"}, {FromLookPage, "Look Page"}}},
        {Kind::CueList, CueList, "Cue List", 0, {}, When(Source, {FromCueList})},
        {Kind::LookPage, LookPage, "Look Page", 0, {}, When(Source, {FromLookPage})},
        OptionParameter(Items, "Items", {{AllItems, "All"}, {ItemRange, "Range"}}),
        NumericParameter(FirstItem, "Start", 1000, itemNumbers, When(Items, {ItemRange})),
        NumericParameter(LastItem, "End", 5000, itemNumbers, When(Items, {ItemRange})),

        NumericParameter(TimeMax, "Max", 10000, upToAnHour, When(Cycle, {RandomTime})),
        OptionParameter(Idle, "Idle", {{IdleNone, "None"}, {IdleValue, "Value"}}),
        OptionParameter(Size, "Size", {{Scale, "Scale"}}),
        NumericParameter(Scale, "Size", 100000, upToFull, When(Size, {Scale})),
        OptionParameter(Duration, "Duration",
                        {{Continuous, "Continuous"}, {Count, "Count"}, {DurationTime, "Time"}, {Fx::CueTime, "Cue Time"},
                         {ActiveCue, "Active Cue"}}),
        NumericParameter(DurationTime, "Time", 30000, upToAnHour, When(Duration, {DurationTime})),
        OptionParameter(Release, "Release", {{ReleaseTime, "Time"}}),
    });
    // clang-format on
    pages = {PageWithCycle("Chase MAIN", 3, {{1, CueList}, {1, LookPage}, {2, Order}, {4, XfadeStyle}}),
             PageWithCycle("Chase Cycle", 2, {{1, Cycle}, {3, Idle}, {4, IdleRate}, {4, IdleTime}})};
}

EffectEncoderPage ChaseBaseClass::DurationPage() {
    return {"Chase Duration", {{1, Duration}, {2, Count}, {2, DurationTime}, {3, Release}, {4, ReleaseTime}}};
}

// A speed of 0.01 is a rate of 1 %, in either direction.
bool ChaseBaseClass::IsHalted(const Data& data) { return !data.IsTimed() && std::abs(data.speed) < 0.01; }

void ChaseBaseClass::PrepareCycle(Data& data) const {
    ChaseOrder& chase = data.GetInstance<ChaseOrder>();
    // With an empty order the next BeginCycle finds itself at the end and builds a new one.
    chase.order.clear();
    chase.step = 0;
    chase.count = 0;
}

void ChaseBaseClass::BeginCycle(Data& data) const {
    ChaseOrder& chase = data.GetInstance<ChaseOrder>();
    std::vector<Handle>& order = chase.order;
    const ChaseItems items = FindChaseItems(data);
    const bool isBackwards = data.parameters[Cycle] == Rate && data.parameters[Rate] < 0;
    // Adding 1 to the step, rather than taking 1 from the size, keeps an empty order from wrapping
    // around.
    const bool isAtEnd = isBackwards ? chase.step == 0 : chase.step + 1 >= order.size();
    // Compares numbers of items, not the order's length, which is greater for a bounce. Items
    // exchanged without a change in number are picked up when the round ends.
    if (items.count == chase.count && !isAtEnd) {
        isBackwards ? --chase.step : ++chase.step;
        return;
    }
    const Handle played = order.empty() ? Handle() : chase.ItemAt(0);
    order.clear();
    for (int i = 0; i < items.count; ++i) order.push_back(items.At(i));
    const std::int32_t how = data.parameters[Order];
    if (how == RandomOrder) Shuffle(order, played);
    // A negative rate plays from the back, so reversing a shuffled order puts its checked first
    // item where play begins. Backward at a negative rate thus runs forward.
    if (how == Backward || (how == RandomOrder && isBackwards)) std::ranges::reverse(order);
    // Leaves out both ends, so that neither plays twice in a row: four items give 0 1 2 3 2 1.
    for (int i = items.count - 2; how == Bounce && i > 0; --i) order.push_back(items.At(i));
    chase.count = items.count;
    chase.step = isBackwards && !order.empty() ? order.size() - 1 : 0;
}

bool ChaseBaseClass::OnParameterChange(Data& data, Id id) const {
    const bool isOfSource = id == Source || id == CueList || id == LookPage;
    // Other items may hold other attributes.
    const bool isOfRange = id == Items || id == FirstItem || id == LastItem;
    // The parameter still has its old value here, so the work is left to the next step. Or-ing
    // keeps a flag that is already up.
    data.startPending |= isOfSource || isOfRange;
    data.retimePending |= id == Order;
    return isOfSource || isOfRange || id == Order;
}

std::optional<double> ChaseBaseClass::OverrideCycle(Data& data) const {
    const ChaseOrder& chase = data.GetInstance<ChaseOrder>();
    if (chase.order.empty()) return {};
    // From milliseconds to seconds: 2500 gives 2.5.
    return GetItemFadeTime(chase.ItemAt(0)) / 1000.0;
}
