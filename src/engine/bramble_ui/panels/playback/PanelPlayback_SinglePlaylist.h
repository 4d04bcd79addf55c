#pragma once

#include "bramble_ui/frame/BaseSplitPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/prompts/FormRows.h"
#include "core/Handle.h"

class CueForm;
class FieldEditor;
class PanelCommon_PageSelector;
class PanelPlayback_Playlist;
class PanelPlayback_PlaylistButtons;

/// The editor of one playback's playlist: its cues on that playback's side of the screen, and on the other its soft
/// keys or, after Edit, the form of the selected cues. Done, and the choice of another cue, write the edits; Cancel
/// drops them. A locked playlist can't be edited.
class PanelPlayback_SinglePlaylist : public BaseSplitPanel, public EditablePanel {
    Q_OBJECT

  public:
    PanelPlayback_SinglePlaylist(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    /// 0 is the left one. Before build.
    void setSide(int side) { side_ = side; }

    void build() override;
    void activate(QVariant context) override;
    void deactivate() override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

    QColor editKeyColor() const override;
    quint32 editKeyBlinkPattern() const override;
    bool cancelsByRelease() const override { return editMode_; }

  signals:
    void blindModeEntered();

  private:
    void buildForm(BasePanel* half);
    int playlist() const;
    void selectPlaylist(int index);
    void keyPressed(int key);
    void setEditMode(bool on);
    void refreshCueForm();
    void followCues();
    void applyEdits();

    PanelPlayback_Playlist* cues_ = nullptr;
    PanelPlayback_PlaylistButtons* playlistButtons_ = nullptr;
    PanelCommon_PageSelector* pageSelector_ = nullptr;
    GraphicsItemEditForm* form_ = nullptr;
    FieldEditor* editor_ = nullptr;
    CueForm* cueForm_ = nullptr;
    DoneAndCancel buttons_;
    QList<Handle> shownCues_;  ///< in the form
    int side_ = 0;
    int selectedEntry_ = 0;  ///< the one that was touched last
    bool editMode_ = false;
};
