#pragma once

#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/panels/setup/SetupFormPage.h"

class GraphicsButton;
class PanelSetup_DomainPassword;

/// The wall stations on the network: those that the show has, those that could be added, the form of one of them, or
/// the choice of the security domain. While Identify is down, the highlighted station shows where it is.
class PanelSetup_QuorlanStations : public SetupFormPage {
    Q_OBJECT

  public:
    using SetupFormPage::SetupFormPage;

    void build() override;
    void activate(QVariant context) override;
    void deactivate() override;
    void buttonDown(QVariant value) override;
    void buttonUp(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

  private:
    enum class View { Assigned, Discovered, Editor, Domain };

    void buildForm();
    void showView(View view);
    void showButtons();
    QString listText() const;
    int listLength() const;
    int& highlight() { return view_ == View::Discovered ? discoveredIndex_ : assignedIndex_; }
    std::optional<NetworkStationData> highlightedStation() const;
    void moveHighlight(int steps);
    void followIdentify();

    void addStations(const QStringList& lines);
    void openEditor(const NetworkStationData& station);
    void enableRows();
    void applyButton() override;
    void cancelButton() override { showView(View::Assigned); }
    void editFormPropertyEdited(const QVariant&, const QVariant&) override { enableRows(); }

    View view_ = View::Assigned;
    QList<NetworkStationData> assigned_;
    QStringList discovered_;
    int assignedIndex_ = 0, discoveredIndex_ = 0;
    NetworkStationData edited_;
    std::optional<quint32> identified_;

    QGraphicsTextItem* list_ = nullptr;
    PanelSetup_DomainPassword* domainPage_ = nullptr;
    GraphicsItemIconButton *delete_ = nullptr, *add_ = nullptr, *identify_ = nullptr, *edit_ = nullptr,
                           *mute_ = nullptr, *password_ = nullptr;
    GraphicsButton *up_ = nullptr, *down_ = nullptr;
};
