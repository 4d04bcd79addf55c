/*
 * Cuts a window out of the rows and joins it as coloured lines.
 */
#include "bramble_ui/panels/common/HtmlList.h"

QString htmlList(const QStringList& rows, int highlighted, int capacity) {
    // With 10 rows, a capacity of 5 and row 6 highlighted, `first` is 3 and rows 3 to 7 show.
    const int first = rows.size() > capacity ? std::max(highlighted - (capacity - 2), 0) : 0;
    // The blank line holds the place of the dots.
    QStringList lines(first > 0 ? "..." : "");
    for (int index = first; const QString& row : rows.mid(first, capacity)) {
        const QString colour = index++ == highlighted ? "red" : "white";
        lines += "<font color=\"" + colour + "\">" + row.toHtmlEscaped() + "</font>";
    }
    if (first + capacity < rows.size()) lines += "...";
    return lines.join("<br>");
}
