#pragma once

#include <QColor>
#include <QPixmap>
#include <QStringList>
#include <functional>

// What a panel inherits beside BasePanel, so that the frame can work it without knowing its class. The frame finds
// each by a dynamic cast, and never owns a panel through one of them.

// --- The side buttons and the Edit key, for whichever panel is on screen ---

class PageablePanel {
  public:
    virtual void pageForward(int pages) = 0;
    virtual void pageBack(int pages) = 0;
    virtual bool canPageForward() const = 0;
    virtual bool canPageBack() const = 0;
    /// A null picture leaves the side button its own.
    virtual QPixmap pageForwardIcon() const { return {}; }
    virtual QPixmap pageBackIcon() const { return {}; }

  protected:
    ~PageablePanel() = default;
};

class ZoomablePanel {
  public:
    virtual void zoomIn(int steps) = 0;
    virtual void zoomOut(int steps) = 0;
    virtual bool canZoomIn() const = 0;
    virtual bool canZoomOut() const = 0;
    /// A null picture leaves the side button its own.
    virtual QPixmap zoomInIcon() const { return {}; }
    virtual QPixmap zoomOutIcon() const { return {}; }

  protected:
    ~ZoomablePanel() = default;
};

/// Can show all its pages at a glance.
class AerialViewPanel {
  public:
    virtual void showAerialView() = 0;
    virtual void hideAerialView() = 0;
    virtual bool isAerialViewShown() const = 0;

  protected:
    ~AerialViewPanel() = default;
};

/// Shows only the lights of a filter or a room, which the filter button chooses.
class FilterablePanel {
  public:
    virtual int currentFilterIndex() const = 0;
    /// The handle of a room; 0 for none.
    virtual int currentFenceRoom() const = 0;
    virtual QStringList filterNames() const = 0;
    virtual void setFilter(qint32 fenceRoomHandle, int filterIndex, bool filterFenced) = 0;

  protected:
    ~FilterablePanel() = default;
};

/// Can show the details of its lights in place of them.
class InfoPanel {
  public:
    virtual void showInfo() = 0;
    virtual void hideInfo() = 0;
    virtual bool isInfoShown() const = 0;

  protected:
    ~InfoPanel() = default;
};

/// Lights the Edit key. While its colour is the theme's keyIdleColor, the key does not reach the panel.
class EditablePanel {
  public:
    virtual QColor editKeyColor() const = 0;
    virtual quint32 editKeyBlinkPattern() const = 0;
    /// Meanwhile the Release key blinks orange, in place of telling of the programmer.
    virtual bool cancelsByRelease() const { return false; }

  protected:
    ~EditablePanel() = default;
};

/// Several tools show this one panel, each in its own mode.
class GraphicalEditorControl {
  public:
    virtual void setMode(int /*mode*/) {}

  protected:
    ~GraphicalEditorControl() = default;
};

// --- What the frame asks of certain panels ---

/// Told, shown or not, of the family that is chosen on the Control tab.
class FamilyPanel {
  public:
    virtual void setFamily(int family) = 0;

  protected:
    ~FamilyPanel() = default;
};

/// The encoder view: told when the selection, the family or the tool changes.
class AttributePanel {
  public:
    virtual void activeAttributesChanged() = 0;

  protected:
    ~AttributePanel() = default;
};

/// Forgets a half-made recording when the Record tab is left while it is shown.
class RecordPanel {
  public:
    virtual void resetRecordState() = 0;

  protected:
    ~RecordPanel() = default;
};

/// The memory page editor, which serves the memory faders also while it is hidden.
class MemoryFaderPanel {
  public:
    virtual void syncFaderHandles() = 0;
    /// While it edits on screen, the bump keys choose a memory in it and play nothing.
    virtual bool isEditing() const = 0;

  protected:
    ~MemoryFaderPanel() = default;
};

/// The Power key's pop-up.
class ExitPanel {
  public:
    /// Counts down as Exit does, but leaves the console's hardware on. Cancel closes the pop-up, and nothing is done.
    virtual void countDownTo(std::function<void()> end) = 0;
    virtual bool isCountingDown() const = 0;

  protected:
    ~ExitPanel() = default;
};

/// The lock screen.
class LockingPanel {
  public:
    /// Does it once somebody has typed the password; at once where there is none. The question doesn't wait for long.
    virtual void askPasswordToEnd(std::function<void()> allowed) = 0;

  protected:
    ~LockingPanel() = default;
};

/// The pop-up that offers all groups of a kind.
class GroupSelectorPanel {
  public:
    virtual void setGroupType(int groupType) = 0;

  protected:
    ~GroupSelectorPanel() = default;
};

/// The pop-up that chooses for a FilterablePanel.
class FilterSelectorPanel {
  public:
    virtual void setFilterNames(const QStringList& names) = 0;
    virtual void setSelection(int fenceRoom, int filterIndex) = 0;

  protected:
    ~FilterSelectorPanel() = default;
};
