#pragma once

#include <gmock/gmock.h>

#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"
#include "outputs/StreamingDevicesClass.h"

/// The touch screen with short ways to set up what its panels then record and patch.
class ProgrammingScreen : public RunningScreen {
  protected:
    /// These alone, by their places.
    void Select(const std::vector<int>& fixtures) {
        SelectionApi::selectGroup(GroupId::none);
        for (const int fixture : fixtures) SelectionApi::setFixtureSelected(fixture, true);
        Wait(0ms);
    }
    void Light(int fixture, double percent) {
        Select({fixture});
        ProgrammerApi::setSelectedIntensity(percent, 0);
        Wait(100ms);
    }
    void ReleaseAll() {
        ProgrammerApi::fullReleaseAllItems();
        Wait(4s);
    }
    /// The first three lights, in percent, after so much time.
    std::vector<int> Stage(std::chrono::milliseconds time = 6s) {
        Wait(time);
        return {qRound(Value(1) / 1000.0), qRound(Value(2) / 1000.0), qRound(Value(3) / 1000.0)};
    }
    static Handle TypeNamed(const QString& model, const QString& mode) {
        return libraryFixturePool->FindByNames({}, model, mode)->handle;
    }

    static GraphicsItemEditForm& Form() { return *Items<GraphicsItemEditForm>().at(0); }
    /// Opens the keyboard or keypad of a row, and types over what stands there.
    static void Enter(const QVariant& row, const QString& text) {
        const QRectF place = Form().propertyRect(row);
        TouchAt(Form().mapToScene(QPointF(place.right() - 15, place.center().y())));
        Type(QString(40, '\b') + text + '\n');
    }
};
