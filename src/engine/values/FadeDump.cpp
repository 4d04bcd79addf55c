/*
 * Writes a snapshot of the fade pool to a text file in the home directory: a row for each fade,
 * then the handles of the active ones. The text is built in memory under the engine lock, and goes
 * to disk only after that is released, so that a slow disk doesn't hold up the engine.
 */
#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QTextStream>

#include "core/EngineLock.h"
#include "values/FadeClass.h"

namespace {
// Must keep the order in which Describe writes: 20 names for the present movement, then 10 for the
// pending one.
constexpr char columns[] =
    "Handle, Source Item, Source Parent, Buffer, Start Value, Current Value, End Value, Total MS, Start Time MS, "
    "Elapsed MS, Effects Handle, Effects Fade In, Effects Fade Out, Last Value Time, Percent Complete, Profile, "
    "Q FX Handle, Remove When Done, Complete, State,P. Fade, P. MS Elapsed, P. End Value, P. Wait MS, P. Fade MS, "
    "P.Item Handle, P. Parent Handle, P. StartTimeMS, P.Profile, P FX Handle";

/// Writes values with a comma behind each; handles in hexadecimal.
class Line {
  public:
    explicit Line(QTextStream& out) : out_(out) {}
    ~Line() { out_ << '\n'; }
    Line& operator<<(Handle handle) { return Add(QString::number(handle.value(), 16)); }
    Line& operator<<(std::integral auto value) { return Add(QString::number(value)); }
    Line& operator<<(EngineTime time) { return Add(QString::number(time.time_since_epoch().count())); }
    // A missing effect still fills its column, so that later values don't shift.
    Line& operator<<(const FadeClass* fade) { return *this << (fade == nullptr ? Handle() : fade->handle); }

  private:
    Line& Add(const QString& text) {
        out_ << text << ',';
        return *this;
    }
    QTextStream& out_;
};

void Describe(const FadeClass& fade, QTextStream& out) {
    const FadeMovement& now = fade.movement;
    const FadeMovement& next = fade.pending;
    Line line(out);
    // The delay has no column of its own, but completion counts it: with a delay of 500 and a fade
    // of 2000, a running fade with nothing pending is complete from 2501 elapsed.
    line << fade.handle << now.item << now.parent << fade.buffer << fade.startValue << fade.currentValue << now.endValue
         << now.fadeMs << fade.start << now.elapsedMs << now.effect << fade.effectIn << fade.effectOut << fade.lastStep
         << fade.percentComplete << now.profile << now.effect << int(fade.isRemovedWhenDone) << int(fade.IsComplete())
         << Handle(fade.state);
    // The last two go out as plain integers, in decimal: 1f in the columns above is 31 here.
    line << int(fade.hasPending) << next.elapsedMs << next.endValue << next.delayMs << next.fadeMs << next.item
         << next.parent << fade.pendingStart << next.profile.value() << next.effect.value();
}
}  // namespace

void MapFadesClass::Dump() {
    QString text;
    {
        EngineGuard guard;
        QTextStream out(&text);
        out << "Current time: " << GetEngineTimeMs().time_since_epoch().count() << '\n' << columns << '\n';
        ForEach([&](const FadeClass& fade) { Describe(fade, out); });
        for (const FadeClass* fade : active_) out << QString::number(fade->handle.value(), 16) << '\n';
        out << "Wrote " << size() << " fades.";
    }
    // The milliseconds in the name keep earlier dumps from being overwritten.
    QFile file(QDir::homePath() + QString("/FadeDump-%1.txt").arg(QDateTime::currentMSecsSinceEpoch()));
    if (file.open(QIODevice::WriteOnly)) file.write(text.toUtf8());
}
