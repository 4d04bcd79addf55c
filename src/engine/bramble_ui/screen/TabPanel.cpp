/*
 * Builds the root panel of the touch screen and ties it to the engine. The constructor only sets
 * sizes and each tab's first panel; build() does the rest in an order that matters. makePanels()
 * fills panels_, buildFooter() then makes tool strips whose tools point to those panels, and
 * connectEngine() follows because its handlers need the tab strip and the prompt. After that
 * build() enters the Select tab, runs one tick and starts the timer that repeats it. From then on
 * signals from the strips and the engine drive the panel.
 */
#include "bramble_ui/screen/TabPanel.h"

#include <QKeyEvent>

#include "bramble_ui/facade/EngineInterface.h"
#include "bramble_ui/facade/WallStationSettings.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/StatusBar.h"
#include "bramble_ui/frame/TabButtonControl.h"
#include "bramble_ui/frame/strips/PlaybackToolStrips.h"
#include "bramble_ui/frame/strips/SelectionToolStrips.h"
#include "bramble_ui/frame/strips/ToolStripStack.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/screen/SideButtons.h"
#include "bramble_ui/screen/TabTables.h"
#include "bramble_ui/widgets/GraphicsItemBubbleHelpOverlay.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"
#include "bramble_ui/widgets/GraphicsItemRect.h"
#include "bramble_ui/widgets/Resources.h"
#include "core/EngineState.h"
#include "core/SettingsStore.h"

namespace {
constexpr int refreshMs = 100;
constexpr qreal hintButtonOpacity = 0.6;
}  // namespace

// The member initialisers have run by now, so tab_ is already Select. No panel exists before
// build(), but shown_ is filled here so that shownPanelId() names a first panel for each tab from
// the start.
TabPanel::TabPanel(const PanelRows& panels, const QRectF& rect) : PanelHost(nullptr, rect, nullptr), rows_(panels) {
    setRootPanel(this);
    setHintControlId(passiveHintControl);
    setHintControlMode(static_cast<int>(tab_));
    setHeaderHeight(16);
    setFooterHeight(140);
    setLeftWidth(50);
    setRightWidth(50);
    setSpacing(2);
    mainRegion()->setId("TabPanel:Main");
    for (int tab = 0; tab < tabCount; ++tab) shown_[tab] = tabRow(static_cast<Tab>(tab)).firstPanel;
}

// Each slot is emptied before its panel is deleted, so a panel that asks for one already gone gets
// null and not a dangling pointer.
TabPanel::~TabPanel() {
    // The panels may still ask for their host as they go, so they go while it is whole, the youngest first.
    for (BasePanel*& panel : panels_ | std::views::reverse) delete std::exchange(panel, nullptr);
}

void TabPanel::build() {
    consoleDisplay->setHost(this);
    const bool wasLocked = GetSetting(WallStationKey::isLocked).toInt() != 0;
    new StatusBar(headerRegion()->rect(), headerRegion());
    prompt_ = std::make_unique<Prompt>(*this, this, rect(), this);
    consoleDisplay->setKeyEventTaker([this](QKeyEvent* event) {
        // Above an open keyboard, Escape stops the countdown to the end.
        const bool isForPower = event->key() == Qt::Key_Escape && topPopup() == panel(PanelId::Power);
        return !isForPower && prompt_->takeKeyEvent(event);
    });

    makePanels();
    buildFooter();
    buildHintItems();
    sideButtons_ = std::make_unique<SideButtons>(*this);
    connect(sideButtons_.get(), &SideButtons::buttonDown, this, &TabPanel::viewButtonDown);
    connect(sideButtons_.get(), &SideButtons::buttonUp, this, &TabPanel::viewButtonUp);
    if (editionFlag) footerButtons_ = std::make_unique<FooterButtons>(*this);
    connectEngine();

    logTab(Tab::Select);
    // Called directly, because tab_ is Select from the start and tabChanged() would return without
    // showing a panel.
    enterTab(Tab::Select);
    activeAttributesChanged();
    // One tick by hand, so that the lamps and side buttons need not wait for the first 100 ms to
    // pass.
    timerInterrupt();
    timer_.callOnTimeout(this, &TabPanel::timerInterrupt);
    timer_.start(refreshMs);
    // Comes last, so that the lock screen lies over a finished Select tab.
    if (wasLocked) showPopup(panel(PanelId::Lock));
}

