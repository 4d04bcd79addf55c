/*
 * Checks panel layout and activation by building panels off screen and comparing exact rectangles,
 * so the sums behind spacing, cells, rows and weights are pinned down. Setters take effect in the
 * regions or after a relayout, and the expectations build on the state left by earlier calls in
 * the same test. Activation is observed through a subclass that logs its two hooks as plus and
 * minus signs.
 */
#include <gtest/gtest.h>

#include "bramble_ui/frame/BaseGridPanel.h"
#include "bramble_ui/frame/BaseListPanel.h"
#include "bramble_ui/frame/BaseSplitPanel.h"

namespace {
const QRectF area(0, 0, 600, 400);

struct CountingPanel : BasePanel {
    explicit CountingPanel(BasePanel* root) : BasePanel(root, area, nullptr) {}
    void activate(QVariant) override { calls += '+'; }
    void deactivate() override { calls += '-'; }
    std::string calls;
};
}  // namespace

TEST(GraphicsPanel, LeavesTheMainRegionWhatRemains) {
    GraphicsPanel panel(QRectF(0, 0, 800, 480), nullptr);
    EXPECT_EQ(panel.mainRegion()->geometry(), panel.rect());
    EXPECT_FALSE(panel.headerRegion()->isVisible());
    panel.setHeaderHeight(16);
    panel.setFooterHeight(140);
    panel.setLeftWidth(50);
    panel.setRightWidth(50);
    panel.setSpacing(2);
    panel.setLeftWidth(-5);
    // The width of -5 is ignored and 50 stays: x is 50 + 2, the width 800 - 2 * 52 = 696, the
    // height 480 - 18 - 142 = 320.
    EXPECT_EQ(panel.mainRegion()->geometry(), QRectF(52, 18, 696, 320));
    EXPECT_EQ(panel.rightRegion()->geometry(), QRectF(750, 18, 50, 320));
    EXPECT_EQ(panel.footerRegion()->geometry(), QRectF(0, 340, 800, 140));
    // Header, footer and two gaps now need 340 + 140 + 4 = 484 of 480, so nothing is left for the
    // main region.
    panel.setHeaderHeight(340);
    EXPECT_FALSE(panel.mainRegion()->isVisible());
}

TEST(BasePanel, IsActivatedWhenItComesOnScreen) {
    BasePanel root(nullptr, area, nullptr);
    const auto callsOf = [](BasePanel* root, int hintControl) {
        CountingPanel panel(root);
        panel.setHintControlId(hintControl);
        panel.setPanelVisible(false);
        for (const bool visible : {true, true, false}) panel.setPanelVisible(visible);
        return panel.calls;
    };
    // The repeated true adds no second plus, as the hook runs on a change.
    EXPECT_EQ(callsOf(&root, BasePanel::noHintControl), "-+-");
    EXPECT_EQ(callsOf(&root, BasePanel::passiveHintControl), "");
    EXPECT_EQ(callsOf(nullptr, 1000), "");
}

TEST(BaseGridPanel, PlacesAsManyItemsAsItHasCells) {
    BaseGridPanel grid(nullptr, area, nullptr, 2, 3);
    std::vector<GraphicsItemRoundedRect*> items;
    for (int count = 0; count < 7; ++count) {
        grid.appendItem(items.emplace_back(new GraphicsItemRoundedRect(QRectF(9, 9, 9, 9), grid.mainRegion())));
    }
    grid.build();
    // Cells are 200 square with 2 free on each side. Item 5 is in row 1, column 2: x = 2 * 200 +
    // 2, y = 200 + 2.
    EXPECT_EQ(items[5]->geometry(), QRectF(402, 202, 196, 196));
    // Six cells are taken, so the seventh item keeps the rectangle it was made with.
    EXPECT_EQ(items[6]->geometry(), QRectF(9, 9, 9, 9));
    grid.setColumns(0);
    grid.relayout();
    EXPECT_EQ(items[0]->geometry(), QRectF(2, 2, 196, 196));
}

TEST(BaseListPanel, ScrollsAsFarAsItHasRows) {
    BaseListPanel list(nullptr, QRectF(0, 0, 200, 300), nullptr);
    list.build();
    // The scroll offset carries over from one call to the next, so the order of the expectations
    // matters.
    const auto topAfter = [&](int rows, int ticks) {
        while (list.items().size() < rows) list.appendItem(new GraphicsItemRoundedRect({}));
        list.encoderTick(0, ticks);
        return list.items().first()->scenePos().y();
    };
    EXPECT_EQ(topAfter(5, 1), 0);
    EXPECT_EQ(topAfter(10, -1), 0);
    EXPECT_EQ(topAfter(10, 1), -60);
    // Ten rows of 60 in a height of 300 end the scrolling at 600 - 300.
    EXPECT_EQ(topAfter(10, 10), -300);
    EXPECT_EQ(list.items().last()->geometry(), QRectF(0, 540, 200, 58));
}

TEST(BaseSplitPanel, SharesTheRegionByWeight) {
    BaseSplitPanel split(nullptr, area, 3, nullptr, true);
    split.build();
    split.build();
    ASSERT_EQ(split.part(3), nullptr);
    EXPECT_DOUBLE_EQ(split.part(2)->rect().height(), 400.0 / 3);
    split.relayout();
    // Relayout puts parts on whole pixels: 133.33 becomes 133, and the third starts at 2 * 133.
    EXPECT_EQ(split.part(2)->sceneBoundingRect(), QRectF(0, 266, 600, 133));
    split.setWeight(1, 2);
    split.setWeight(3, 9);
    split.relayout();
    // Weights 1, 2, 1 give 100, 200, 100; there is no part 3 to take the 9.
    EXPECT_EQ(split.part(1)->sceneBoundingRect(), QRectF(0, 100, 600, 200));
    for (int part = 0; part < 3; ++part) split.setWeight(part, 0);
    split.relayout();
    EXPECT_EQ(split.part(1)->rect().height(), 200);
}
