/*
 * Sets up a widget scene inside a visible view of the same size and turns simple touch calls into
 * Qt events for the view's viewport, from where the view passes them to the item at that place.
 * Signals hooked up through note become text in a list, which heard hands out and empties, so a
 * test compares one string. While the fixture lives, the global engineLog writes into its
 * temporary folder.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QApplication>
#include <QGraphicsSceneEvent>
#include <QGraphicsView>
#include <QMimeData>
#include <QTest>

#include "Support.h"
#include "bramble_ui/DropText.h"
#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"

/// A black screen of 800 x 480 for widgets, a finger that touches it through the view, and a note of what they emit.
class TouchedScene : public testing::Test {
  protected:
    TouchedScene() {
        engineLog.Open(folder.path("System"));
        scene.addItem(screen);
        screen->setBrush(Qt::black);
        screen->setGlossVisible(false);
        // A frame or scroll bars would take pixels from the 800 x 480 and shift the scene against
        // the viewport.
        view.setFrameStyle(QFrame::NoFrame);
        view.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        view.setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        view.setFixedSize(800, 480);
        view.show();
    }
    // Runs before the members go, so the log is closed while its folder still exists. editionFlag
    // is global and would otherwise carry over into the next test.
    ~TouchedScene() override {
        engineLog.Close();
        editionFlag = false;
    }

    // Places are the screen's. Presses never pair up by themselves: quickTap is the second of a pair.
    void press(QPointF place) { send(QEvent::MouseButtonPress, place, Qt::LeftButton, Qt::LeftButton); }
    void moveTo(QPointF place) { send(QEvent::MouseMove, place, Qt::NoButton, Qt::LeftButton); }
    void release() { send(QEvent::MouseButtonRelease, finger_, Qt::LeftButton, Qt::NoButton); }
    void tap(QPointF place) {
        press(place);
        release();
    }
    void tap(const QGraphicsItem* item) { tap(item->sceneBoundingRect().center()); }
    // Qt reports a second press as a double click, so a full double tap is tap(place) and then
    // quickTap(), at the place that send kept in finger_.
    void quickTap() {
        send(QEvent::MouseButtonDblClick, finger_, Qt::LeftButton, Qt::LeftButton);
        release();
    }
    void drag(QPointF from, QPointF to) {
        press(from);
        moveTo(to);
        release();
    }
    void turnWheel(QPointF place, int delta) {
        QWheelEvent event(place, view.mapToGlobal(place), {}, {0, delta}, {}, {}, Qt::NoScrollPhase, false);
        QApplication::sendEvent(view.viewport(), &event);
    }
    void drop(QPointF place, const QString& text) { DropText(scene, place, text); }

    /// Notes each emission as the name and the arguments, with blanks between them.
    template <class Sender, class Owner, class... Arguments>
    void note(Sender* sender, void (Owner::*signal)(Arguments...), const QString& name) {
        // With listener_ as context the connection ends with it; as the last member it goes first,
        // before heard_ and the scene's items.
        QObject::connect(sender, signal, &listener_, [this, name](Arguments... arguments) {
            heard_ << QStringList{name, asText(arguments)...}.join(' ');
        });
    }
    /// What was noted since the last call, with commas between.
    QString heard() { return std::exchange(heard_, {}).join(", "); }
    QString logText() const {
        engineLog.Finish();
        return ReadWholeFile(folder.path("System-1.log"));
    }

    TestFolder folder;
    QGraphicsScene scene{0, 0, 800, 480};
    GraphicsItemRoundedRect* screen = new GraphicsItemRoundedRect(scene.sceneRect());
    QGraphicsView view{&scene};

  private:
    void send(QEvent::Type type, QPointF place, Qt::MouseButton button, Qt::MouseButtons held) {
        finger_ = place;
        QMouseEvent event(type, place, view.mapToGlobal(place), button, held, {});
        QApplication::sendEvent(view.viewport(), &event);
    }

    static QString asText(const QMimeData* data) { return data->text(); }
    static QString asText(double number) { return QString::number(number, 'g', 4); }
    static QString asText(const QList<int>& numbers) {
        QStringList texts;
        for (const int number : numbers) texts << QString::number(number);
        return texts.join('+');
    }
    // Takes what the overloads above do not match exactly, so an int comes here and not to the
    // double one.
    template <class T>
    static QString asText(const T& value) {
        if constexpr (std::is_enum_v<T>) return QString::number(int(value));
        return QVariant::fromValue(value).toString();
    }

    QPointF finger_;
    QStringList heard_;
    QObject listener_;
};
