#pragma once

#include "effects/EffectsDLLBaseClass.h"

/// Moves pan and tilt along a shape around where the lamp points.
class EffectsClass_Position : public EffectsDLLBaseClass {
  public:
    EffectsClass_Position();
    bool ComputeElement(Data& data, const ElementStep& step) const override;
    QString GetTypeName(const Data& data, const QString&) const override { return NameOfOption(data, Fx::Shape); }
    void PrepareCycle(Data& data) const override;
};

/// Moves one attribute by a function of the phase.
class EffectsClass_WaveFunction : public EffectsDLLBaseClass {
  public:
    EffectsClass_WaveFunction();
    bool ComputeElement(Data& data, const ElementStep& step) const override;
    QString GetTypeName(const Data& data, const QString& attributeName) const override;
};

/// Switches one attribute between two levels, so that a block travels along the row of fixtures.
class EffectsClass_LinearFunction : public EffectsDLLBaseClass {
  public:
    EffectsClass_LinearFunction();
    bool ComputeElement(Data& data, const ElementStep& step) const override;
    QString GetTypeName(const Data& data, const QString& attributeName) const override {
        return NameOfOption(data, Fx::LinearFunction, " on " + attributeName);
    }
    void PrepareCycle(Data& data) const override;
};

/// Turns the hue of a mixed colour.
class EffectsClass_ColorEffects : public EffectsDLLBaseClass {
  public:
    EffectsClass_ColorEffects();
    bool ComputeElement(Data& data, const ElementStep& step) const override;
    QString GetTypeName(const Data& data, const QString&) const override {
        return NameOfOption(data, Fx::ColorFunction);
    }
};

/// The flyout: the beam sweeps down, and is lit for the second half of the way.
class EffectsClass_ML_Bling : public EffectsDLLBaseClass {
  public:
    EffectsClass_ML_Bling();
    bool ComputeElement(Data& data, const ElementStep& step) const override;
    QString GetTypeName(const Data& data, const QString&) const override {
        return NameOfOption(data, Fx::BlingFunction);
    }
};

/// What the two chases share: each cycle is one step through the cues of a list or the looks of a page.
class ChaseBaseClass : public EffectsDLLBaseClass {
  public:
    void PrepareCycle(Data& data) const override;
    void BeginCycle(Data& data) const override;
    bool OnParameterChange(Data& data, Fx::Id id) const override;
    std::optional<double> OverrideCycle(Data& data) const override;

  protected:
    struct ChaseOrder : EffectInstanceData {
        /// So many steps ahead of the present one. The order must not be empty.
        Handle ItemAt(std::size_t ahead) const { return order[(step + ahead) % order.size()]; }

        std::vector<Handle> order;
        std::size_t step = 0;
        int count = 0;  ///< of the items that the order was made from

        // Of a bump chase
        std::vector<Handle> bumped;  ///< the looks that it has pressed, or for a build dealt with
        Handle lastItem;
    };

    ChaseBaseClass();
    /// The rate is so low that the chase stands still.
    static bool IsHalted(const Data& data);
    static EffectEncoderPage DurationPage();
};

/// Gives the fixtures the values of one item after the other.
class EffectsClass_Chase : public ChaseBaseClass {
  public:
    EffectsClass_Chase();
    bool ComputeElement(Data& data, const ElementStep& step) const override;
    QString GetTypeName(const Data&, const QString&) const override { return "Chase"; }
};

/// Presses the buttons of one look after the other.
class EffectsClass_BumpChase : public ChaseBaseClass {
  public:
    EffectsClass_BumpChase();
    /// Called once a tick, for no element.
    bool ComputeElement(Data& data, const ElementStep&) const override;
    QString GetTypeName(const Data&, const QString&) const override { return "Bump Chase"; }
    void PrepareCycle(Data& data) const override;
    void FreeInstanceData(Data& data) const override;

  private:
    static void StepChase(const Data& data, ChaseOrder& chase, bool isPositive);
    static void StepBuild(const Data& data, ChaseOrder& chase, bool isPositive);
};
