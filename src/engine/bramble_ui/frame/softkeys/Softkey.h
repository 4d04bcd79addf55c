#pragma once

#include <QObject>
#include <QPointer>

class GraphicsButton;

/// A function key of the screen. It is no graphics item: panels bind their own buttons to it, any number of them. A
/// press of one runs the key's action, and the key shows on all of them the state that it controls, always silently.
/// It owns no button, and forgets one that is deleted. GUI thread only.
class Softkey : public QObject {
    Q_OBJECT

  public:
    enum class Kind { Momentary, Toggle, Exclusive, Passive };
    /// What the key is; the texts are translated already.
    struct Legend {
        QString label;
        QString iconPath;
        QString helpText;
        Kind kind = Kind::Momentary;
        QString radioGroup{};  ///< of an exclusive key
        QString category{};
    };

    explicit Softkey(Legend legend, QObject* parent = nullptr) : QObject(parent), legend_(std::move(legend)) {}

    QString label() const { return legend_.label; }
    QString iconPath() const { return legend_.iconPath; }
    QString helpText() const { return legend_.helpText; }
    QString category() const { return legend_.category; }
    /// Given by the list that holds it; -1 outside a list.
    int id() const { return id_; }
    void setId(int id) { id_ = id; }

    /// The button takes the key's look and behaviour.
    void attachButton(GraphicsButton* button);
    /// The button comes up, enabled and bright; it keeps its look.
    void detachButton(GraphicsButton* button);
    /// The buttons of a disabled key never stay down, and do nothing but write to the log.
    void setDisabled(bool disabled);

  public slots:
    virtual void performDownAction() = 0;
    virtual void performShiftDownAction() = 0;
    /// When the finger lifts, when a toggle is touched again, or when another key of the radio group is pressed.
    virtual void performUpAction() = 0;
    void uiButtonDown();
    void uiButtonUp();
    /// Shows the present state on every button.
    void timerTick();

  signals:
    void softkeyUsed(Softkey* key);

  protected:
    virtual void updateButton(GraphicsButton* /*button*/) {}

  private:
    void applyKind(GraphicsButton* button) const;

    const Legend legend_;
    QList<QPointer<GraphicsButton>> buttons_;
    int id_ = -1;
    bool isDisabled_ = false;
};
