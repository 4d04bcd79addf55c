#pragma once

#include <QColor>
#include <QList>
#include <QString>
#include <optional>

#include "bramble_ui/facade/FacadeCore.h"

/// The values that an attribute has names for.
struct AttributeValueList {
    struct Entry {
        int value = 0;
        QString text{};
    };

    QList<Entry> entries{};
    int current = -1;
};

/// Names what is edited blind, as in "Blind: Playlist 1:Cue 3". All are empty while nothing is.
struct BlindCaption {
    QString mode{};
    QString list{};
    QString item{};

    QString text() const { return mode + list + item; }
};

/// What the operator sets by hand. It goes to the stage, or, while the programmer is pinned or blind, to the session's
/// own buffer. An attribute is named by its id in the library; 0 stands for the intensity.
class ProgrammerApi {
  public:
    /// The console's Shift key: encoders step finely.
    static bool shiftState();
    static void setShiftState(bool isHeld);
    /// The console was used: a question that somebody's typed command asks takes no later Enter for a yes.
    static void withdrawTypedQuestion();

    // --- Values of the selected fixtures; what is read is that of the first one that has the attribute ---

    /// Up to three lines, with the character 1 between them.
    static QString attributeValueText(int attribute, bool isDetailed = true);
    static AttributeValueList attributeValueList(int attribute);
    /// Within the attribute's range, 0 to 1.
    static std::optional<double> selectedAttributeFraction(int attribute);
    static void setSelectedAttributeFraction(int attribute, double fraction);
    static void setSelectedAttributeValue(int attribute, int value);
    static void adjustSelectedAttribute(int attribute, int ticks);
    static void toggleSelectedAttribute(int attribute);
    static void homeSelectedAttribute(int attribute);

    static void setSelectedIntensity(double percent, double fadeSeconds);
    static void setSelectedColor(const QColor& color);
    /// One for each fixture, in the order of their selection.
    static void setSelectedColors(const QList<QColor>& colors);
    /// In percent. More of a component that is full already is less of the two others.
    static void adjustSelectedRgb(int red, int green, int blue);
    /// In degrees.
    static void setSelectedPosition(double pan, double tilt);
    static void moveSelectedPosition(double pan, double tilt);
    static void flipSelectedFixtures();
    /// Pan, or else tilt, runs the other way on its way to the light.
    static void invertSelectedFixtures(bool pan, bool isInverted);
    static bool isFixtureInverted(int fixture, bool pan);
    static void homeSelectedFixtures(int family);

    // --- Values of one fixture, selected or not ---

    static void setFixtureIntensity(int fixture, double percent);
    static void adjustFixtureAttribute(int fixture, int attribute, int ticks);

    /// 1 left, 2 centre, 3 right, 4 ends.
    static int fanMode();
    static void setFanMode(int mode);
    /// The encoders spread their attributes over the selection.
    static bool encoderPageOverride();
    static void setEncoderPageOverride(bool fans);

    /// The next fixture that is selected begins a new selection.
    static void notifyProgrammerChanged();
    static bool hasProgrammerValues(bool selectedOnly);
    /// Says by releaseKeyLightChanged whether there is something to release.
    static void updateRecordKeyLed();

    // --- Releasing ---

    /// The Release key. It leaves a blind edit; else it takes back the family that was touched last, and pressed again
    /// the selection and the rest.
    static void release();
    static void releaseFamily(int family, bool selectedOnly);
    /// Recording takes the family's values out of the cue or memory.
    static void knockoutFamily(int family);
    /// Asks the operator, by confirmFullReleaseAllItems.
    static void confirmFullRelease();
    /// All playlists and the programmer.
    static void fullReleaseAllItems();
    /// The memories too, and all at once.
    static void panicRelease();

    // --- Locks hold attributes where they are; a desk lock is saved with the show ---

    static void deskLockSelectedFixtures(bool locks, int family);
    static void techLockSelectedFixtures(bool locks, int family);
    static bool isFixtureDeskLocked(int fixture, int family);
    static bool isFixtureTechLocked(int fixture, int family);

    // --- Highlight ---

    /// True while highlight or lowlight is on.
    static bool highlightState(bool* isHighlight = nullptr);
    static void setHighlight(bool isHighlight, bool isOn);

    // --- Away from the stage, in BlindEditing.cpp ---

    /// Pinned, the stage stays as it is while the operator sets up the next look; unpinning fades over to that.
    static bool isPinned();
    static void setPinned(bool isPinned);

    static bool isBlindMode();
    /// So it is, and somebody who types began it: the touch screen stays with whoever plays.
    static bool isPreview();
    static BlindCaption blindCaption();
    /// Since the item was loaded.
    static bool isProgrammerModified();
    static void editCueInBlind(int playlist, int entry);
    static void editMemoryInBlind(int page, int memory);
    /// Takes the codes that the command line has queued: a typed Preview begins a blind edit, and a typed Update of a
    /// cue that was loaded blind records it.
    static void followCommandLine();
    /// Without asking, the changes are dropped.
    static void requestBlindExit(bool ask);
    static QString blindUpdateQuestion();
    static void blindModeUpdateItem();
    static void blindModeUpdateItemCancelled();
};
