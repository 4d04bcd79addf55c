#pragma once

#include <QStringList>
#include <optional>

#include "bramble_ui/facade/DisplayValues.h"

/// What there is to say of one light.
struct CurrentFixtureAttributeDisplayData {
    /// Of one attribute, in the order of InfoApi::attributeHeaders.
    struct Row {
        QStringList fields{};
        LevelSource source = LevelSource::None;
    };

    QString number{}, label{}, manufacturer{}, type{}, addresses{};
    QList<Row> rows{};
};

/// What the information view shows. A light is named by its place in the selection; a place that doesn't exist stands
/// for the first.
class InfoApi {
  public:
    enum Report { lights, show, locks, media };

    static QStringList attributeHeaders();
    /// So many attributes from `first` on are filled in, for each is looked up in every cue; the other rows are empty.
    /// Nothing without a selection.
    static std::optional<CurrentFixtureAttributeDisplayData> currentFixtureAttributes(int position, int first,
                                                                                      int count);
    /// As rich text. That of the lights says only what their table can't: that none is selected.
    static QString buildInfoReport(Report report);
};
