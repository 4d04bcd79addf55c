/*
 * Turns the Markdown user guide into one PDF and several HTML help pages. MakeGuide loads the text
 * into a single document, sets the spacing and prints it, and only then has AddContents insert the
 * linked list of chapters, so the help pages carry that list and the PDF does not.
 */
#include <QPdfWriter>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>

#include "Makers.h"
#include "Table.h"

namespace {
bool IsChapter(const QTextBlock& block) { return block.blockFormat().headingLevel() == 2; }

/// Puts links to the chapters before the first of them.
void AddContents(QTextDocument& guide) {
    QStringList links;
    QTextCursor place;
    for (QTextBlock block = guide.begin(); block.isValid(); block = block.next()) {
        if (!IsChapter(block)) continue;
        // The block before the first chapter, so the list lands after the introduction.
        if (place.isNull()) place = QTextCursor(block.previous());
        const QString name = QString("chapter%1").arg(links.size() + 1);
        QTextCharFormat anchor;
        anchor.setAnchor(true);
        anchor.setAnchorNames({name});
        QTextCursor heading(block);
        // One character of the heading is enough to carry the anchor.
        heading.movePosition(QTextCursor::NextCharacter, QTextCursor::KeepAnchor);
        heading.mergeCharFormat(anchor);
        links += QString("<a href=\"#%1\">%2</a>").arg(name, block.text().toHtmlEscaped());
    }
    if (place.isNull()) Fail("the user guide has no chapters");
    // Inserted after the loop, so that the walk over the blocks does not meet the new ones.
    place.movePosition(QTextCursor::EndOfBlock);
    place.insertBlock();
    place.insertHtml(links.join("<br>"));
}
}  // namespace

void MakeGuide(const QString& sources, const QString& target) {
    QTextDocument guide;
    guide.setDefaultFont(QFont(LoadFont(sources + "/fonts/Varela-Regular.ttf"), 11));
    guide.setMarkdown(QString::fromUtf8(ReadFile(sources + "/../docs/user-guide.md")));
    for (QTextBlock block = guide.begin(); block.isValid(); block = block.next()) {
        QTextBlockFormat spacing;
        spacing.setTopMargin(IsChapter(block) ? 20 : 6);
        QTextCursor(block).mergeBlockFormat(spacing);
    }

    QPdfWriter pdf(target + "/Tessary2-User-Guide.pdf");
    pdf.setTitle(guide.begin().text());
    pdf.setPageSize(QPageSize::A4);
    guide.print(&pdf);

    AddContents(guide);
    for (const char* const edition : {"tessary", "dervan", "vastro_dt", "vastro_wm"}) {
        WriteFile(target + "/Help/" + edition + "/index.htm", guide.toHtml().toUtf8());
    }
}
