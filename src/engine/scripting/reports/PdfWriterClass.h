#pragma once

#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>

/// The paper of a report. Margins are in its units.
struct PageOptions {
    QPageSize::PageSizeId paper = QPageSize::Letter;
    QPageLayout::Orientation orientation = QPageLayout::Portrait;
    double pointsPerUnit = 72;
    double left = 1, top = 1, right = 1, bottom = 1;
};

/// Prints rows of cells on pages, into memory; Close writes the file. Positions are points from the top left corner of
/// the printable area. A row does not move the position down: the space before the next one does.
///
/// A text may hold commands: \FH12 a family (C, H, T) and size, \TB a style (N, B, I, X), \U3 and \D3 up and down.
/// A column is described as "R25%G0C00FF00Bbt1": alignment, width, then optionally "-0" a rule in place of the text,
/// a grey frame, a fill, and borders. One thread at a time; it needs the application's fonts.
class PdfWriterClass {
  public:
    PdfWriterClass(const QString& path, const PageOptions& options, const QString& title);

    /// Begins below the header, which is printed last. Heights are in the units; none is 8 points.
    void NewPage(double headerHeight, double footerHeight);
    /// To the top, where the header belongs.
    void ResetPosition() { x_ = y_ = 0; }
    void MoveToFooter() { y_ = printable_.height() - footerHeight_; }
    double LinesLeftOnPage() const { return (printable_.height() - y_ - footerHeight_) / LineHeight(); }
    int PageNumber() const { return pageNumber_; }
    /// A negative space is so many lines.
    void PrintRow(const QStringList& cells, const QStringList& columns, double spaceBefore);
    /// False when the file could not be written; an older one then stays.
    bool Close();

  private:
    struct Style {
        QString family = "Times";
        int size = 10;
        bool isBold = false, isItalic = false;
    };
    struct Run {
        Style style;
        double drop = 0;  ///< how far the commands before it have moved it down
        QString text;
    };
    std::vector<Run> ReadRuns(QStringView text) const;
    QFont FontOf(const Style& style) const;
    double WidthOf(const Run& run) const;
    double LineHeight() const;
    /// Of a header or footer, in points.
    double ReservedHeight(double height) const;
    void PrintCell(const QString& text, const QString& column);
    void DrawText(const QString& text, QChar alignment, const QRectF& frame);

    const QString path_;
    const double pointsPerUnit_;
    QBuffer file_;
    QPdfWriter device_{&file_};
    QPainter painter_;
    QRectF printable_;
    Style style_;
    double x_ = 0, y_ = 0;
    double footerHeight_ = 0;
    int pageNumber_ = 0;
};