// Each panel is built as soon as it is stored, so one that asks for others in its build() finds
// lower ids and gets null for higher ones. A skipped id stays null. An id for the main region that
// has no row gets a plain BasePanel, so that the tab still has something to show and tick.
void TabPanel::makePanels() {
    for (int index = 0; index < panelIdCount; ++index) {
        const auto id = static_cast<PanelId>(index);
        const auto row = std::ranges::find(rows_, id, &PanelRow::id);
        if (!isInThisEdition(id) || (row == rows_.end() && isPopup(id))) continue;
        // Pop-ups cover the whole screen and belong to the root. The other panels lie on one
        // another in the main region, where visibility alone decides which is seen.
        const PanelSite site =
            isPopup(id) ? PanelSite{this, rect(), this} : PanelSite{this, mainRegion()->rect(), mainRegion()};
        BasePanel* const made = row != rows_.end() ? row->make(site) : site.make<BasePanel>();
        panels_[index] = made;
        made->build();
        made->setPanelVisible(false);
        made->setPos(0, 0);
    }
}

// Tool strips take the upper half of the footer and tabs the lower. With the sizes from the
// constructor, 140 high gives each 70, and editionFlag keeps 50 free at both ends.
void TabPanel::buildFooter() {
    const qreal margin = editionFlag ? leftRegion()->width() : 0;
    const QRectF strip(0, 0, footerRegion()->width() - 2 * margin, footerRegion()->height() / 2);
    toolStrips_ = new ToolStripStack(this, strip, footerRegion());
    toolStrips_->setPos(margin, 0);
    tabStrip_ = new TabButtonControl(strip.translated(margin, strip.height()), footerRegion());

    for (int index = 0; index < tabCount; ++index) {
        const Legend& legend = tabRow(static_cast<Tab>(index)).legend;
        TabItem* const tab = tabStrip_->addTab(legend.shownName(), legend.shownIcon());
        if (static_cast<Tab>(index) != Tab::Record) continue;
        tab->alternateKey = ConsoleKey::record;
        tab->alternateName = tr("Update");
        tab->alternateIcon = ":/images/icons/update.png";
    }
    for (const SubItemRow& row : subItemRows()) addSubItem(row);

    // Connected only when the tabs and sub-items are in, so nothing that the strip signals while
    // it is filled reaches these handlers.
    connect(tabStrip_, &TabButtonControl::buttonPress, this, &TabPanel::buttonDown);
    connect(tabStrip_, &TabButtonControl::internalItemClicked, this, &TabPanel::subItemClicked);
    connect(tabStrip_, &TabButtonControl::tabChanged, this, &TabPanel::tabChanged);
}

void TabPanel::addSubItem(const SubItemRow& row) {
    // The row holds a pointer to a member of the theme, so it names a colour and the theme
    // supplies it. The sub-item and its strip share that colour.
    const QColor& color = theme().*row.color;
    tabStrip_->addSubItem(static_cast<int>(row.tab), row.id, row.legend.shownName(), row.legend.shownIcon(), color);
    ToolStrip* const strip = makeToolStrip(row);
    // A row of kind None keeps its sub-item but has no strip.
    if (strip == nullptr) return;
    strip->setBrush(color);
    // Stored under the key by which enterTab() and subItemClicked() ask for it.
    toolStrips_->addToolStrip(row.stripKey(), strip);
    // The groups select by themselves.
    if (row.strip != StripKind::Groups) {
        connect(strip, &ToolStrip::toolActivated, this, &TabPanel::toolStripToolActivated);
    }
}

