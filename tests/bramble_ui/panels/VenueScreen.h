#pragma once

#include <gmock/gmock.h>

#include <QGraphicsTextItem>

#include "WaitFor.h"
#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/panels/common/ConsolePaths.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"

/// The touch screen of a venue with two memory pages: "Hall" lights the fixtures 1 to 3, "Foyer" 11 to 13, one with
/// each memory. The third memory of each toggles. The console's own system is a folder in the test's home.
class VenueScreen : public RunningScreen {
  protected:
    VenueScreen() {
        const QString media = QDir::homePath() + "/media";
        consolePaths = {"env", media + "/calibrate", media + "/burn", media + "/sensor", media + "/tty",
                        media, media + "/card"};
        QDir().mkpath(consolePaths.memoryCard);
    }
    ~VenueScreen() override { consolePaths = {}; }

    void SetUp() override {
        RunningScreen::SetUp();
        while (MemoryApi::memoryPageCount() > 1) MemoryApi::deleteMemoryPage(1);
        MemoryApi::renameMemoryPage(0, "Hall");
        MemoryApi::addMemoryPage(1, "Foyer");
        for (const int page : {0, 1}) {
            for (int memory = 0; const char* const name : {"House", "Work lights over the stalls", "Cleaning"}) {
                LookClass& look = *MemoryControl::FindPage(page)->FindOrCreateItem(MemoryControl::LookNumberOf(memory));
                look.values.AddToRanges(Handle::Attribute(intensityId, 10 * page + memory + 1).value(), fullLevel);
                look.SetType(LookType::Additive);
                look.label = name;
                look.bumpOnTime = look.bumpOffTime = 0;
                look.bumpMode = ++memory == 3 ? BumpMode::BumpToggle : BumpMode::BumpMomentary;
            }
        }
    }

    /// In percent, once the short fades are over.
    int Level(std::uint32_t fixture) {
        Wait(400ms);
        return Value(fixture) / 1000;
    }
    static void OpenSetup(const QString& page) {
        consoleDisplay->displayPopup(PanelId::Setup);
        Touch(page);
    }
    static GraphicsItemEditForm& Form() { return *Items<GraphicsItemEditForm>().front(); }
    /// Opens the pop-up of a row by its entry button, and types.
    static void Enter(int row, const QString& text) {
        const QRectF cell = Form().mapRectToScene(Form().propertyRect(row));
        TouchAt(QPointF(cell.right() - 15, cell.center().y()));
        ASSERT_TRUE(prompt().isEntryOpen());
        Type(text + "\n");
    }
    static std::string Text() { return Items<QGraphicsTextItem>().front()->toPlainText().toStdString(); }
};
