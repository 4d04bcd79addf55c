#pragma once

#include <QStringList>

/// Rows for a rich-text item, of which one is highlighted. The rows are plain texts, whoever wrote them. A longer list
/// shows `capacity` of them, so that one more is seen below the highlight, and "..." at each end where there are more.
QString htmlList(const QStringList& rows, int highlighted, int capacity);
