#include <QPaintEngine>
#include <QStyleOptionGraphicsItem>

#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/facade/TimeEventApi.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"
#include "bramble_ui/widgets/GraphicsItemFixtureState.h"
#include "bramble_ui/widgets/GraphicsItemOutput.h"

namespace {
/// Keeps the lines of text that are painted on it, with the room that their letters take, and nothing else.
class TextSheet : public QImage, QPaintEngine {
  public:
    TextSheet() : QImage(1, 1, Format_RGB32), QPaintEngine(AllFeatures) {}
    QPaintEngine* paintEngine() const override { return const_cast<TextSheet*>(this); }

    QList<std::pair<QString, QRectF>> lines;

  private:
    void drawTextItem(const QPointF& origin, const QTextItem& item) override {
        const QRectF letters = QFontMetricsF(item.font()).tightBoundingRect(item.text());
        lines.append({item.text(), state->transform().mapRect(letters.translated(origin))});
    }
    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    void updateState(const QPaintEngineState&) override {}
    void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
    void drawPath(const QPainterPath&) override {}
    void drawPolygon(const QPointF*, int, PolygonDrawMode) override {}
    Type type() const override { return User; }
};

/// By language, and whether it is a compact edition.
struct Legibility : RunningScreen, testing::WithParamInterface<std::tuple<std::string, bool>> {
    Legibility() {
        SetSetting("Language", QString::fromStdString(std::get<0>(GetParam())));
        editionFlag = std::get<1>(GetParam());
    }

    void Read(QGraphicsItem& item) {
        TextSheet sheet;
        {
            QPainter painter(&sheet);
            const QStyleOptionGraphicsItem option;
            item.paint(&painter, &option, nullptr);
        }
        // These show the library's names, which may be of any length.
        const bool mayCut = dynamic_cast<GraphicsItemFixtureState*>(&item) || dynamic_cast<GraphicsItemOutput*>(&item);
        for (const auto& [text, place] : sheet.lines) {
            if (text.endsWith(u'…') && !mayCut) faults.insert("cut off: " + text);
            for (const auto& [other, otherPlace] : sheet.lines) {
                const QRectF shared = place & otherPlace;
                if (text < other && std::min(shared.width(), shared.height()) > 2) {
                    faults.insert("one on the other: " + text + ", " + other);
                }
            }
            texts.insert(text);
        }
    }
    /// With every column of every form.
    void ReadScreen() {
        Refresh();
        for (QGraphicsItem* item : Items<QGraphicsItem>(Screen().topPopup())) Read(*item);
        for (auto* form : Items<GraphicsItemEditForm>(Screen().topPopup())) {
            for (int column = form->columnCount() - 1; column >= 0; --column) {
                form->selectColumn(column);
                Read(*form);
            }
        }
    }
    void ReadEveryTool() {
        ReadScreen();
        ToolStrip* const strip = Screen().toolStrips()->currentToolStrip();
        for (const ToolStripTool& tool : strip != nullptr ? strip->mainTools() : ToolStrip::Tools()) {
            strip->selectTool(tool.id);
            ReadScreen();
        }
        if (Screen().currentTab() != Tab::Play) return;
        for (int press = 0; press < 2; ++press) {
            Press(ConsoleKey::edit);
            ReadScreen();
        }
    }

    QSet<QString> faults, texts;
};

TEST_P(Legibility, NoTextOfTheScreenIsCutOffOrStandsOnAnother) {
    Run("KX.SetFixtureType(1, 'Generic', 'Moving Spot', '16 bit') API.SetLevel('1', '80%')");
    Wait(0ms);
    Run("KX.RecordLook('Main Page', 1, 'Sun') KX.RecordCue('Playlist 1', 1, 'Dawn')");
    TimeEventApi::addTimeEvent("Bell", QTime(23, 59, 59), TimeEventType::atTime, 127);
    SelectionApi::setFixtureSelected(0, true);
    TabButtonControl& tabs = *Screen().tabStrip();
    for (const Tab tab : {Tab::Select, Tab::Control, Tab::Record, Tab::Play}) {
        TouchTab(tab);
        ASSERT_EQ(Screen().currentTab(), tab);
        for (int subItem = 0; subItem < std::ssize(tabs.tab(tabs.currentIndex()).subItems); ++subItem) {
            tabs.setCurrentSubItem(subItem);
            ReadEveryTool();
        }
    }
    for (const PanelId popup : {PanelId::ConfirmRelease, PanelId::FilterSelector, PanelId::UpdateSelector,
                                PanelId::PinFadeTime, PanelId::Power, PanelId::Setup}) {
        consoleDisplay->displayPopup(popup);
        ReadScreen();
    }
    for (GraphicsButton* page : Items<GraphicsButton>(Panel(PanelId::Setup)->leftRegion())) {
        TouchAt(PlaceOf(page));
        ReadScreen();
    }

    for (const QString& fault : faults) ADD_FAILURE() << fault.toStdString();
    const bool isItalian = GetSetting("Language") == "it_IT";
    EXPECT_TRUE(texts.contains(isItalian ? "do lu ma me gi ve sa " : "Su Mo Tu We Th Fr Sa "));
    EXPECT_TRUE(texts.contains(isItalian ? "Priorità sACN" : "sACN Priority")) << "the set-up pages have been read";
}

INSTANTIATE_TEST_SUITE_P(Editions, Legibility, testing::Combine(testing::Values("en_US", "it_IT"), testing::Bool()));
}  // namespace
