#pragma once

#include <gmock/gmock.h>

#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/widgets/UiTheme.h"

/// Something that a panel was told: what, and with which number.
struct Heard {
    PanelId panel;
    std::string what;
    int value = 0;

    bool operator==(const Heard&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Heard& heard) {
        // The value is printed in hex, so -1 appears as 0xffffffff in a failure.
        return out << "panel " << static_cast<int>(heard.panel) << ' ' << heard.what << " 0x" << std::hex
                   << heard.value;
    }
};
using Hearing = std::vector<Heard>;

/// Stands in any panel's place and notes what the frame tells it.
class Probe : public BasePanel, public FamilyPanel, public RecordPanel, public GroupSelectorPanel {
  public:
    // One list for the probes together keeps the order of calls across panels. It outlives the
    // probes, so it has to be cleared between tests.
    static inline Hearing heard;

    Probe(PanelId id, const PanelSite& site) : BasePanel(site.host, site.rect, site.parentItem), id_(id) {}

    void activate(QVariant context) override {
        isActive = true;
        // Activation without a context sets the flag but leaves no entry, so an expected list
        // names only activations that carry something.
        if (context.isValid()) note("activate", context.toInt());
    }
    void deactivate() override { isActive = false; }
    void buttonDown(QVariant value) override { note("down", value.toInt()); }
    void buttonUp(QVariant value) override { note("up", value.toInt()); }
    void encoderTick(QVariant, int ticks) override { note("turn", ticks); }
    // Only the fader is noted and its level dropped, the other way round from a turn, which keeps
    // the ticks and not the encoder.
    void sliderValue(QVariant fader, int) override { note("fader", fader.toInt()); }
    void timerInterrupt() override { ++refreshes; }
    void setFamily(int chosen) override { family = chosen; }
    void resetRecordState() override { note("reset"); }
    void setGroupType(int type) override { note("groups", type); }

    bool isActive = false;
    int refreshes = 0;
    int family = -1;

  protected:
    void note(const char* what, int value = 0) { heard.push_back({id_, what, value}); }

  private:
    PanelId id_;
};

/// Has two pages, one step of zoom, a filter and an Edit key.
struct GridProbe : Probe, PageablePanel, ZoomablePanel, AerialViewPanel, FilterablePanel, EditablePanel {
    using Probe::Probe;

    void pageForward(int pages) override { page += pages; }
    void pageBack(int pages) override { page -= pages; }
    // The paging calls do not clamp, so the caller has to ask first: one step from page 0 gives
    // page 1, where this turns false and canPageBack true.
    bool canPageForward() const override { return page < 1; }
    bool canPageBack() const override { return page > 0; }
    void zoomIn(int steps) override { zoom += steps; }
    void zoomOut(int steps) override { zoom -= steps; }
    bool canZoomIn() const override { return zoom < 1; }
    bool canZoomOut() const override { return zoom > 0; }
    void showAerialView() override { isAerial = true; }
    void hideAerialView() override { isAerial = false; }
    bool isAerialViewShown() const override { return isAerial; }
    int currentFilterIndex() const override { return filter; }
    int currentFenceRoom() const override { return 0; }
    QStringList filterNames() const override { return {}; }
    void setFilter(qint32, int index, bool) override { filter = index; }
    QColor editKeyColor() const override { return editColor; }
    quint32 editKeyBlinkPattern() const override { return Blink::slow; }

    int page = 0, zoom = 0, filter = 0;
    bool isAerial = false;
    QColor editColor = theme().keyIdleColor;
};

struct ScenesProbe : Probe, MemoryFaderPanel {
    using Probe::Probe;

    void syncFaderHandles() override { note("sync"); }
    bool isEditing() const override { return isInEditMode; }

    bool isInEditMode = false;
};

/// The frame alone, with a probe in the place of every panel.
class ProbedScreen : public RunningScreen {
  protected:
    PanelRows Panels() override { return rows(std::make_index_sequence<panelIdCount>()); }
    void SetUp() override {
        RunningScreen::SetUp();
        // Cleared after the base has set up, so that nothing the panels heard during it stays in
        // the list.
        Probe::heard.clear();
    }

    /// What the panels are told while the operator does this.
    static Hearing During(const std::function<void()>& act) {
        Probe::heard.clear();
        act();
        return std::exchange(Probe::heard, {});
    }
    static Hearing Pressing(ConsoleKeyCode key) {
        return During([key] { Press(key); });
    }
    static Hearing Pressed(PanelId panel, ConsoleKeyCode key) { return {{panel, "down", key}, {panel, "up", key}}; }
    static void Open(PanelId popup) { consoleDisplay->displayPopup(popup); }

  private:
    // The id is a template argument because a factory receives only the site. rows makes one
    // factory for each index, so the PanelId values must run from 0 without gaps.
    template <PanelId id>
    static BasePanel* make(const PanelSite& site) {
        if (id == PanelId::FixtureGrid) return new GridProbe(id, site);
        return id == PanelId::Scenes ? new ScenesProbe(id, site) : new Probe(id, site);
    }
    template <std::size_t... index>
    static PanelRows rows(std::index_sequence<index...>) {
        return {{static_cast<PanelId>(index), make<static_cast<PanelId>(index)>}...};
    }
};
