#pragma once

#include <QCoreApplication>
#include <QVariant>

class GraphicsItemEditForm;
struct MemoryData;

/// The rows of a form for a memory's name and its bump button.
class MemoryRows {
    Q_DECLARE_TR_FUNCTIONS(MemoryRows)

  public:
    enum Id : int { name = 1, bumpOn = 4, bumpOff, bumpMode = 0x101, radioGroup };

    enum class Times { aboveBumpMode = 1, belowBumpMode = 4 };
    static void add(GraphicsItemEditForm& form, Times place);
    /// The row's value for what was typed into it.
    static QVariant converted(const QVariant& id, const QVariant& typed);

    static void showTitle(GraphicsItemEditForm& form, int page, int memory);
    /// Rows that the operator has changed keep their values.
    static void show(GraphicsItemEditForm& form, const MemoryData& memory);
    static void store(const GraphicsItemEditForm& form, int page, int memory);
};
