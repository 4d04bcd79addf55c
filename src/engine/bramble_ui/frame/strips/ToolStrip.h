#pragma once

#include <vector>

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

class BasePanel;

struct ToolStripTool {
    /// What the tab panel does with a tool of one of its strips.
    enum class Kind { None, ShowPanel, SendCode };

    /// A tool whose id is the code that it sends to the shown panel.
    static ToolStripTool sending(int code, const QString& label, const QString& icon) {
        return {code, label, icon, Kind::SendCode, code};
    }

    int id = 0;
    QString label{};
    QString icon{};  ///< its path
    Kind kind = Kind::None;
    int parameter = 0;  ///< the panel's mode, or the code
    BasePanel* panel = nullptr;
    int hintValue = 0;
    bool enabled = true;
    bool active = false;
    bool isLabelFirst = false;  ///< the label gets all its lines, if need be in the icon's place

    bool operator==(const ToolStripTool&) const = default;
};

/// A row of tools in equal slots, behind a title that reads upwards. The main tools fill it from the left, as many as
/// have room beside the trailing ones, which fill it from the right. A touch is reported with the strip's id and the
/// tool's; the slot that hears of it may change the tools. The strip repaints only when it looks different.
class ToolStrip : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    enum class SelectionMode {
        Radio,            ///< one main tool is active
        Toggle,           ///< each touch reports the tool and flips it
        Momentary,        ///< active while touched
        ReleasableRadio,  ///< a touch on the active tool leaves none active
    };
    using Tools = std::vector<ToolStripTool>;

    ToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id = {});

    QString title() const { return title_; }
    void setTitle(const QString& title) { change(title_, title); }
    /// Drawn below the title; none at first.
    void setIcon(const QString& path) { change(icon_, path); }
    void setSelectionMode(SelectionMode mode) { mode_ = mode; }
    /// The dark colour of a family; any other number changes nothing.
    void setColorScheme(int family);

    void addTool(const ToolStripTool& tool, bool trailing = false);
    const Tools& mainTools() const { return mainTools_; }
    const Tools& trailingTools() const { return trailingTools_; }
    /// Null when there is none; valid until the tools change.
    const ToolStripTool* findTool(const QVariant& id) const;
    /// The first active main tool, or null.
    const ToolStripTool* activeTool() const;
    void setToolEnabled(int id, bool enabled);
    /// Makes a main tool active and reports it, an invalid id the first one. Not in a momentary strip.
    void selectTool(const QVariant& id);

    int slotCount() const { return slotCount_; }
    /// Where that tool can be touched; empty when it has no slot.
    QRectF toolRect(int id) const;

    /// Brings the tools up to date; the stack calls it when it shows the strip, and every touch does.
    virtual void refresh();
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  public slots:
    virtual void timerInterrupt() {}
    virtual void buttonDown(QVariant /*key*/) {}

  signals:
    void toolActivated(QVariant stripId, QVariant toolId);
    void toolDeactivated(QVariant stripId, QVariant toolId);

  protected:
    /// Each slot stays as active as it is.
    void setMainTools(Tools tools);
    /// Makes the main tool at that place the only active one, silently.
    void markTool(int place);
    /// For how many main tools there is room.
    int freeSlots() const { return slotCount_ - static_cast<int>(trailingTools_.size()); }

    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent* event) override;
    QVariant itemChange(GraphicsItemChange change, const QVariant& value) override;

  private:
    int slotAt(qreal x) const;
    QRectF slotRect(int slot) const;
    ToolStripTool* toolIn(int slot);
    const ToolStripTool* toolIn(int slot) const { return const_cast<ToolStrip*>(this)->toolIn(slot); }
    void pressTool(int slot);
    void deactivateTool(int place);
    void deactivateAllBut(int place);
    void paintTitle(QPainter* painter) const;

    const int slotCount_;
    QString title_, icon_;
    Tools mainTools_, trailingTools_;
    SelectionMode mode_ = SelectionMode::Radio;
};
