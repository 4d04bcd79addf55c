#pragma once

#include <QList>
#include <QObject>
#include <QRectF>

#include "bramble_ui/facade/MemoryApi.h"
#include "core/ConsoleControls.h"

class GraphicsItemMemorySlider;
class QGraphicsItem;

/// A row of touch faders that stand for consecutive memories of a page, and the lamps of the bump keys below them.
/// Twenty faders leave a gap between their halves, as the console's do. Faders count from 0. The owner is the bank's
/// QObject parent; the faders belong to their parent item.
class MemoryFaderBank : public QObject {
    Q_OBJECT

  public:
    /// Smooths the steps of a fader.
    static constexpr double faderFadeSeconds = 0.2;

    MemoryFaderBank(QObject* owner, QGraphicsItem* parentItem, const QRectF& area, int count);

    /// Makes it play the current page from its offset: the handles follow the console's faders, a finger or the end of
    /// a hold moves the memory, and what is dropped on an empty fader is recorded there.
    void makeLive();
    /// Moves the memory that lies on this fader of the console.
    static void playFader(int fader, qreal level, double fadeSeconds = faderFadeSeconds);
    /// A hand has moved the console's fader. The memory follows once it has been picked up, whatever is on screen; on
    /// hold, when that ends.
    void moveConsoleFader(ConsoleFaderId fader, int value);

    /// One read of the engine. For a live bank.
    void refresh();
    /// By what was read last. Dark without a memory; blinking red until the fader has picked it up; else blue, which
    /// in a live bank blinks while the key has it on. A live bank also names the simulated faders.
    void lightBumpKeys() const;
    /// After a change of page or offset, and on coming on screen: the simulated faders go to their new memories, and
    /// real ones have to pick theirs up.
    void takeConsoleFaders();

    const QList<GraphicsItemMemorySlider*>& faders() const { return faders_; }
    int count() const { return static_cast<int>(faders_.size()); }
    /// As read last, by fader.
    const QList<MemoryData>& memories() const { return memories_; }
    /// -1 for none.
    void highlight(int fader);

  signals:
    void faderTouched(int fader);
    void deletePressed(int fader);
    /// After a drop on a live bank.
    void memoryDropped(int fader);

  private:
    void followPlace();
    void read(int page, int firstMemory);

    QList<GraphicsItemMemorySlider*> faders_;
    QList<MemoryData> memories_;
    std::pair<Handle, int> place_;  ///< of a live bank: its page and its first memory
    bool isLive_ = false;
};

/// Blue, and blinking while the memories are pinned.
void lightHoldKey();
