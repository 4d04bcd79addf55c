#pragma once

#include "bramble_ui/frame/BaseSplitPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/panels/record/RecordPanelParts.h"
#include "core/Handle.h"

class FieldEditor;
class GraphicsItemEditForm;
class GraphicsItemPlaylist;
class PanelCommon_PageSelector;

/// Records the programmer as a cue. The playlist on the left says where, the form on the right with which name and
/// times. It opens on a new cue at the end, and asks before it touches a cue that is there.
class PanelRecord_Cue : public BaseSplitPanel, public RecordPanel {
    Q_OBJECT

  public:
    PanelRecord_Cue(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void deactivate() override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;
    void timerWhileCovered() override { memoryKeys.light(); }
    void resetRecordState() override;

    RecordedMemoryKeys memoryKeys;

  signals:
    void recordOperationComplete();

  private:
    enum class Insert { None, Before, After };
    enum class Apply { Append, InsertBefore, InsertAfter, Replace, Update };

    void keyDown(int code);
    void choosePlaylist(int playlist);
    void showPlaylist();
    void aimBehindLastCue();
    bool isAimAtEnd() const;
    /// Cues come and go by keys and scripts too: the aim stays at its cue, or at the end.
    void followAim();
    /// At no cue, in another playlist.
    void aimAtEndOf(int playlist);
    /// In the form. The playlist and its cues may be changed at any time.
    void showAim();
    void refreshForm();
    void confirm();
    /// Aims at the cue that was asked about, wherever it stands by now. False when it has gone.
    bool findAsked();
    /// Stays open when nothing was stored.
    void applyRecord(Apply how);
    void finish();

    GraphicsItemPlaylist* playlistView_ = nullptr;
    GraphicsItemEditForm* editForm_ = nullptr;
    FieldEditor* editor_ = nullptr;
    ExistsDialog* existsDialog_ = nullptr;
    PanelCommon_PageSelector* selector_ = nullptr;
    int playlist_ = 0;
    int entry_ = 0;  ///< the number of cues stands for the end
    Handle aimed_;   ///< the cue there; none for a new one at the end
    Handle asked_;   ///< the cue that the question is about
    Insert insert_ = Insert::None;
    bool isActive_ = false;
};
