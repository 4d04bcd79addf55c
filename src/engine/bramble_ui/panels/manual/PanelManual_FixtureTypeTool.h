#pragma once

#include "bramble_ui/facade/PatchApi.h"
#include "bramble_ui/frame/BaseGridPanel.h"

class GraphicsButton;
class GraphicsItemLibraryTool;

/// The first twelve of the operator's favourite light types, one of which can be chosen.
class PanelManual_FavoriteFixtureTypeTool : public BaseGridPanel {
    Q_OBJECT

  public:
    PanelManual_FavoriteFixtureTypeTool(BasePanel* owner, QGraphicsItem* region);

    /// Afterwards none is chosen.
    void refreshFavorites();
    Handle chosenType() const;

  private:
    QList<GraphicsButton*> cells_;
};

/// Gives the selected lights a type, from the library or from the favourites. Apply without a choice changes no light.
class PanelManual_FixtureTypeTool : public BasePanel {
    Q_OBJECT

  public:
    PanelManual_FixtureTypeTool(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;

  signals:
    void fixtureTypeDone();
    void fixtureTypeCancelled();

  private:
    void loadLibrary();
    void refreshFixtureTypes();
    bool areFavoritesShown() const;
    void showFavorites(bool shown);
    Handle chosenType() const;
    void refreshFavoriteButtons();

    GraphicsItemLibraryTool* libraryTool_ = nullptr;
    PanelManual_FavoriteFixtureTypeTool* favorites_ = nullptr;
    GraphicsButton *addFavorite_ = nullptr, *removeFavorite_ = nullptr;
    QList<EngineManufacturer> manufacturers_;
    QList<EngineFixtureType> types_;  ///< of the manufacturer that is shown
};
