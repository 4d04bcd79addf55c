/*
 * Enables the tools of a family strip by what the selection offers, and lists groups of lights to
 * select. GroupSelectToolStrip builds its row in two steps: groups() gathers at most one tool more
 * than fits, and refresh() takes that surplus as the sign that the last slot must become More. The
 * strip listens to its own toolActivated, so a touch ends in doToolAction, which selects the group
 * or emits showMoreGroups.
 */
#include "bramble_ui/frame/strips/SelectionToolStrips.h"

#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
// Travels as a tool id among the group ids, so it must differ from all of them, including those
// that addDownFrom counts down to.
constexpr int moreGroups = -9999;

struct GroupTypeRow {
    const char* title;
    const char* icon;
};
// Indexed by GroupType, so the rows must keep the order user, fixtureType, recent, dynamic. The
// titles are only marked for translation here; setGroupType translates them.
constexpr GroupTypeRow groupTypes[] = {
    {QT_TRANSLATE_NOOP("GroupSelectToolStrip", "User Groups"), ":/images/icons/groupuser.png"},
    {QT_TRANSLATE_NOOP("GroupSelectToolStrip", "Select By Type"), ":/images/icons/grouptype.png"},
    {QT_TRANSLATE_NOOP("GroupSelectToolStrip", "Recently Selected"), ":/images/icons/grouprecent.png"},
    {QT_TRANSLATE_NOOP("GroupSelectToolStrip", "Dynamic Tools"), ":/images/icons/grouptools.png"},
};
}  // namespace

void FamilyToolStrip::refresh() {
    const QList<int> codes = SelectionApi::availableToolCodes();
    for (const ToolStripTool& tool : mainTools()) setToolEnabled(tool.id, codes.contains(tool.hintValue));
    // Comes after the loop, so that an active tool which the selection has just lost is not
    // reported. It keeps its mark, and is reported again once its code is back.
    if (const ToolStripTool* tool = activeTool(); tool != nullptr && tool->enabled) emit toolActivated(id(), tool->id);
}

GroupSelectToolStrip::GroupSelectToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : ToolStrip(rect, parent, id) {
    setSelectionMode(SelectionMode::Momentary);
    setBrush(theme().groupDark);
    setTitle(tr("Select") + '\n' + tr("Group"));
    connect(this, &ToolStrip::toolActivated, this, &GroupSelectToolStrip::doToolAction);
    connect(facadeCore, &FacadeCore::showFileOpened, this, &GroupSelectToolStrip::refresh);
    connect(facadeCore, &FacadeCore::previousSelectionsChanged, this, [this] {
        if (groupType_ == GroupType::recent) refresh();
    });
}

void GroupSelectToolStrip::setGroupType(int type) {
    // The type serves as an index into groupTypes, so one out of range is dropped and the strip
    // stays as it was.
    if (type < 0 || type >= std::ssize(groupTypes)) return;
    groupType_ = type;
    setTitle(tr(groupTypes[type].title));
    refresh();
}

/// Up to one more than there are slots.
ToolStrip::Tools GroupSelectToolStrip::groups() const {
    Tools tools;
    const auto add = [&](int group, const QString& label = {}, bool enabled = true) {
        // Lets one tool past the slot count: with 10 slots, 25 groups give 11 tools, and 10 groups
        // give 10.
        if (std::ssize(tools) > slotCount()) return;
        tools.push_back(ToolStripTool::sending(group, label.isEmpty() ? SelectionApi::groupName(group) : label,
                                               groupTypes[groupType_].icon));
        tools.back().enabled = enabled;
    };
    const auto addDownFrom = [&](int first, int count) {
        // For a count of 3 the ids are first, first - 1 and first - 2.
        for (int index = 0; index < count; ++index) add(first - index);
    };
    if (groupType_ == GroupType::user) {
        for (const int group : SelectionApi::userGroupIds()) add(group);
    } else if (groupType_ == GroupType::fixtureType) {
        add(GroupId::all, tr("All"));
        add(GroupId::none, tr("None"));
        addDownFrom(GroupId::firstType, SelectionApi::fixtureTypeGroupCount());
    } else if (groupType_ == GroupType::recent) {
        addDownFrom(GroupId::firstRecent, SelectionApi::previousGroupCount());
    } else {
        const bool hasSelection = SelectionApi::selectedFixtureCount() > 0;
        add(GroupId::lit, tr("Above 0%"));
        add(GroupId::captured, tr("Captured"), ProgrammerApi::hasProgrammerValues(false));
        add(GroupId::invert, tr("Invert"), hasSelection);
        add(GroupId::odd, tr("Odd"), hasSelection);
        add(GroupId::even, tr("Even"), hasSelection);
        add(GroupId::randomize, tr("Randomize"), hasSelection);
        add(GroupId::remDim, tr("RemDim"), hasSelection);
    }
    return tools;
}

void GroupSelectToolStrip::refresh() {
    Tools tools = groups();
    // Of 11 tools for 10 slots, 10 stay and the last of these is overwritten, so nine groups and
    // More are shown. Exactly ten groups fit without More.
    if (std::ssize(tools) > slotCount()) {
        tools.resize(slotCount());
        tools.back() = ToolStripTool::sending(moreGroups, tr("More"), ":/images/icons/more.png");
    }
    setMainTools(std::move(tools));
}

void GroupSelectToolStrip::doToolAction(const QVariant&, const QVariant& toolId) {
    toolId.toInt() == moreGroups ? emit showMoreGroups(groupType_) : SelectionApi::selectGroup(toolId.toInt());
}
