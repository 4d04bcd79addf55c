#pragma once

#include "bramble_ui/facade/PaletteApi.h"
#include "bramble_ui/frame/BaseGridPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class GraphicsButton;
class GraphicsItemText;

/// The palettes and gels of the family that is on the encoders, one library at a time; a touch gives one to the
/// selected lights. Each family keeps its library and its page.
class PanelManual_PalettePage : public BaseGridPanel, public PageablePanel, public FamilyPanel {
    Q_OBJECT

  public:
    PanelManual_PalettePage(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void timerInterrupt() override { refreshPalettes(); }
    void setFamily(int) override {
        if (isVisible()) refreshPalettes();
    }

    void pageForward(int pages) override { turnPages(pages); }
    void pageBack(int pages) override { turnPages(-pages); }
    bool canPageForward() const override { return places_[family_].page < pageCount_ - 1; }
    bool canPageBack() const override { return places_[family_].page > 0; }

  private:
    struct Place {
        int library = 0;
        int page = 0;
    };

    void turnPages(int pages);
    void stepLibrary(int step);
    void refreshPalettes();

    QList<GraphicsButton*> cells_, libraryButtons_;
    GraphicsItemText* footerText_ = nullptr;
    std::array<Place, Family::count> places_{};
    int family_ = Family::intensity;
    int pageCount_ = 0;  ///< of the library that is shown
};
