#pragma once

#include "bramble_ui/DropText.h"
#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/widgets/GraphicsItemMemorySlider.h"
#include "bramble_ui/widgets/GraphicsItemPlaylist.h"

/// A small evening on the Play tab's mixed mode, with nothing running. Each cue and memory has one light at full: the
/// left playlist the lights 1 to 4, the right one 11 and 12, memories 1 to 3 the lights 21 to 23, memory 21 light 31.
class PlayedShow : public RunningScreen {
  protected:
    void SetUp() override {
        RunningScreen::SetUp();
        // Cues that hold the whole stage would put each other's lights out.
        SettingsApi::setRecordChangesOnly(true);
        while (PlaylistApi::playlistCount() < 2) PlaylistApi::addPlaylist(-1, "Playlist");
        playbackState().setPlaylist(true, 1);
        for (int light = 1; const char* name : {"Preset", "Dawn", "Storm", "Curtain call"}) AddCue(0, name, light++);
        for (int light = 11; const char* name : {"Band", "Solo"}) AddCue(1, name, light++);
        for (int memory = 0; const char* name : {"House", "Warm wash", "Lectern"}) {
            AddMemory(memory, name, 21 + memory);
            ++memory;
        }
        AddMemory(20, "Mirror ball", 31);
        for (const int playlist : {0, 1}) PlaylistApi::setPlaylistNextEntry(playlist, 0);
        TouchTab(Tab::Play);
        TouchSubItem("Mixed");
    }

    template <class Recording>
    void RecordLight(int light, const Recording& record) {
        ProgrammerApi::setFixtureIntensity(light - 1, 100);
        Wait(100ms);
        record();
        ProgrammerApi::panicRelease();
        Wait(4s);
    }
    void AddCue(int playlist, const QString& name, int light) {
        if (const int count = PlaylistApi::playlistEntryCount(playlist); count > 0) {
            PlaylistApi::playlistGotoEntry(playlist, count - 1, false);
            Wait(2s);
            ProgrammerApi::setFixtureIntensity(light - 2, 0);
        }
        RecordLight(light, [&] { CueApi::addCueToPlaylist(playlist, -1, false, {}, name); });
    }
    void AddMemory(int memory, const QString& name, int light) {
        RecordLight(light, [&] {
            MemoryApi::recordMemoryLook(0, memory, false);
            MemoryApi::recordMemory(0, memory, name);
            MemoryApi::setMemoryBumpMode(0, memory, MemoryBump::momentary);
        });
    }

    /// The lights that are at full once every fade is over.
    QList<int> Lit() {
        Wait(4s);
        QList<int> lit;
        for (int light = 1; light <= 40; ++light) {
            if (Value(light) == fullLevel) lit += light;
        }
        return lit;
    }

    static GraphicsItemPlaylist& List(int side) {
        auto lists = Items<GraphicsItemPlaylist>();
        std::ranges::sort(lists, {}, [](const QGraphicsItem* list) { return list->scenePos().x(); });
        return *lists.at(side);
    }
    static GraphicsItemMemorySlider& Slider(int fader) {
        const auto sliders = Items<GraphicsItemMemorySlider>();
        return **std::ranges::find(sliders, fader, &GraphicsItemMemorySlider::sliderId);
    }
    static void Drop(const QString& text, QPointF place) {
        DropText(*Screen().scene(), place, text);
        Refresh();
    }
};
