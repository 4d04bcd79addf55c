#pragma once

#include <QObject>

#include "bramble_ui/frame/BasePanel.h"

class GraphicsButton;

/// The eight buttons beside the main region: paging, zoom, aerial view, the selection, filter and information. Each is
/// known by one character, and is dim while the panel on screen cannot do what it stands for.
class SideButtons : public QObject {
    Q_OBJECT

  public:
    static constexpr char16_t previous = '<', next = '>', zoomIn = '+', zoomOut = '-', aerial = 'A', selection = '#',
                              filter = 'V', info = '?';

    /// The buttons go into the two columns of that panel.
    explicit SideButtons(BasePanel& screen);

    /// With `stepsThroughLights` the paging buttons choose the next and the previous light instead.
    void follow(BasePanel& shown, bool stepsThroughLights);
    /// `onlyNumber` is that of the one selected light.
    void showSelection(int count, int onlyNumber, bool isCaptured);
    void raiseFilterButton();

  signals:
    void buttonDown(QVariant value);
    void buttonUp(QVariant value);

  private:
    void followPaging(const BasePanel& shown, bool stepsThroughLights);
    void followZoom(const BasePanel& shown);
    void followViews(const BasePanel& shown);
    void showFilter(bool isInForce);

    QMap<char16_t, GraphicsButton*> buttons_;
};

/// The keys that the compact editions lack, as buttons at both ends of the footer.
class FooterButtons {
  public:
    explicit FooterButtons(BasePanel& screen);

    void showPinned(bool isPinned);
    /// Lets go of Shift, if it is down.
    void releaseShift();

  private:
    GraphicsButton* shift_;
    GraphicsButton* pin_;
};