// Makes the strip of one sub-item over the full area of toolStrips_, or null for kind None. What
// stripArgument means depends on the kind: a group type, a row of the family strips or a playback
// side.
ToolStrip* TabPanel::makeToolStrip(const SubItemRow& row) {
    const QRectF area = toolStrips_->rect();
    const int key = row.stripKey();
    switch (row.strip) {
        case StripKind::Groups: {
            auto* const strip = new GroupSelectToolStrip(area, toolStrips_, key);
            strip->setGroupType(row.stripArgument);
            connect(strip, &GroupSelectToolStrip::showMoreGroups, this, &TabPanel::displayGroupSelector);
            return strip;
        }
        case StripKind::Family:
            return makeFamilyStrip(row);
        case StripKind::MemoryPages: {
            auto* const strip = new MemoryPageSelectToolStrip(area, toolStrips_, key);
            // Memory pages are in record mode on the Record tab alone, while the playlists below
            // are in it on whatever tab they stand.
            strip->setRecordMode(row.tab == Tab::Record);
            return strip;
        }
        case StripKind::Playlists: {
            auto* const strip = new PlaylistSelectToolStrip(area, toolStrips_, key);
            strip->setRecordMode(true);
            return strip;
        }
        case StripKind::LibraryPages:
            return new LibraryPageSelectToolStrip(area, toolStrips_, key);
        case StripKind::Playlist: {
            auto* const strip = new PlaylistToolStrip(area, toolStrips_, key);
            strip->setPlaybackSide(row.stripArgument);
            return strip;
        }
        case StripKind::MixedMode:
            return new MixedModePlayToolStrip(area, toolStrips_, key);
        case StripKind::Schedule: {
            auto* const strip = new ToolStrip(area, toolStrips_, key);
            strip->setTitle(row.legend.shownName());
            strip->setSelectionMode(ToolStrip::SelectionMode::Momentary);
            // This tool sends a code and names no panel, so toolStripToolActivated() passes it on
            // to the shown panel.
            strip->addTool(
                ToolStripTool::sending(StripCode::addEvent, tr("Add Event"), ":/images/icons/plus_green.png"), true);
            return strip;
        }
        case StripKind::None:
            break;
    }
    return nullptr;
}

// The tools take their panel pointers here, which is why the panels must exist before the footer.
// A panel that was not made gives null, and choosing its tool is then logged and otherwise
// ignored.
ToolStrip* TabPanel::makeFamilyStrip(const SubItemRow& row) {
    const FamilyStripRow& family = familyStripRow(row.stripArgument);
    auto* const strip = new FamilyToolStrip(toolStrips_->rect(), toolStrips_, row.stripKey());
    strip->setTitle(tr(family.title));
    for (const ToolRow& tool : family.tools) {
        strip->addTool({tool.id, tool.legend.shownName(), tool.legend.shownIcon(), ToolStripTool::Kind::ShowPanel,
                        tool.mode, panel(tool.panel), tool.hintValue});
    }
    // addSubItem() connects the strip only after this returns, so the first choice does not open a
    // panel.
    strip->selectTool(family.selectedTool);
    return strip;
}

// The overlay starts out transparent and the buttons hidden, until showHintOverlay() brings them
// up together.
void TabPanel::buildHintItems() {
    hintOverlay_ = new GraphicsItemBubbleHelpOverlay(rect(), 0, this);
    hintOverlay_->setOpacity(0);
    auto* const dismiss = new GraphicsItemDismissButton(QRectF(rect().width() - 40, 0, 40, 40), 1, this);
    dismiss->setColor(theme().hintColor);
    connect(dismiss, &GraphicsItemDismissButton::buttonPress, this, [this] { hideHints(); });
    auto* const guide = new GraphicsItemIconButton(QRectF(0, 0, 60, 60), this, tr("Help"), "?", {},
                                                   ui::icon(":/images/icons/enterhelp.png"));
    connect(guide, &GraphicsButton::buttonDown, this, &TabPanel::displayHelp);
    hintButtons_ = {dismiss, guide};
    for (QGraphicsItem* button : hintButtons_) {
        button->setOpacity(hintButtonOpacity);
        button->hide();
    }
}

