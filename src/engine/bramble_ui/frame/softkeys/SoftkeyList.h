#pragma once

#include <QMap>
#include <QTimer>
#include <memory>
#include <vector>

#include "bramble_ui/frame/softkeys/Softkey.h"

/// A fixed row of soft keys, which it owns, and the order in which they were last used.
class SoftkeyList : public QObject {
    Q_OBJECT

  public:
    const QList<Softkey*>& keys() const { return keys_; }
    /// Null beyond the ends.
    Softkey* softkey(int index) const { return keys_.value(index); }
    /// The keys of each category, in the list's order.
    QMap<QString, QList<Softkey*>> categories() const;
    /// The latest first. The first five keep their places while they are used again.
    const QList<Softkey*>& usedSoftkeys() const { return used_; }

  public slots:
    void softkeyUsed(Softkey* key);

  signals:
    void usedSoftkeysChanged();

  protected:
    SoftkeyList(int firstId, QObject* parent) : QObject(parent), firstId_(firstId) {}
    /// The list becomes its parent.
    void append(Softkey* key);

  private:
    const int firstId_;
    QList<Softkey*> keys_, used_;
};

/// The keys that work on the selected lights, or stand for keys of the console.
class ProgrammingSoftkeys : public SoftkeyList {
    Q_OBJECT

  public:
    explicit ProgrammingSoftkeys(QObject* parent = nullptr);
};

/// The keys of one playback, which show its state 25 times a second.
class PlaylistSoftkeys : public SoftkeyList {
    Q_OBJECT

  public:
    /// Side 0 is the left one.
    explicit PlaylistSoftkeys(int side, QObject* parent = nullptr);

  private:
    QTimer tickTimer_;
};
