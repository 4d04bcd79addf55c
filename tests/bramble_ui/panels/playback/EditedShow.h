#pragma once

#include "bramble_ui/panels/playback/PlayedShow.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"
#include "records/MacroKind.h"

/// The small evening, with the means to work the form that is on screen.
class EditedShow : public PlayedShow {
  protected:
    static GraphicsItemEditForm& Form() { return *Items<GraphicsItemEditForm>().at(0); }
    static std::string Text(int row) { return Form().findProperty(row)->valueText().toStdString(); }
    static bool IsOffered(int row) { return Form().findProperty(row)->enabled; }

    /// Turns the row's encoder until it reads so.
    static void Choose(int column, int row, const std::string& text) {
        Form().selectColumn(column);
        const int encoder = Form().findProperty(row)->encoder;
        for (int step = 0; step < 24 && Text(row) != text; ++step)
            Form().encoderWheel(encoder, step < 12 ? 1 : -1, false);
        ASSERT_EQ(Text(row), text);
    }
    /// Touches the row's entry button, and types into the pop-up.
    static void Enter(int column, int row, const QString& text) {
        Form().selectColumn(column);
        const QRectF cell = Form().propertyRect(row);
        TouchAt(Form().mapToScene(QPointF(cell.right() - 12, cell.center().y())));
        Type(text + "\n");
    }

    /// The kind and the arguments of each step in a row.
    static std::vector<int> Steps(const StoredMacroClass& macro) {
        std::vector<int> numbers;
        for (const StoredMacroClass::Step& step : macro.steps) {
            numbers.push_back(static_cast<int>(step.kindId));
            for (const StoredMacroClass::Argument& argument : step.arguments) numbers.push_back(argument.value);
        }
        return numbers;
    }
    /// More than an editor can show.
    static StoredMacroClass TwoSteps() {
        return {"Hello",
                {},
                {{std::uint32_t(MacroKind::StopAllEffects), {}, {}}, {std::uint32_t(MacroKind::ReleaseAll), {}, {}}}};
    }
};
