#pragma once

#include <span>

#include "bramble_ui/frame/PanelHost.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"

// What the tabs, their sub-items and the tool strips of the families consist of. The texts are translated in the
// context "TabPanel".

/// A name and a picture that may be others in the compact editions.
struct Legend {
    const char* name;
    const char* icon;
    const char* compactName = nullptr;
    const char* compactIcon = nullptr;

    QString shownName() const;
    QString shownIcon() const;
};

struct TabRow {
    Legend legend;
    PanelId firstPanel;
    const char* logText;
    LogCode logCode;
    int displayState;
};
const TabRow& tabRow(Tab tab);

struct ToolRow {
    int id;
    Legend legend;
    PanelId panel;
    int mode;       ///< what the panel is activated with
    int hintValue;  ///< the tool is offered while the selection has this tool code
};

/// The tools of a family, or of the light settings.
struct FamilyStripRow {
    const char* title;
    int selectedTool;
    std::span<const ToolRow> tools;
};
const FamilyStripRow& familyStripRow(int family);

/// Under which the tool strip of a sub-item stands in the stack.
constexpr int toolStripKey(Tab tab, int subItem) { return static_cast<int>(tab) << 16 | subItem; }

enum class StripKind { None, Groups, Family, MemoryPages, Playlists, LibraryPages, Playlist, MixedMode, Schedule };

struct SubItemRow {
    Tab tab;
    int id;
    Legend legend;
    QColor UiTheme::*color;
    StripKind strip;
    int stripArgument = 0;              ///< the group type, the family or the side
    std::optional<PanelId> panel = {};  ///< on the Record and Play tabs

    int stripKey() const { return toolStripKey(tab, id); }
};
/// Those of this edition, in their order on the screen.
std::vector<SubItemRow> subItemRows();

/// The compact editions have one playback only.
bool isInThisEdition(PanelId panel);
