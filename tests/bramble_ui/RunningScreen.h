#pragma once

#include <QTest>

#include "RunningConsole.h"
#include "bramble_ui/ShownMessage.h"
#include "bramble_ui/facade/EngineInterface.h"
#include "bramble_ui/frame/TabButtonControl.h"
#include "bramble_ui/frame/strips/ToolStripStack.h"
#include "bramble_ui/frame/surface/SimulationButton.h"
#include "bramble_ui/frame/surface/SimulationSlider.h"
#include "bramble_ui/screen/QueuedScreenLink.h"
#include "bramble_ui/screen/SimulationConsole.h"
#include "bramble_ui/screen/TabPanel.h"
#include "bramble_ui/screen/UserInterface.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "core/Edition.h"
#include "core/Level.h"
#include "core/LogFileClass.h"
#include "core/SettingsStore.h"

/// The product on a computer of its own: no settings, no shows, an open log.
class FreshProduct {
  protected:
    FreshProduct() {
        forgetAll();
        productMode = true;
        engineLog.Open(QDir::homePath() + "/System");
    }
    ~FreshProduct() {
        engineLog.Close();
        productMode = editionFlag = vastroEdition = rescueStart = secondWindow = false;
        exitRequested = false;
        forgetAll();
    }

    QueuedScreenLink screenLinkOfTest;

  private:
    static void forgetAll() {
        // The tests' main function has put a temporary folder in the home's place.
        for (const QFileInfo& entry : QDir::home().entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot)) {
            entry.isDir() ? QDir(entry.filePath()).removeRecursively() : QFile::remove(entry.filePath());
        }
    }
};

/// The whole touch screen over a real engine with the default show, worked as an operator works it: touches are mouse
/// events in the view, so what is hidden, disabled or covered does not answer. Time passes only in Pass and Wait.
/// Set an edition's flags or a setting in the constructor of a derived fixture, or call Restart after it.
class RunningScreen : protected FreshProduct, public RunningConsole {
  protected:
    RunningScreen() : RunningConsole(screenLinkOfTest) { CloseShow(); }
    void SetUp() override { Start(); }
    void TearDown() override { StopUserInterface(); }

    virtual PanelRows Panels() { return allPanels(); }
    void Start(bool isCleanStart = false) {
        StartUserInterface(nullptr, isCleanStart, screenLinkOfTest, Panels());
        Wait(0ms);
    }
    /// Ends the touch screen, which saves and closes the show, and starts it again.
    void Restart(bool isCleanStart = false) {
        StopUserInterface();
        Start(isCleanStart);
    }

    /// One refresh of the screen, as its timer makes ten in a second.
    static void Refresh() {
        QCoreApplication::processEvents();
        EngineInterface::followEngine();
        Screen().timerInterrupt();
    }
    /// Lets the engine run so long, then refreshes.
    void Wait(std::chrono::milliseconds time) {
        Pass(time);
        Refresh();
    }

    // --- What is there ---

    static TabPanel& Screen() { return *static_cast<TabPanel*>(consoleDisplay->host()); }
    template <class Class = BasePanel>
    static Class* Panel(PanelId id) {
        return Screen().panelAs<Class>(id);
    }
    static bool IsOnTop(PanelId popup) { return Panel(popup) != nullptr && Screen().topPopup() == Panel(popup); }
    static const SimulationButton& Lamp(ConsoleKeyCode key) { return *simulationConsole->keyButton(key); }
    static QString Log() {
        engineLog.Finish();
        return ReadWholeFile(QDir::homePath() + "/System-1.log");
    }

    /// The visible items of a class, the topmost first; with `within`, only those that lie in that item.
    template <class Class>
    static QList<Class*> Items(const QGraphicsItem* within = nullptr) {
        QList<Class*> found;
        for (QGraphicsItem* item : Screen().scene()->items(Screen().rect(), Qt::IntersectsItemBoundingRect)) {
            auto* const wanted = dynamic_cast<Class*>(item);
            const bool isSeen = item->isVisible() && item->effectiveOpacity() > 0;
            if (wanted != nullptr && isSeen && (within == nullptr || within->isAncestorOf(item))) found += wanted;
        }
        return found;
    }
    /// The topmost visible item that has this id, or the button with this value, text or name; null when there is none.
    static GraphicsItemRoundedRect* Find(const QVariant& what, const QGraphicsItem* within = nullptr) {
        for (GraphicsItemRoundedRect* item : Items<GraphicsItemRoundedRect>(within)) {
            QVariantList marks{item->id()};
            if (const auto* button = dynamic_cast<GraphicsButton*>(item)) {
                marks += {button->buttonValue(), button->text(), button->name()};
            }
            if (std::ranges::any_of(marks, [&](const QVariant& mark) { return sameId(mark, what); })) return item;
        }
        return nullptr;
    }
    static GraphicsButton* Button(const QVariant& what) { return dynamic_cast<GraphicsButton*>(Find(what)); }

    static QString Message() { return ShownMessage(*Screen().scene()); }

