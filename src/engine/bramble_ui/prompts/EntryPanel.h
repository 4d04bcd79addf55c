#pragma once

#include <QTimer>
#include <chrono>
#include <functional>

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/GraphicsItemLineEdit.h"
#include "bramble_ui/widgets/PanelFieldDataFormat.h"

class GraphicsItemText;

/// What the on-screen keyboard and the keypad share: a caption, the entry line under the typing rule of a field format,
/// keys that repeat while they are held, OK and Cancel. The console's Edit and Release keys and the PC's Enter and
/// Escape stand for those two. It only signals its end; whoever showed it hides it.
class EntryPanel : public BasePanel {
    Q_OBJECT

  public:
    /// The one that the PC keyboard types on: a visible keyboard goes before a keypad. Null when none is visible.
    static EntryPanel* visibleEntry();
    ~EntryPanel() override;

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant key) override;
    void keyPressEvent(QKeyEvent* event) override;
    const GraphicsItemLineEdit& entry() const { return *entry_; }

  public slots:
    void buttonDownOkCancel(const QVariant& value);
    void processKeyPress(const QVariant& key);
    void processKeyRelease() { repeatTimer_.stop(); }

  signals:
    void editingCancelled();

  protected:
    static constexpr int entryHeight = 60;
    struct Repeat {
        std::chrono::milliseconds first, next;
    };
    enum Answer { Cancel, Ok };

    EntryPanel(const QRectF& rect, QGraphicsItem* parentItem, int hintControl, Repeat repeat);

    /// Shows the text, all selected; one that the format refuses opens an empty entry.
    void begin(const QString& caption, const QString& text, PanelFieldDataFormat format);
    /// A key whose id is typed, unless typeKey knows better. Without an icon it is labelled with its id.
    GraphicsButton* addKey(const QRectF& place, const QString& id, const QString& icon = {});
    void addAnswerKey(const QRectF& place, Answer answer);
    const FieldFormat& format() const { return format_; }
    GraphicsItemLineEdit& entry() { return *entry_; }

    /// Deletes, moves the cursor, or inserts the id.
    virtual void typeKey(const QString& id);
    virtual bool repeats(const QString& /*id*/) const { return true; }
    /// May correct the text.
    virtual QValidator::State judge(QString& text) const = 0;
    virtual void accept() = 0;
    /// What the log calls it.
    virtual QString kind() const = 0;

  private:
    class Validator;
    void buttonDownKeyRepeat();

    const Repeat repeat_;
    FieldFormat format_ = fieldFormat(PanelFieldDataFormat::Text);
    GraphicsItemText* caption_ = nullptr;
    GraphicsItemLineEdit* entry_ = nullptr;
    QString lastKey_;
    QTimer repeatTimer_;
};