void TabPanel::hideHintOverlay() {
    hintOverlay_->fadeOut();
    consoleDisplay->setKeyBlink(ConsoleKey::help, Blink::steady);
    for (QGraphicsItem* button : hintButtons_) button->hide();
}

void TabPanel::showHintOverlay(const QString& imagePath) {
    // Images add up in the overlay, so the last hint has to go before this one comes.
    hintOverlay_->clearImages();
    hintOverlay_->addImage(imagePath);
    hintOverlay_->fadeIn();
    consoleDisplay->setKeyBlink(ConsoleKey::help, Blink::even);
    for (QGraphicsItem* button : hintButtons_) button->show();
}

void TabPanel::connectEngine() {
    const FacadeCore* const engine = facadeCore;
    connect(engine, &FacadeCore::activeAttributesChanged, this, &TabPanel::activeAttributesChanged);
    // Other lights may offer other families, so a new selection takes the same path as a change of
    // attributes.
    connect(engine, &FacadeCore::fixtureSelectionChanged, this, &TabPanel::activeAttributesChanged);
    connect(engine, &FacadeCore::blindModeEntered, tabStrip_, &TabButtonControl::altModeEntered);
    // The kind of blind mode is noted as it begins, for use when it ends. Plain blind mode moves
    // to Select; a preview leaves the tab alone, unless that is Record.
    connect(engine, &FacadeCore::blindModeEntered, this, [this] {
        isPreview_ = ProgrammerApi::isPreview();
        if (!isPreview_ || tab_ == Tab::Record) blindModeEntered();
    });
    connect(engine, &FacadeCore::blindModeExited, tabStrip_, &TabButtonControl::altModeExited);
    connect(engine, &FacadeCore::blindModeExited, this, [this] {
        // Reads and clears the flag in one step. After plain blind mode the screen goes to Play,
        // and after a preview it stays on its tab.
        if (!std::exchange(isPreview_, false)) setCurrentTab(Tab::Play);
    });
    connect(engine, &FacadeCore::confirmFullReleaseAllItems, this,
            [this] { showPopup(panel(PanelId::ConfirmRelease)); });
    connect(engine, &FacadeCore::messageRaised, prompt_.get(), &Prompt::showMessage);
    connect(engine, &FacadeCore::blindUpdateAsked, this, [this](const QString& question) {
        if (prompt_->isSaid(question)) return;  // keys may ask for it again
        // Whoever plays may have pressed a wrong key, and can leave the one who types to his preview.
        const auto mode = ProgrammerApi::isPreview() ? MessageBoxMode::YesNoCancel : MessageBoxMode::YesNo;
        prompt_->ask(this, mode, question, [](Prompt::Answer answer) {
            // Cancel, which is offered only in a preview, matches neither line, so the engine is
            // told nothing.
            if (answer == Prompt::Answer::Yes) ProgrammerApi::blindModeUpdateItem();
            if (answer == Prompt::Answer::No) ProgrammerApi::blindModeUpdateItemCancelled();
        });
    });
    // The question can be settled without an answer here, and then it must not stay on the screen.
    connect(engine, &FacadeCore::blindUpdateSettled, prompt_.get(), &Prompt::withdraw);
    connect(engine, &FacadeCore::releaseKeyLightChanged, this, [](const QColor& color, quint32 pattern) {
        consoleDisplay->setKeyLight(ConsoleKey::release, color, pattern);
    });
}