    /// A script's message comes, and goes with its OK.
    void ReadMessage() {
        const BasePanel* const beneath = Screen().topPopup();
        Run("KX.MessageBox('Interval', 'Ring the bell')");
        Wait(100ms);
        EXPECT_TRUE(Message().contains("Ring the bell"));
        Screen().closeTopPopup();
        EXPECT_EQ(Screen().topPopup(), beneath);
    }

    // --- Touches. Places are those of the screen, 800 x 480 ---

    static void FingerDown(QPointF place) { QTest::mousePress(Glass(), Qt::LeftButton, {}, OnGlass(place)); }
    static void FingerMove(QPointF place) { QTest::mouseMove(Glass(), OnGlass(place)); }
    static void FingerUp(QPointF place) { QTest::mouseRelease(Glass(), Qt::LeftButton, {}, OnGlass(place)); }
    static void TouchAt(QPointF place) {
        FingerDown(place);
        FingerUp(place);
        Refresh();
    }
    static void Drag(QPointF from, QPointF to) {
        FingerDown(from);
        for (int step = 1; step <= 8; ++step) FingerMove(from + (to - from) * step / 8);
        FingerUp(to);
        Refresh();
    }
    /// A place of an item, given in fractions of its width and height.
    static QPointF PlaceOf(const QGraphicsItem* item, qreal x = 0.5, qreal y = 0.5) {
        const QRectF area = item->sceneBoundingRect();
        return area.topLeft() + QPointF(area.width() * x, area.height() * y);
    }
    /// Touches what Find finds; the test fails when that is nothing.
    static void Touch(const QVariant& what, const QGraphicsItem* within = nullptr) {
        const QGraphicsItem* const item = Find(what, within);
        ASSERT_NE(item, nullptr) << "nothing on the screen is called " << what.toString().toStdString();
        TouchAt(PlaceOf(item));
    }
    static void TouchTab(Tab tab) {
        Refresh();  // a tab is enabled by the refresh after its cause
        TabButtonControl* const strip = Screen().tabStrip();
        TouchAt(strip->mapToScene(strip->tabRect(static_cast<int>(tab)).topLeft() + QPointF(10, 10)));
        strip->setExpand(1);
    }
    /// Of the current tab.
    static void TouchSubItem(const QString& name) {
        const TabButtonControl* const strip = Screen().tabStrip();
        const auto& items = strip->tab(strip->currentIndex()).subItems;
        const auto item = std::ranges::find(items, name, &TabItem::SubItem::name);
        ASSERT_NE(item, items.end()) << "this tab has no sub-item " << name.toStdString();
        TouchAt(strip->mapToScene(strip->subItemRect(static_cast<int>(item - items.begin())).center()));
    }
    /// In any strip on the screen; line breaks in the label count as blanks.
    static void TouchTool(const QString& label) {
        for (const ToolStrip* strip : Items<ToolStrip>()) {
            for (const ToolStrip::Tools* tools : {&strip->mainTools(), &strip->trailingTools()}) {
                for (const ToolStripTool& tool : *tools) {
                    const QRectF slot = strip->toolRect(tool.id);
                    if (tool.label.simplified() != label || slot.isEmpty()) continue;
                    return TouchAt(strip->mapToScene(slot.center()));
                }
            }
        }
        FAIL() << "no strip on the screen has the tool " << label.toStdString();
    }

    // --- The control surface and the PC keyboard ---

    static void KeyDown(ConsoleKeyCode key) { simulationConsole->keyButton(key)->setPressed(true, true); }
    static void KeyUp(ConsoleKeyCode key) { simulationConsole->keyButton(key)->setPressed(false, true); }
    static void Press(ConsoleKeyCode key) {
        KeyDown(key);
        KeyUp(key);
        Refresh();
    }
    static void PressShifted(ConsoleKeyCode key) {
        KeyDown(ConsoleKey::leftShift);
        Press(key);
        KeyUp(ConsoleKey::leftShift);
    }
    /// Exactly so many ticks, as in a slow turn.
    static void Turn(int encoder, int ticks) {
        consoleDisplay->encoderTick(encoder, ticks);
        Refresh();
    }
    static void MoveFader(ConsoleFaderId fader, double percent) {
        simulationConsole->faderSlider(fader)->setValue(qRound(percent * fullLevel / 100));
        Refresh();
    }
    /// On the PC keyboard; '\n' is Enter, '\b' Backspace.
    static void Type(const QString& text) {
        for (const QChar letter : text) QTest::keyClick(consoleDisplay, letter == '\n' ? '\r' : letter.toLatin1());
        Refresh();
    }

    /// Saves "<name>.png" in the folder that TESSARY_SCREENSHOTS names, if it names one; paints in any case.
    static QImage Screenshot(const QString& name, QWidget* widget = consoleDisplay->view()) {
        Refresh();
        const QImage picture = widget->grab().toImage();
        const QString folder = qEnvironmentVariable("TESSARY_SCREENSHOTS");
        EXPECT_TRUE(folder.isEmpty() || (QDir().mkpath(folder) && picture.save(folder + '/' + name + ".png")));
        return picture;
    }

  private:
    static QWidget* Glass() { return consoleDisplay->view()->viewport(); }
    /// QTest takes (0, 0) for the middle.
    static QPoint OnGlass(QPointF place) { return place.toPoint().isNull() ? QPoint(0, 1) : place.toPoint(); }
};
