#pragma once

#include <QList>
#include <QString>
#include <array>
#include <optional>

#include "bramble_ui/facade/FacadeCore.h"
#include "core/Handle.h"

/// The ids of the groups that are no user's; those count from 0.
namespace GroupId {
enum {
    none = -1,
    all = -2,
    even = -3,
    odd = -4,
    lit = -5,
    captured = -6,
    invert = -7,
    randomize = -8,
    remDim = -9,
    firstType = -101,     ///< the others follow downwards
    firstRecent = -1000,  ///< likewise
};
}

/// The tools that a selection can use: the family in the second byte, and one of its tools.
namespace ToolCode {
enum {
    intensity = 0,
    color = 0x100,
    colorWheel = 0x101,
    colorMix = 0x102,
    position = 0x200,
    shape = 0x300,
    gobo = 0x301,
    lens = 0x302,
    anySelection = 0x400,
};
}

/// Attributes that the encoders hold together.
struct EncoderBank {
    int id = 0;  ///< the family in the top byte, and a number from 1
    QString name{};
    std::array<QString, 4> labels{};  ///< empty for an encoder that turns nothing
    std::array<int, 4> attributes{};
};

/// Which fixtures the operator works with, and what they can do. A fixture is named by its place among the patched
/// ones. The selection is the one of the console's session: the command line and scripts see and change it too.
class SelectionApi {
  public:
    static int selectedFixtureCount();
    /// The n-th by its place; -1 when there are fewer.
    static int selectedFixtureIndex(int n) { return selectedFixtures().value(n, -1); }
    /// The first that can do something of the family; the first of all where none can.
    static int selectedFixtureIndexWith(int family);
    /// The first that mixes colours; the first of all where none does.
    static int selectedFixtureIndexWithColorMix();
    static int selectedFixtureIndexInOrder(int n) { return selectedFixturesInOrder().value(n, -1); }
    static QList<int> selectedFixtures();
    /// In the order in which they were selected.
    static QList<int> selectedFixturesInOrder();
    static bool isFixtureSelected(int fixture);

    /// The first fixture that is selected after values were changed begins a new selection. While attributes are being
    /// copied, it gets them. Of several only the last needs to notify. False when it was so already.
    static bool setFixtureSelected(int fixture, bool isSelected, bool notify = true);
    /// Puts the selection before the other recent ones.
    static void storePreviousSelection(bool deselect);

    // These stay in the grid's room, and take what only its filter hides.

    /// All that follow the first, up to the last, become as the first one is.
    static void extendSelection(int first, int last);
    static void selectNextFixture();
    static void selectPreviousFixture();

    // --- Groups ---

    static void selectGroup(int group);
    /// The same for a group of another library.
    static void selectFixturesOfLook(Handle look);
    static QString groupName(int group);
    static bool groupExists(int group);
    /// The ids of the user's groups; there may be gaps between them.
    static QList<int> userGroupIds();
    static int fixtureTypeGroupCount();
    static int previousGroupCount();

    // --- Copying attributes from the first selected fixture to those selected next ---

    /// Returns that fixture, or -1.
    static int startCopyAttributes();
    static bool isCopyAttributesActive();
    static QString copyAttributesPrompt();
    static void cancelCopyAttributes();

    // --- What the selection offers; these take no lock ---

    static bool hasActiveAttributes(int family) { return !encoderBanks(family).isEmpty(); }
    static QList<EncoderBank> encoderBanks(int family);
    static QList<int> availableToolCodes();
    /// Works these out anew, after the selected fixtures got another type.
    static void determineActiveAttributes();

    /// Announces a selection that is another one than the screen knows, whoever changed it.
    static void followSelection();
};
