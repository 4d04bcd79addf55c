#pragma once

#include <QList>
#include <QStringList>
#include <array>
#include <optional>

#include "bramble_ui/facade/FacadeCore.h"

/// The ready-made effects, as the tools that start them are numbered.
namespace EffectTool {
// clang-format off
enum {
    none,
    marquee, wave, strobe, flashOn, flashOff, twinkle,
    rainbow, step,
    ballyhoo, canCan, panCan, circle,
    iris, zoom, edge,
};
// clang-format on
}  // namespace EffectTool

/// What an encoder turns of an effect.
struct EffectEncoderText {
    QString name{};  ///< empty when it turns nothing
    QString valueText{};
};
using EffectEncoders = std::array<EffectEncoderText, 4>;

/// The effects that run. An effect is named by the number of its handle, 0 is none. Of each family one may be chosen,
/// whose first four parameters are on the encoders. Pinned or blind, they are those of the operator's own buffer, which
/// the stage doesn't show.
class EffectApi {
  public:
    /// Fills both lists anew with those that move a family: a line about each, and its name.
    static void runningEffects(int family, QStringList& descriptions, QList<int>& effects);
    /// On the selected fixtures; it becomes the chosen one. A tool of another family starts nothing.
    static void startEffect(int family, int tool);
    static void stopEffect(int effect);

    static void selectRunningEffect(int family, int effect);
    static int runningEffectHandle(int family);
    /// Nothing when no effect is chosen, or that one has ended.
    static std::optional<EffectEncoders> runningEffectEncoders(int family);
    static void adjustRunningEffectParameter(int family, int encoder, int ticks);
};
